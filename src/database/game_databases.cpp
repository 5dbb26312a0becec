#include "database/game_databases.h"

#include "database/country.h"
#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"

namespace corvanta {
namespace {

void giveCarNumbers() {
    for (const auto& team : g_Teams) {
        u32 number = 2 * u32(team->teamno) + 1;
        if (number >= 13)  // no car has this number
            ++number;
        for (const StringRef name : {team->driver1, team->driver2}) {
            if (Driver* const driver = g_Drivers.Find(name.hash()))
                driver->carNumber = number;
            ++number;
        }
    }
}

}  // namespace

void LoadGameDatabases() {
    g_Teams.Load("teams.teams2004");
    g_Tracks.Load("tracks.tracks2004");
    g_Drivers.Load("drivers.drivers2004");
    giveCarNumbers();  // only the season's teams, loaded so far, have numbers

    g_Teams.Load("teams.teamsClassic");
    g_Teams.Load("teams.teamsPlayer");
    g_Drivers.Load("drivers.driversCareer");
    Countries::instance().Load("countries.countries2004");
    g_Drivers.Load("drivers.driversClassic");
}

}  // namespace corvanta
