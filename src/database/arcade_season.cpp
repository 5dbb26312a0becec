#include "database/arcade_season.h"

#include <algorithm>
#include <cstdio>

#include "database/game_config.h"
#include "database/standings.h"

namespace corvanta {

void ArcadeSeasonInfo::NextRound(GameConfig& config) {
    config.setTrackIndex(int(round + 1));  // also sets this season's round

    const Driver* const driver = GameConfig::getDriver(playerDriver);
    if (!driver)
        return;
    const Team* const team = g_Teams.FindByDriver(driver->name.hash());
    config.players[0].driver = driver->name;
    SetPlayerDriver(driver->name);
    config.players[0].team = team ? StringRef(team->name) : StringRef();
}

void ArcadeSeasonInfo::SetPlayerDriver(StringRef driver) {
    const int index = g_Drivers.GetIndex(driver.hash());
    if (index >= 0)
        playerDriver = index;
}

void ArcadeSeasonInfo::ForgetFromRoundOn() {
    for (u32 race = round; race < maxRaces; ++race)
        std::ranges::fill(results[race], HString());
}

ArcadeRankTable ArcadeSeasonInfo::BuildRankTable() const {
    ArcadeRankTable table;
    for (const auto& team : g_Teams) {
        for (const StringRef driver : {team->driver1, team->driver2}) {
            if (table.count < ArcadeRankTable::maxRows)
                table.rows[table.count++].driver = driver.hash();
        }
    }

    const std::span rows(table.rows, table.count);
    for (u32 race = 0; race <= std::min(round, maxRaces - 1); ++race) {
        for (u32 place = 0; place < scoringPlaces; ++place) {
            const auto row = std::ranges::find(rows, results[race][place], &ArcadeRankRow::driver);
            if (row != rows.end())
                row->points += PointsForPosition(int(place));
        }
    }
    SortStandings(rows, [](const ArcadeRankRow& a, const ArcadeRankRow& b) { return a.points > b.points; });
    return table;
}

bool ArcadeSeasonInfo::ReadImage(Input& image) {
    ArcadeSeasonInfo stored;
    const char* fault = nullptr;
    if (image.read(&stored, sizeof stored) != sizeof stored)
        fault = "the image is too short";
    else if (stored.round >= maxRaces)
        fault = "a race after the 19th";
    else if (!GameConfig::getDriver(stored.playerDriver))
        fault = "a player's driver who doesn't exist";
    if (fault) {
        std::printf("%s: the arcade season is refused: %s\n", image.describe().text, fault);
        return false;
    }
    *this = stored;
    return true;
}

void ArcadeSeasonInfo::WriteImage(Output& image) const { image.write(this, sizeof *this); }

}  // namespace corvanta
