#include "models/lod_model.h"

#include <cstring>

#include "core/memory/memory.h"
#include "core/streams/stored_values.h"
#include "models/lod_writer.h"
#include "models/resource_cache.h"
#include "render/packets/mesh_builder.h"
#include "render/packets/object_packets.h"
#include "render/render_target.h"
#include "render/scene/camera.h"
#include "render/scene/viewport.h"
#include "render/shaders/shader.h"
#include "render/textures/mip_file.h"
#include "tests/support/console.h"
#include "tests/support/texture_fixture.h"

namespace corvanta {
namespace {

std::vector<u8> picture(int side) {
    return WriteMip(side, side, 8, {0x80808080}, {std::vector<u8>(size_t(side) * side)});
}

// A strip between x and x + 1; x tells packets from each other.
LodFile::Packet strip(f32 x, int vertices = 4) {
    std::vector<Quadword> buffer(8192);
    MeshBuilder mesh;
    mesh.Begin(buffer.data(), int(buffer.size() * sizeof(Quadword)));
    mesh.BeginPrimitive(MeshBuilder::TriangleStrip, true, false, false, false, vertices);
    for (int i = 0; i < vertices; i++) {
        mesh.AddVertexXYZ(x + f32(i & 1), f32(i / 2), 0);
        mesh.AddColour(0x80808080);
    }
    mesh.EndPrimitive(true, 0);
    mesh.End();
    buffer.resize(mesh.GetSize() / sizeof(Quadword));
    return {{x, 0, 0, 1}, {x + 1, f32(vertices / 2 - 1), 0, 1}, buffer};
}

class LodModelTest : public TextureTest {
protected:
    void addText(const char* name, const char* text) { addFile(name, std::string_view(text)); }

    // Level i is at x = i.
    void addLevels(std::initializer_list<f32> distances) {
        LodFile file;
        for (const f32 distance : distances)
            file.levels.push_back({distance, {{"", 0, {strip(f32(file.levels.size()))}}}});
        addFile("model.lod", WriteLod(file));
    }

    // A car's body, more or less.
    void addBody() {
        addFile("paint.mip", picture(256));
        addFile("glass.mip", picture(64));
        addText("body.txt", "paint.mip\r\n\r\nglass.mip\r\nmissing.mip\r\n");
        addText(
            "body.pkt",
            "Shapestrut_r x 1 1 1 5 6\nLamp x 0 0 1 0 0\nScoop_L 0 1 2 0 1 1\n\nshapeStrut_R 0 1 3 0 7 8\n");
        addText("body.loc",
                "<locators>\n<loc>lamp|1,2,3</loc>\n<loc>\nAxel|\n(4,5,6,1)\n</loc>\n<loc>rim|</loc>\n</"
                "locators>\n");
        LodFile file;
        file.levels.resize(2);
        file.levels[0].distance = 10;
        file.levels[1].distance = 25;
        LodFile::Part paint{"paint.mip", 0, {}};
        for (int i = 0; i < 50; i++)
            paint.packets.push_back(strip(f32(i), 60));
        file.levels[0].parts = {{"glass.mip", 0x2, {strip(60)}}, paint, {"unknown.mip", 0x8, {}}};
        file.levels[1].parts = {{"PAINT.mip", 0, {strip(0)}}};
        addFile("body.lod", WriteLod(file));
    }
};

TEST_F(LodModelTest, LevelsChangeWithTheDistance) {
    const struct {
        std::initializer_list<f32> stored;
        bool dropFinest;
        std::vector<f32> table;
        std::vector<f32> levels;
    } cases[] = {
        {{20}, false, {-1, 20000}, {0}},
        {{20}, true, {-1, 20000}, {0}},
        {{10, 20, 40}, false, {10, 400, 1600, 160000}, {0, 1, 2}},
        {{10, 20, 40}, true, {30, 1600, 2.56e10f}, {0, 1}},
        {{10, 20}, true, {30, 1.6e9f}, {0}},
        {{1, 2, 3, 4}, true, {3, 9, 16, 2.56e6f}, {1, 2, 3}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(::testing::PrintToString(std::vector(c.stored)) + (c.dropFinest ? ", dropped" : ""));
        addLevels(c.stored);
        const LodModel model = LodModel::Load("model", c.dropFinest, false);
        std::vector<f32> levels;
        for (const std::vector<LodPart>& level : model.levels)
            levels.push_back(level[0].packets[0].boundsMin.x);
        EXPECT_EQ(levels, c.levels);
        for (size_t i = 0; i < c.table.size(); i++)
            EXPECT_FLOAT_EQ(model.lodDistance[i], c.table[i]) << i;
    }
}

TEST_F(LodModelTest, AModelComesWithItsTexturesShapesAndLocators) {
    addBody();
    LodModel body = LodModel::Load("body", false, true);
    ASSERT_EQ(body.levels.size(), 2u);
    EXPECT_EQ(body.boundsCentre, (v4f{30.5f, 14.5f, 0, 1}));
    EXPECT_EQ(body.boundsHalfExtent, (v4f{30.5f, 14.5f, 0, 0}));
    EXPECT_EQ(body.vertexTransform, Matrix());

    Texture* const paint = ResourceCache::FindByName("paint.mip");
    ASSERT_TRUE(paint);
    EXPECT_EQ(paint->desc.width, 256) << "it has no smaller level";
    const std::vector<LodPart>& parts = body.levels[0];
    EXPECT_EQ(parts[0].texture, paint);
    EXPECT_EQ(parts[1].texture, nullptr);
    EXPECT_EQ(parts[2].texture, ResourceCache::FindByName("glass.mip"));
    EXPECT_EQ(parts[2].flags, LodPart::seeThrough | LodPart::noDepthWrite) << "drawn last";
    EXPECT_EQ(body.levels[1][0].texture, paint);
    EXPECT_EQ(body.levels[1][0].packets.size(), 1u) << "shapes are parts of the finest level only";

    const LodShape& strut = body.shapes.at(StringRef("strut_r").hash());
    EXPECT_EQ(strut.matrixIndex, 1u);
    EXPECT_FALSE(strut.flag) << "the last line counts";
    EXPECT_EQ(strut.distanceA, 49);
    EXPECT_EQ(strut.distanceB, 64);
    EXPECT_EQ(parts[0].packets.size(), 47u);
    ASSERT_EQ(parts[0].groups.size(), 2u);
    EXPECT_EQ(parts[0].groups[0].shape, &strut);
    EXPECT_EQ(parts[0].groups[0].packets[1].boundsMin.x, 3);
    EXPECT_EQ(parts[0].groups[1].packets[0].boundsMin.x, 2);

    v4f place{7, 7, 7, 7};
    EXPECT_FALSE(body.GetLocator(StringRef("wheel").hash(), place));
    EXPECT_EQ(place, (v4f{7, 7, 7, 7}));
    EXPECT_TRUE(body.GetLocator(StringRef("LAMP").hash(), place));
    EXPECT_EQ(place, (v4f{1, 2, 3, 0}));
    EXPECT_EQ(body.locators.Find(StringRef("axel").hash()), (v4f{4, 5, 6, 1}));
    EXPECT_EQ(body.locators.Find(StringRef("rim").hash()), v4f());
    EXPECT_EQ(body.locators.Find(StringRef("wheel").hash()), (v4f{0, 0, 0, 1}));

    body.ClearPartFlags(parts[2].texture, LodPart::noDepthWrite);
    EXPECT_EQ(parts[2].flags, LodPart::seeThrough);
}

TEST_F(LodModelTest, ALevelIsDrawnWithATagForEachPacket) {
    addBody();
    const LodModel body = LodModel::Load("body", false, true);
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    run();
    for (const int level : {0, 1, 2}) {
        const Quadword* const before = MasterChain::write;
        body.EmitLevel(level, shader);
        const u32 packets[] = {51, 1, 0};
        EXPECT_EQ(MasterChain::write - before, packets[level]);
        run();
        EXPECT_EQ(platform::testing::chainStatistics().calls, packets[level]);
    }
}

TEST_F(LodModelTest, AModelStandsWhereItsTransformPutsIt) {
    addLevels({10});
    const LodModel model = LodModel::Load("model", false, false);

    VramRegion colour, depth;
    colour.width = depth.width = colour.height = depth.height = 512;
    depth.start = targetBytes;
    depth.kind = VRAM_PSMZ24;
    RenderTarget target;
    target.Set(&colour, &depth);
    Camera camera;
    Viewport viewport("test");
    viewport.SetCamera(&camera);
    viewport.target = &target;
    viewport.x = viewport.y = 0;
    viewport.width = viewport.height = 512;

    const Matrix place{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {1, 0.5f, 10, 1}};
    Shader& shader = GetDefaultShader();
    for (const int variant : {0, 1}) {
        target.context.Emit();
        target.Clear(0);
        RenderState::SetViewport(&viewport);
        Shader::Use(shader);
        SetObjectTransform(shader, 0, place, variant, false);
        model.EmitLevel(0, shader);
        run();

        // The square reaches from (0, 0) to (1, 1).
        const auto at = [&](f32 x, f32 y) {
            const v4f screen = viewport.ProjectToScreen(v4f{x, y, 0, 1} * place);
            constexpr u32 left = 2048 - 256;  // of the target, in drawing coordinates
            return pixels(u32(screen.x) - left, u32(screen.y) - left, 1, 1)[0] & 0xFFFFFF;
        };
        for (const f32 inside : {0.03f, 0.5f, 0.97f}) {
            EXPECT_EQ(at(inside, inside), 0x808080u) << variant << ": " << inside;
            EXPECT_EQ(at(inside, -0.03f), 0u);
            EXPECT_EQ(at(inside, 1.03f), 0u);
            EXPECT_EQ(at(-0.03f, inside), 0u);
            EXPECT_EQ(at(1.03f, inside), 0u);
        }
    }
    RenderState::SetViewport(nullptr);
}

TEST_F(LodModelTest, CopiesShareAllThatIsLargeAndOutliveTheirSource) {
    addBody();
    addFile("other.mip", picture(8));
    Texture* const other = ResourceCache::Add("other.mip", false);
    const int empty = Memory::GetUsedBytes();
    LodModel source = LodModel::Load("body", false, true);
    const int sourceBytes = Memory::GetUsedBytes() - empty;

    Texture* const paint = ResourceCache::FindByName("paint.mip");
    LodModel copy = LodModel::CreateShared(source, {{paint, other}});
    EXPECT_LT((Memory::GetUsedBytes() - empty - sourceBytes) * 10, sourceBytes);

    const LodPart &ours = copy.levels[0][0], &theirs = source.levels[0][0];
    EXPECT_EQ(ours.texture, other);
    EXPECT_TRUE(ours.textureSwapped);
    EXPECT_EQ(theirs.texture, paint);
    EXPECT_FALSE(theirs.textureSwapped);
    EXPECT_EQ(ours.packets[0].data, theirs.packets[0].data);
    EXPECT_EQ(ours.groups[0].shape, &copy.shapes.at(StringRef("strut_r").hash()));

    source.Release();
    EXPECT_EQ(ResourceCache::FindByName("paint.mip"), paint);
    EXPECT_EQ(copy.locators.Find(StringRef("lamp").hash()), (v4f{1, 2, 3, 0}));
    copy.EmitLevel(0, GetDefaultShader());
    run();
    copy.Release();
    EXPECT_EQ(ResourceCache::FindByName("paint.mip"), nullptr);
    ResourceCache::Remove(other);
}

TEST_F(LodModelTest, LoadingAndReleasingLeavesNothingBehind) {
    addBody();
    const auto round = [] {
        LodModel body = LodModel::Load("body", true, true);
        const LodModel copy = LodModel::CreateShared(body, {});
        EXPECT_EQ(copy.levels.size(), 1u);
    };
    round();
    const int used = Memory::GetUsedBytes();
    for (int i = 0; i < 10; i++)
        round();
    EXPECT_EQ(Memory::GetUsedBytes(), used);
    EXPECT_EQ(textures->Pool().Count(), 0u);
    EXPECT_EQ(ResourceCache::FindByName("paint.mip"), nullptr);
}

// Files of earlier versions: one packet for each part, and flags that mean something else.
TEST_F(LodModelTest, OldFilesAreStillRead) {
    struct Case {
        i32 version;
        u32 stored, flags;
    };
    for (const Case& c : {Case{1, 0, 0x4}, Case{3, 0x8 << 15 | 77, 0x8}, Case{3, 0x2 << 15, 0x12},
                          Case{5, 0x20, 0x24}, Case{5, 0x6, 0x12}, Case{6, 0x20, 0x20}, Case{6, 0xC, 0x8}}) {
        SCOPED_TRACE(::testing::Message() << "version " << c.version << " flags " << c.stored);
        const LodFile::Packet packet = strip(1);
        std::string file = bytesOf(c.version, 1, packet.boundsMin, packet.boundsMax);
        if (c.version >= 2)
            file += bytesOf(3.0f, 2.0f);
        file += bytesOf(10.0f, 1, '\0');
        if (c.version >= 4)
            file += bytesOf(1);
        file += bytesOf(c.stored, int(packet.data.size()));
        if (c.version >= 4)
            file += bytesOf(packet.boundsMin, packet.boundsMax);
        file.append(reinterpret_cast<const char*>(packet.data.data()), packet.data.size() * 16);
        addFile("old.lod", file);

        const LodModel model = LodModel::Load("old", false, false);
        ASSERT_EQ(model.levels.size(), 1u);
        EXPECT_FLOAT_EQ(model.lodDistance[1], 20000) << "by its size, wherever it lies";
        const LodPart& part = model.levels[0][0];
        EXPECT_EQ(part.flags, c.flags);
        EXPECT_EQ(part.packets[0].boundsMax, packet.boundsMax);
        EXPECT_EQ(std::memcmp(part.packets[0].data.get(), packet.data.data(), packet.data.size() * 16), 0);
        const v4f expected = c.version < 2 ? v4f{1, 0, 0, 1} : v4f{8, 6, 6, 1};
        EXPECT_EQ((v4f{1, 0, 0, 1} * model.vertexTransform), expected);
    }
}

TEST_F(LodModelTest, ADamagedFileGivesAnEmptyModelAndItsName) {
    addBody();
    LodFile small;
    small.levels = {{10, {{"paint.mip", 0, {strip(0), strip(1)}}}}, {20, {{"", 0, {strip(2)}}}}};
    const std::string good = WriteLod(small);

    const auto load = [](const char* damaged) {
        Console console;
        LodModel model = LodModel::Load("body", false, true);
        const std::string said = console.text();
        EXPECT_TRUE(model.levels.empty());
        EXPECT_NE(said.find(damaged), std::string::npos) << said;
        EXPECT_EQ(ResourceCache::FindByName("paint.mip"), nullptr);
        model.EmitLevel(0, GetDefaultShader());
        model.Release();
    };
    for (size_t size = 0; size < good.size(); size += 12) {
        SCOPED_TRACE(size);
        addFile("body.lod", good.substr(0, size));
        load("body.lod");
    }

    struct Change {
        const char* name;
        u32 offset, word;
    };
    const u32 packet = u32(good.size() - small.levels[1].parts[0].packets[0].data.size() * 16);
    for (const Change& c :
         {Change{"no levels", 4, 0}, Change{"nine levels", 4, 9}, Change{"negative parts", 56, 0xFFFFFFFF},
          Change{"more parts than bytes", 56, 0x7FFFFFFF}, Change{"a call", packet, 0x50000000},
          Change{"a jump", packet, 0x20000000}, Change{"the end of all", packet, 0x70000000},
          Change{"data beyond the packet", packet, 0x60001000}, Change{"no return", packet, 0x10000000}}) {
        SCOPED_TRACE(c.name);
        std::string bad = good;
        std::memcpy(&bad[c.offset], &c.word, 4);
        addFile("body.lod", bad);
        load("body.lod");
    }

    addFile("body.lod", good);
    addText("body.loc", "<locators><loc>lamp 1,2,3</loc></locators>");
    load("body.loc");
    addText("body.pkt", "Strut_L 0 1 2 0 1\n");
    load("body.pkt");
}

}  // namespace
}  // namespace corvanta
