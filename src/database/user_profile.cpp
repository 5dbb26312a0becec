#include "database/user_profile.h"

#include "core/text/text_field.h"
#include "database/game_config.h"
#include "database/track.h"

namespace corvanta {
namespace {

int lapCategoryOf(i32 climate) {
    constexpr i32 lightRain = 3, heavyRain = 4;
    return climate == lightRain ? 1 : climate == heavyRain ? 2 : 0;
}

bool hasBestLaps(int track) { return track >= 0 && track < UserProfile::trackCount; }

}  // namespace

void NetworkGameConfig::setLogon(StringRef name, StringRef password, StringRef welcome) {
    setTextField(logonName, name);
    setTextField(logonPassword, password);
    if (gameName[0])
        return;
    const Team* const team = GameConfig::getTeam(0);
    const Track* const track = GameConfig::getTrack(0);
    setTextField(gameName, name);
    setTextField(gamePassword, "");
    setTextField(welcomeMessage, welcome);
    setTextField(preferredTeam, team ? StringRef(team->name) : "");
    setTextField(preferredTrack, track ? StringRef(track->name) : "");
}

void UserProfile::setPlayerName(StringRef name) { setTextField(playerName, name); }

LapRecordTable UserProfile::bestLapsOf(int track, i32 climate) const {
    return hasBestLaps(track) ? bestLaps[track][lapCategoryOf(climate)] : LapRecordTable();
}

void UserProfile::storeBestLaps(int track, i32 climate, LapRecordTable table) {
    if (!hasBestLaps(track))
        return;
    table.count = u32(table.Rows().size());
    for (LapRecord& run : std::span(table.records, table.count))
        if (run.Name().empty())  // the next game would take it for a new record
            setTextField(run.playerName, playerName[0] ? playerName : "-");
    LapRecordTable& stored = bestLaps[track][lapCategoryOf(climate)];
    noteRecordChange(stored, table);
    stored = table;
}

void UserProfile::noteRecordChange(const LapRecordTable& before, const LapRecordTable& after) {
    const bool hasNewHolder =
        after.count > 0 && (before.count == 0 || before.records[0].Name() != after.records[0].Name());
    if (hasNewHolder && GameConfig::current)
        GameConfig::current->rewardAltIntro();
}

}  // namespace corvanta
