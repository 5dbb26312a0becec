#include "saves/save_manager.h"

#include <gtest/gtest.h>

#include <cstring>
#include <fstream>
#include <functional>

#include "core/streams/memory_streams.h"
#include "core/time.h"
#include "database/game_config.h"
#include "platform/testing.h"
#include "saves/record_checks.h"
#include "tests/support/console.h"
#include "tests/support/sample_card.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

namespace fs = std::filesystem;
constexpr i32 arcadeSeasonMode = 2, customMode = 5;

struct Saves : testing::Test {
    void SetUp() override { sample_game::Start(); }

    static SaveManager& saves() { return SaveManager::get(); }
    static GameConfig& game() { return *GameConfig::current; }

    // Runs the action that was initialised, and names its end.
    static std::string run(bool = true) {
        saves().executeInitialisedAction();
        while (!saves().queryActionHasFinished())
            Thread::Sleep(20);
        return saves().queryActionSucceeded()               ? "done"
               : saves().queryActionFailedCardAbsent()      ? "absent"
               : saves().queryActionFailedCardRemoved()     ? "removed"
               : saves().queryActionFailedCardUnformatted() ? "unformatted"
               : saves().queryActionFailedDataNotFound()    ? "missing"
               : saves().queryActionFailedDataCorrupted()   ? "damaged"
                                                            : "error";
    }
    static std::string list() { return run(saves().initRetrieveFiles()); }
    static std::string save(SaveKind kind, StringRef name, i32 slot = 0) {
        return run(saves().initSaveUCC(customMode, kind, name, slot));
    }
    static std::string load(SaveKind kind, StringRef name) {
        return run(saves().initLoadUCC(0, kind, name, 0));
    }
    static std::string saveSeason(StringRef slot) {
        return run(saves().initSaveGame(arcadeSeasonMode, slot, "Spring"));
    }
    static std::string loadSeason(StringRef slot) {
        return run(saves().initLoadGame(arcadeSeasonMode, slot));
    }

    static std::string listed(SaveKind kind) {
        std::string names;
        for (const CatalogueEntry& entry : saves().fileTable(kind, 0))
            names += std::string(entry.name) + ';';
        return names;
    }
    static std::string dataPath(SaveKind kind) {  // of the first
        const std::string directory(saves().fileTable(kind, 0).at(0).directory);
        return directory + '/' + directory;
    }
    static void raceAWhile() {
        sample_game::Create(GameKind::Custom1P);
        sample_game::Steps(600);
    }
};

TEST_F(Saves, AProfileComesBackButTheLanguageAndThePicturesShapeStay) {
    game().profile.setPlayerName("Anna Berg");
    game().options.musicVolume = 0.25f;
    ASSERT_EQ(save(SaveKind::Profile, "Anna"), "done");
    EXPECT_TRUE(saves().isProfileLoaded());
    const std::string data = dataPath(SaveKind::Profile), directory = data.substr(0, 21);
    const sample_card::Files files = sample_card::Read();
    EXPECT_TRUE(data.starts_with("BEKRTA-61873P"));
    EXPECT_EQ(files.at(data).size(), 644768u);
    EXPECT_EQ(files.at(directory + "icon.sys").size(), 964u);
    EXPECT_EQ(files.at(directory + "icon1.ico").size(), 12246u);

    game().profile = {};
    game().options.musicVolume = 1;
    game().options.language = 2;
    game().options.widescreen = 1;
    EXPECT_EQ(list(), "done");
    EXPECT_EQ(load(SaveKind::Profile, "Bert"), "missing");
    EXPECT_EQ(load(SaveKind::Profile, "anna"), "done");
    EXPECT_STREQ(game().profile.playerName, "Anna Berg");
    EXPECT_EQ(game().options.musicVolume, 0.25f);
    EXPECT_EQ(game().options.language, 2);
    EXPECT_EQ(game().options.widescreen, 1);

    EXPECT_EQ(run(saves().initDeleteUCC(SaveKind::Profile, "Bert", 0)), "missing");
    EXPECT_EQ(run(saves().initDeleteUCC(SaveKind::Replay, "Anna", 0)), "error");
    EXPECT_EQ(sample_card::Read(), files);
    EXPECT_EQ(run(saves().initDeleteUCC(SaveKind::Profile, "Anna", 0)), "done");
    EXPECT_FALSE(saves().isProfileLoaded());
    EXPECT_TRUE(sample_card::Read().empty());
}

TEST_F(Saves, SlotsNeedAProfileAndOutliveItsNextSaving) {
    EXPECT_EQ(saveSeason("1"), "missing");
    save(SaveKind::Profile, "Anna");
    game().setTrackIndex(4);
    const unsigned before = Now();
    EXPECT_EQ(saveSeason("8"), "done");
    EXPECT_LT(Now() - before, 1000u);
    EXPECT_EQ(saveSeason("0"), "error");
    EXPECT_EQ(saveSeason("9"), "error");
    EXPECT_EQ(loadSeason("1"), "missing");

    save(SaveKind::Profile, "Bert");
    EXPECT_EQ(saves().slotNames(SaveKind::ArcadeSeason).concat(), "");
    save(SaveKind::Profile, "Anna");
    EXPECT_EQ(saves().slotNames(SaveKind::ArcadeSeason)[7], "Spring");
    game().setTrackIndex(0);
    EXPECT_EQ(loadSeason("8"), "done");
    EXPECT_EQ(game().getTrackIndex(), 5) << "a loaded season goes on with its next race";
}

TEST_F(Saves, TheNewestComeFirstAlsoAfterARestart) {
    save(SaveKind::Profile, "Anna");
    save(SaveKind::Profile, "Bert");
    list();
    EXPECT_EQ(listed(SaveKind::Profile), "Bert;Anna;");
    load(SaveKind::Profile, "Anna");
    saveSeason("1");
    list();
    EXPECT_EQ(listed(SaveKind::Profile), "Anna;Bert;");
}

// The second game's saves are on the card, and this game doesn't know of them yet.
TEST_F(Saves, ASecondGamesSavesStay) {
    save(SaveKind::Profile, "Anna");
    const sample_card::Files before = sample_card::Read();
    game().setTrackIndex(4);
    saveSeason("2");
    const sample_card::Files after = sample_card::Read();

    for (const bool lists : {false, true}) {
        sample_card::Write(before);
        load(SaveKind::Profile, "Anna");
        ASSERT_EQ(saves().slotNames(SaveKind::ArcadeSeason)[1], "");
        sample_card::Write(after);
        EXPECT_EQ(lists ? list() : saveSeason("1"), "done");
        EXPECT_EQ(saves().slotNames(SaveKind::ArcadeSeason)[1], "Spring");
        EXPECT_EQ(loadSeason("2"), "done");
        EXPECT_EQ(game().getTrackIndex(), 5);
    }
}

TEST_F(Saves, WhatLoadingWouldRefuseIsNotSaved) {
    const auto saveCareer = [] { return run(saves().initSaveGame(i32(GameKind::CareerLoad), "1", "Anna")); };
    ASSERT_EQ(save(SaveKind::Profile, "Anna"), "done");
    sample_game::Script("career.StartCareer()");
    ASSERT_EQ(saveCareer(), "done");
    const sample_card::Files sound = sample_card::Read();

    const Console quiet;
    sample_game::Script("careercalendar.nextRace() careercalendar.nextRace() careercalendar.nextRace()");
    EXPECT_EQ(saveCareer(), "damaged") << "the championship has no result of that round";
    game().options.sfxVolume = 7;
    EXPECT_EQ(save(SaveKind::Profile, "Anna"), "damaged");
    EXPECT_TRUE(sample_card::Read() == sound);
    EXPECT_EQ(load(SaveKind::Profile, "Anna"), "done");
    EXPECT_EQ(run(saves().initLoadGame(i32(GameKind::CareerLoad), "1")), "done");
    GameConfig::clearBufferedGame();
}

TEST(SaveLayouts, TheSlotsFillAProfilesFileExactly) {
    std::map<int, int> sizes;
    for (const SaveKind kind :
         {SaveKind::ArcadeSeason, SaveKind::RaceWeekend, SaveKind::SimulationSeason, SaveKind::Challenge,
          SaveKind::Career, SaveKind::CarSetup, SaveKind::InGame}) {
        for (int slot = 1; const auto place = findSlot(kind, slot); ++slot)
            sizes[place->offset] = place->size;
    }
    int end = 30448;
    for (const auto& [offset, size] : sizes)
        EXPECT_EQ(offset, std::exchange(end, offset + size));
    EXPECT_EQ(end, 644768);
    EXPECT_EQ(findSlot(SaveKind::Career, 1)->offset, 173920);
    EXPECT_EQ(findSlot(SaveKind::InGame, 1)->offset, 368512);
}

TEST_F(Saves, ReplaysAreNumberedAndPlayAgain) {
    EXPECT_EQ(save(SaveKind::Replay, "Lap"), "error") << "there is no race";
    EXPECT_TRUE(sample_card::Read().empty());
    raceAWhile();
    EXPECT_EQ(save(SaveKind::Ghost, "Lap"), "error") << "this mode has none";
    save(SaveKind::Replay, "Lap");
    save(SaveKind::Replay, "Lap", 2);
    EXPECT_EQ(listed(SaveKind::Replay), "Lap1;Lap2;");
    save(SaveKind::Replay, "A name that is much too long for its field", 1);
    EXPECT_EQ(listed(SaveKind::Replay), "A name that is much too long f1;Lap2;");

    list();
    EXPECT_EQ(saves().fileTable(SaveKind::Replay, 0).size(), 2u);
    ASSERT_EQ(load(SaveKind::Replay, "Lap2"), "done");
    ASSERT_EQ(GameConfig::getBufferedGameMode(), customMode);
    std::string replay(sizeof ReplayFile::replay, 0);
    OutputMem written(replay.data(), int(replay.size()));
    ASSERT_TRUE(Server::current->SaveReplay(written));
    replay.resize(size_t(written.written()));
    std::string loaded(size_t(GameConfig::getBufferedGameStream()->remaining()), 0);
    GameConfig::getBufferedGameStream()->read(loaded.data(), int(loaded.size()));
    EXPECT_TRUE(loaded == replay);
}

// What a save has changed, without its stamps and the random letters of its directory.
std::vector<size_t> sizesOf(const sample_card::Files& files) {
    std::vector<size_t> sizes;
    for (const auto& [path, contents] : files) {
        if (!path.ends_with('/'))
            sizes.push_back(contents.size());
    }
    std::ranges::sort(sizes);
    return sizes;
}

struct SaveCase {
    const char* name;
    std::function<std::string()> save;
};
const SaveCase saveCases[] = {
    {"a new profile", [] { return Saves::save(SaveKind::Profile, "Bert"); }},
    {"a profile again", [] { return Saves::save(SaveKind::Profile, "Anna"); }},
    {"a slot", [] { return Saves::saveSeason("1"); }},
    {"a new replay", [] { return Saves::save(SaveKind::Replay, "New"); }},
    {"a replay again", [] { return Saves::save(SaveKind::Replay, "New", 1); }},
};

struct SavesInTrouble : Saves {
    void SetUp() override {
        Saves::SetUp();
        raceAWhile();
        save(SaveKind::Profile, "Anna");
        saveSeason("1");
        save(SaveKind::Replay, "Old");
        old = sample_card::Read();
    }
    void putOldCardIn() {
        platform::testing::pullCardAfter(0);
        sample_card::Act("pull");
        sample_card::Write(old);
        sample_card::Act("insert");
        ASSERT_EQ(list(), "done");
        ASSERT_EQ(load(SaveKind::Profile, "Anna"), "done");
    }

    sample_card::Files old;
};

TEST_F(SavesInTrouble, ACardPulledBeforeAnyRequestKeepsTheOldSaveOrTheNew) {
    for (const SaveCase& each : saveCases) {
        putOldCardIn();
        ASSERT_EQ(each.save(), "done") << each.name;
        const std::vector<size_t> whole = sizesOf(sample_card::Read());
        for (int requests = 1;; ++requests) {
            SCOPED_TRACE(std::string(each.name) + ", request " + std::to_string(requests));
            putOldCardIn();
            platform::testing::pullCardAfter(requests);
            const unsigned before = Now();
            const std::string end = each.save();
            EXPECT_LT(Now() - before, 3000u);
            platform::testing::pullCardAfter(0);
            sample_card::Act("insert");
            ASSERT_EQ(list(), "done");

            const sample_card::Files now = sample_card::Read();
            const bool isOld = now == old;
            ASSERT_TRUE(isOld || sizesOf(now) == whole);
            ASSERT_EQ(load(SaveKind::Profile, "Anna"), "done");
            ASSERT_EQ(loadSeason("1"), "done");
            if (end == "done") {
                EXPECT_FALSE(isOld);
                EXPECT_GT(requests, 5);
                break;
            }
            ASSERT_TRUE(end == "removed" || end == "absent") << end;
        }
    }
}

TEST_F(SavesInTrouble, AFullCardOrDiscChangesNothing) {
    const Console quiet;
    for (const SaveCase& each : saveCases) {
        for (const u64 bytes : {0, 500, 20000, 200000}) {
            platform::testing::failWrites(bytes);
            EXPECT_EQ(each.save(), "error") << each.name << ", " << bytes;
            EXPECT_TRUE(sample_card::Read() == old) << each.name << ", " << bytes;
        }
    }
    platform::testing::failWrites(UINT64_MAX);
    EXPECT_EQ(saves().loadedProfileAliasName(), "Anna");
    EXPECT_EQ(listed(SaveKind::Profile) + listed(SaveKind::Replay), "Anna;Old1;");

    sample_card::Act("fill 300");
    EXPECT_EQ(run(saves().initCheckCardSpace(SaveKind::Replay)), "done");
    EXPECT_EQ(run(saves().initCheckCardSpace(SaveKind::Profile)), "error");
    EXPECT_EQ(save(SaveKind::Profile, "Bert"), "error");
    EXPECT_TRUE(sample_card::Read() == old);
    sample_card::Act("fill 0");
    EXPECT_EQ(saveSeason("2"), "done") << "it takes no new room";
}

TEST_F(SavesInTrouble, AMissingOrUnformattedCardIsNamed) {
    sample_card::Act("pull");
    EXPECT_EQ(saveSeason("1"), "absent");
    EXPECT_TRUE(saves().isMemoryCardAbsent());
    EXPECT_EQ(listed(SaveKind::Profile), "");
    sample_card::Act("insert");
    EXPECT_EQ(run(saves().initCardFormat()), "done");
    EXPECT_TRUE(sample_card::Read() == old) << "a formatted card stays as it is";
    sample_card::Act("unformat");
    EXPECT_EQ(list(), "unformatted");
    EXPECT_TRUE(saves().isMemoryCardUnformatted());
    EXPECT_EQ(run(saves().initCardFormat()), "done");
    EXPECT_EQ(list(), "done");
    EXPECT_EQ(saveSeason("1"), "missing");
}

TEST_F(SavesInTrouble, AChangedProfileIsRefusedOrInRange) {
    const std::string path = dataPath(SaveKind::Profile);
    constexpr size_t record = sizeof(ProfileInfo), profile = record + 264;
    const struct {
        const char* name;
        size_t at, count;
        const char* end;
    } changes[] = {
        {"a slot's name", 48, 32, "damaged"},
        {"the record's stamp", record, 1, "damaged"},
        {"a volume", record + 8 + offsetof(GameOptions, sfxVolume), 4, "damaged"},
        {"the difficulty", record + 8 + offsetof(GameOptions, difficulty), 1, "damaged"},
        {"the player's name", profile, 32, "damaged"},
        {"a count of laps", profile + offsetof(UserProfile, bestLaps), 1, "damaged"},
        {"a controller", profile + offsetof(UserProfile, controllers) + 4, 1, "damaged"},
        {"the sealed password", profile + 64, 32, "done"},
        {"a slot", 30448, 632, "done"},
    };
    for (const auto& change : changes) {
        sample_card::Files changed = old;
        changed[path].replace(change.at, change.count, change.count, '\xFF');
        sample_card::Write(changed);
        game().profile.setPlayerName("Before");
        Console console;
        const std::string end = load(SaveKind::Profile, "Anna"), lines = console.text();
        EXPECT_EQ(end, change.end) << change.name;
        EXPECT_EQ(std::ranges::count(lines, '\n'), end == "damaged") << change.name;
        EXPECT_EQ(StringRef(game().profile.playerName) == "Before", end == "damaged") << change.name;
        EXPECT_TRUE(isValid(game().profile) && isValid(game().options)) << change.name;
        EXPECT_TRUE(sample_card::Read() == changed) << change.name;
    }
    EXPECT_EQ(loadSeason("1"), "damaged");
}

TEST_F(SavesInTrouble, AListingPassesOverWhatIsNoWholeSave) {
    sample_card::Files files = old;
    files[dataPath(SaveKind::Profile)].pop_back();
    files.insert({{"BE/", ""}, {"BWNETCNF/", ""}, {"BEKRTA-61873Rfile", "x"}});
    files.insert({{"BEKRTA-61873Rother/", ""},
                  {"BEKRTA-61873Rother/icon.sys", "x"},
                  {"BEKRTA-61873Rother/notes", "x"}});
    sample_card::Write(files);
    fs::create_directory(sample_card::Directory() / "BEKRTA-61873Pkilled");
    fs::create_directory(sample_card::Directory() / "BEKRTA-61873Plater");
    std::ofstream(sample_card::Directory() / "BEKRTA-61873Plater/icon.sys") << "its description";

    const Console quiet;
    EXPECT_EQ(saveSeason("1"), "damaged");
    EXPECT_EQ(list(), "done");
    EXPECT_EQ(listed(SaveKind::Profile) + listed(SaveKind::Replay), "Old1;");
    EXPECT_EQ(saves().damagedSaves(SaveKind::Profile), 1);
    EXPECT_EQ(saves().damagedSaves(SaveKind::Replay), 0);
    EXPECT_TRUE(saves().isDirectoryOnCard("BWNETCNF"));
    EXPECT_FALSE(saves().isProfileOnCurrentCard());
    EXPECT_TRUE(sample_card::Read() == files);
}

TEST_F(Saves, ThePasswordsAreStoredSealed) {
    ASSERT_EQ(sample_game::Script("user_profile.community_logon('Anna', 'swordfish')"
                                  "user_profile.community_logon('Berg', 'swordfish')"
                                  "user_profile.community_preferences('Anna', 'open sesame', '', '', '')"),
              "");
    NetworkGameConfig& network = game().profile.networkConfig;
    EXPECT_STREQ(network.gameName, "Anna");
    save(SaveKind::Profile, "Anna");
    EXPECT_EQ(sample_card::Read().at(dataPath(SaveKind::Profile)).find("swordfish"), std::string::npos);
    EXPECT_EQ(sample_card::Read().at(dataPath(SaveKind::Profile)).find("sesame"), std::string::npos);
    const fs::path key = fs::path(platform::settings::configurationDirectory().c_str()) / "secret.key";
    EXPECT_EQ(fs::status(key).permissions(), fs::perms(0600));

    network = {};
    load(SaveKind::Profile, "Anna");
    EXPECT_STREQ(network.logonPassword, "swordfish");
    EXPECT_STREQ(network.gamePassword, "open sesame");
    fs::remove(key);
    EXPECT_EQ(load(SaveKind::Profile, "Anna"), "done");
    EXPECT_STREQ(network.logonPassword, "");
    EXPECT_STREQ(network.gamePassword, "");
    EXPECT_STREQ(network.logonName, "Berg");
}

TEST_F(Saves, ScriptsSeeListsAsPairs) {
    save(SaveKind::Profile, "Anna");
    EXPECT_EQ(sample_game::Script(R"(
        local m = memCardMgr
        local files, slots = m.preFetchedUCCFileTable(m.P1profile, 2), m.GetLoadedProfileSaveSlotNames(m.Pcarsetup)
        assert(#files == 3 and files[1][2] == "Anna" and files[3][1] == "")
        assert(#slots == 40 and slots[1][1] == "0" and slots[40][1] == "39")
        assert(m.ProfileDirectorySize == 662528 and m.ReplayDirectorySize == 223232)
        assert(m.GhostCarDirectorySize == 59392)
        assert(m.queryActionHasFinished() == 1 and m.isProfileLoaded() == true and game.is_profile_loaded())
        m.initActionCheckForCard()
        assert(m.queryActionHasFinished() == 0 and m.queryActionHasFinished(1) == nil))"),
              "");
}

}  // namespace
}  // namespace corvanta
