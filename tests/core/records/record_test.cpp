#include "core/records/record.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <optional>
#include <string>

#include "core/streams/memory_streams.h"
#include "platform/system.h"

namespace corvanta {
namespace {

struct Engine : TypedRecord {
    explicit Engine(StringRef name) {
        String notes;  // read, but not kept
        ReadRecord(*this, "engine", "Engines/", name,
                   {{"power", power}, {"maker", maker}, {"turbo", turbo}, {"notes", notes}});
    }

    String maker = "unknown";
    f32 power = 500;
    bool turbo = false;
};

struct Files {
    const std::string v10 =
        "<engine name=\"v10\">\n <maker>Kestrel</maker>\n <power>640.5</power>\n "
        "<turbo>on</turbo>\n</engine>\n";
    const std::string old =
        "<old>\n<engine name=\"a\">\n<maker>Able</maker>\n</engine>\n"
        "<engine name=\"b\">\n<maker>Baker</maker>\n</engine>\n</old>\n";
    const InputMemSource v10Source{"Engines/v10.xml", v10.data(), int(v10.size()), "v10"};
    const InputMemSource oldSource{"Engines/old.xml", old.data(), int(old.size()), "old"};
};

TEST(Record, TakesItsMembersFromTheElementsOfItsFile) {
    const Files files;
    const Engine v10("v10");
    EXPECT_STREQ(v10.maker.text, "Kestrel");
    EXPECT_EQ(v10.power, 640.5f);
    EXPECT_TRUE(v10.turbo);
}

TEST(Record, KeepsTheValuesThatItsFileLacks) {
    const Files files;
    const Engine second("old.b"), absent("absent");
    EXPECT_STREQ(second.maker.text, "Baker");
    EXPECT_EQ(second.power, 500);
    EXPECT_STREQ(absent.maker.text, "unknown");
}

TEST(Record, HasAllOfItsElementInTheFieldWithoutAName) {
    const Files files;
    const Engine engine("old.b");
    String all;
    EXPECT_TRUE(TypeManager::instance().ReadField(&engine, "", all));
    EXPECT_GE(all.find("Baker"), 0);
    EXPECT_LT(all.find("Able"), 0);
}

TEST(Record, IsKnownWhileItLives) {
    const HString none = StringRef().hash();
    TypeManager& types = TypeManager::instance();
    std::optional<Engine> engine("absent");
    const void* const address = &*engine;
    EXPECT_EQ(LookupTypeName(address), StringRef("engine").hash());
    EXPECT_STREQ(types.FindObject(address)->elementPath.text, "engine:absent");
    engine.reset();
    EXPECT_EQ(LookupTypeName(address), none);

    engine.emplace("absent");
    types.Clear();
    EXPECT_EQ(LookupTypeName(address), none);
    EXPECT_FALSE(types.ReadField(address, "power", engine->power));
}

// A library of the host may end the program in the C way, which destroys static objects.
TEST(Record, MayBeTheLastObjectOfTheProgram) {
    const auto end = [] {
        std::atexit([] { platform::system::exit(0); });  // comes last
        static std::optional<Engine> engine;             // destroyed after what its record needed first
        engine.emplace("absent");
        std::exit(1);
    };
    EXPECT_EXIT(end(), testing::ExitedWithCode(0), "");
}

TEST(Record, DeclaresTheFieldsOfItsTypeOnce) {
    const Engine first("absent"), second("absent");
    const TypeRecord* const type = TypeManager::instance().FindType(StringRef("engine").hash());
    ASSERT_EQ(type->fields.size(), 4u);
    EXPECT_EQ(type->fields[0].name, StringRef("power").hash());
    EXPECT_EQ(type->fields[0].type, StringRef("float").hash());
    EXPECT_EQ(type->fields[3].offset, -1);
    EXPECT_EQ(type->fields[0].offset,
              reinterpret_cast<const char*>(&first.power) - reinterpret_cast<const char*>(&first));
}

}  // namespace
}  // namespace corvanta
