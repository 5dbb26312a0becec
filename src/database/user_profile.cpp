#include "database/user_profile.h"

#include "core/text/text_field.h"
#include "database/game_config.h"

namespace corvanta {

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

void UserProfile::noteRecordChange(const LapRecordTable& before, const LapRecordTable& after) {
    const bool hasNewHolder =
        after.count > 0 &&
        (before.count == 0 || StringRef(before.records[0].playerName) != after.records[0].playerName);
    if (hasNewHolder && GameConfig::current)
        GameConfig::current->rewardAltIntro();
}

}  // namespace corvanta
