#include "render/shaders/shader_file_manager.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "render/vu/vu_code_manager.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

// Two quadwords of data, the indices 7, 8 and 9, this many jobs, and a chain of one quadword.
std::string shadowFile(u32 jobs, u16 address = 0, u32 indices = 3) {
    return bytesOf(address, 2u, indices, 5u, 7u, 8u, 9u, Quadword{{1}}, Quadword{{2}}) +
           bytesOfList(std::vector(jobs, ShaderData::Job{0, 0, 0, 11, 0, 0, 0, 0, 0})) +
           bytesOf(1u, Quadword{{3}});
}

TEST(ShadowFiles, ANameIsReadOnce) {
    const std::string bytes = shadowFile(256);
    auto file = std::make_unique<InputMemSource>("cars/shade.shd", bytes.data(), int(bytes.size()), "disc");
    const ShaderData& mesh = ShaderFileManager::Instance().Load("cars/shade");
    ASSERT_TRUE(mesh.loaded);
    EXPECT_EQ(mesh.indices, (std::vector<u32>{7, 8, 9}));
    EXPECT_EQ(mesh.thirdCount, 5u);
    EXPECT_EQ(mesh.data.at(1).word[0], 2u);
    EXPECT_EQ(mesh.jobs.at(255).count, 11);
    EXPECT_EQ(mesh.chain.at(0).word[0], 3u);
    file.reset();
    EXPECT_EQ(&ShaderFileManager::Instance().Load("Cars\\Shade"), &mesh);
    EXPECT_TRUE(mesh.loaded);
}

TEST(ShadowFiles, ABadOneIsNamedAndGivesAnEmptyRecord) {
    const std::string whole = shadowFile(1);
    const struct {
        const char* name;
        std::string bytes;
    } cases[] = {{"absent", whole},
                 {"empty", ""},
                 {"short", whole.substr(0, whole.size() - 1)},
                 {"counts", shadowFile(1, 0, 0xFFFFFFFF)},
                 {"jobs", shadowFile(257)},
                 {"program", shadowFile(1, 49)}};
    for (const auto& c : cases) {
        const String path(c.name, c.name == cases[0].name ? ".other" : ".shd");
        const InputMemSource file(path, c.bytes.data(), int(c.bytes.size()), "disc");
        Console console;
        const ShaderData& mesh = ShaderFileManager::Instance().Load(c.name);
        const std::string said = console.text();
        EXPECT_TRUE(said.starts_with(c.name) && std::ranges::count(said, '\n') == 1) << said;
        EXPECT_TRUE(!mesh.loaded && mesh.indices.empty() && mesh.data.empty() && mesh.jobs.empty()) << c.name;
    }
}

TEST(VuCodeManager, PlacesTheDotProductProgramOnce) {
    EXPECT_EQ(LoadDotProductCode(), 0);
    EXPECT_EQ(LoadDotProductCode(), 0);
    EXPECT_EQ(printed([] { VuCodeManager::MicroMemory().Dump(); }),
              "Pos = 0000 - 0031, 0049 : Used(DotProductCode)\nPos = 0031 - 0200, 0463 : Free\n");
}

TEST(VuCodeManager, WithoutRoomItPrintsItsMap) {
    VuCodeManager& memory = VuCodeManager::MicroMemory();
    memory.Lock(memory.Allocate(500, nullptr));
    EXPECT_EQ(printed([] { EXPECT_EQ(LoadDotProductCode(), 0xFFFF); }),
              "Pos = 0000 - 01f4, 0500 : Locked\nPos = 01f4 - 0200, 0012 : Free\n");
}

TEST(VuCodeManager, TakesTheFirstOrTheSmallestRegionThatFits) {
    using enum VuCodeManager::Strategy;
    for (const auto& [strategy, start] : {std::pair(FirstFit, 0), {BestFit, 70}}) {
        VuCodeManager memory(100, {{0, 40}, {45, 20}, {70, 30}}, strategy);
        EXPECT_EQ(memory.Lock(memory.Allocate(25, "a")), start);
        EXPECT_FALSE(memory.Allocate(0, "nothing"));
        EXPECT_FALSE(memory.Allocate(41, "too much"));
    }
    VuCodeManager holed(30, {{10, 20}}, FirstFit);
    holed.Allocate(20, "all");
    EXPECT_EQ(printed([&] { holed.Dump(); }),
              "WARNING: Hole in the memory\nPos = 000a - 001e, 0020 : Used(all)\n");
}

}  // namespace
}  // namespace corvanta
