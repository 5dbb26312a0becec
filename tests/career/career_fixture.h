#pragma once

#include "career/career_mode_game.h"
#include "database/game_databases.h"
#include "game/lua_game_config.h"
#include "tests/support/lua_script.h"
#include "tests/support/sample_disc.h"
#include "tests/support/saved_bytes.h"

namespace corvanta {

// A new career in the world of the sample disc, as scripts see it.
class CareerTest : public LuaTest {
protected:
    CareerTest() {
        mountSampleDisc();
        LoadGameDatabases();
        LuaGameConfig::registerLua(script.L);
        CareerModeGame::open(script.L);
        script("career.StartCareer() calendar, player, c = careercalendar, careerplayer, communications");
    }

    static Career& career() { return *CareerModeGame::get(); }
    static std::string image() {
        return savedBytes([](Output& stream) { career().save(&stream); });
    }

    static inline ResultTime::Kind endOfLastCar = ResultTime::retired;
    static inline bool playerWins = false;

    // The cars finish in the order of the teams, a second apart, but for the last two: one is lapped.
    static void recordRound() {
        std::vector<ChampionshipEntry> entries;
        for (const CareerTeam& team : career().teams)
            for (const CareerName& driver : {team.driver1, team.driver2})
                entries.push_back({driver.hash(), team.id});
        if (playerWins)
            std::ranges::stable_partition(
                entries, [](const auto& entry) { return entry.driver == StringRef(playerRefName).hash(); });
        g_Championship.SetRoundEntries(entries);
        for (int place = 0; place < 20; ++place) {
            ResultTime time;
            time.seconds = f32(900 + place);
            if (place >= 18) {
                time.kind = place == 18 ? ResultTime::lapped : endOfLastCar;
                time.laps = 8;
            }
            g_Championship.SetGridPosition(entries[size_t(place)].driver, 19 - place);
            g_Championship.AddResult(entries[size_t(place)].driver, place, time);
        }
        g_Championship.EndRound();
    }

    // The next race, without any rules.
    void race() {
        recordRound();
        script(
            "repeat local kind = calendar.getRaceType() "
            "while not calendar.isRaceDay() do calendar.nextDay() end "
            "calendar.nextRace() until kind == calendar.cRace "
            "career.UpdateCareerResults() c.flushPending()");
    }
};

}  // namespace corvanta
