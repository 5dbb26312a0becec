#include "tests/support/console.h"
#include "tests/support/lua_script.h"
#include "tests/support/text_files.h"
#include "ui/lua_localised.h"

namespace corvanta {
namespace {

using Localised = LuaTest;

TEST_F(Localised, ScriptsLoadAndSwitchLanguages) {
    const TextFiles files{
        {"en.txt", " \"Lap\"=\"old\"\r\n// \"Pit\"=\"no\"\nno separator\nlap\"=\"one\\Ntwo\n"},
        {"fr.txt", "\"LAP\"=\"tour\""}};
    LuaLocalised::registerLua(script.L);
    expect({
        {"localised.source(0, 'en.txt') localised.source(2, 'fr.txt') return localised.active(), "
         "localised.string('LAP')",
         "-1 LAP"},
        {"localised.active(0) return localised.string('LAP'), localised.string('Pit')", "one\ntwo Pit"},
        {"localised.active(1) return localised.active()", "0"},
        {"localised.source(0, 'fr.txt') return localised.string('lap')", "tour"},
        {"localised.string()", ""},
        {"localised.remove_inactive() localised.active(2) return localised.active()", "0"},
        {"localised.source(0) return localised.active(), localised.string('lap')", "-1 lap"},
    });
    EXPECT_EQ(LuaLocalised::get()->getTranslationForString(StringRef("lap").hash()), "-");
}

TEST(LanguageTable, TheCompiledFormComesFirstUnlessItIsDamaged) {
    const TextFiles source{{"source.txt", "\"a\"=\"compiled\"\n\"b\"=\"more\""}};
    const std::string sound = FELanguageTable("source.txt").compiled();
    const auto with = [&](size_t offset, char byte) {
        return std::string(sound).replace(offset, 1, 1, byte);
    };
    const struct {
        const char* name;
        std::string bytes;
    } cases[] = {{"sound", sound},
                 {"too short", sound.substr(0, sound.size() - 3)},
                 {"too many entries", with(3, 0x10)},
                 {"an offset outside", with(12, 99)},
                 {"without the last NUL", with(sound.size() - 1, 'x')}};
    for (const auto& [name, bytes] : cases) {
        const TextFiles files{{"en.hxt", bytes}, {"en.TXT", "\"a\"=\"written\""}};
        Console console;
        const FELanguageTable table("en.TXT");
        EXPECT_EQ(console.text(), bytes == sound ? "" : "en.hxt is damaged\n") << name;
        EXPECT_STREQ(table.find(StringRef("A").hash()), bytes == sound ? "compiled" : "written") << name;
    }
}

}  // namespace
}  // namespace corvanta
