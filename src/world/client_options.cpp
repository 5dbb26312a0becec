#include "world/client_options.h"

#include <algorithm>
#include <initializer_list>

namespace corvanta {
namespace {

bool isKindAmong(GameKind kind, std::initializer_list<GameKind> kinds) {
    return std::ranges::find(kinds, kind) != kinds.end();
}

}  // namespace

bool IsArcade(GameKind kind) {
    using enum GameKind;
    return isKindAmong(kind, {Arcade1P, Arcade1PSeason, Arcade2P, Arcade2PDuel});
}

bool IsTimeAttack(GameKind kind) {
    using enum GameKind;
    return isKindAmong(
        kind, {TimeAttack, TimeAttackMultiplayer, CareerSingleLapTurns, CareerMultiLapTurn, NetTimeAttack});
}

bool IsRaceWeekend(GameKind kind) {
    using enum GameKind;
    return isKindAmong(kind, {RaceWeekend, RaceWeekendSeason, RaceWeekendCareer});
}

bool IsWatched(GameKind kind) { return isKindAmong(kind, {GameKind::Spectator, GameKind::Demonstration}); }

bool IsSplitScreen(GameKind kind) {
    using enum GameKind;
    return isKindAmong(kind, {Arcade2P, Arcade2PDuel, Custom2P});
}

bool IsNetworkGame(GameKind kind) {
    using enum GameKind;
    return isKindAmong(kind, {NetTimeAttack, NetSimulation, NetArcade});
}

void ClientOptions::SetKind(GameKind newKind) {
    using enum GameKind;
    kind = newKind;
    multiplayerStyle = isKindAmong(kind, {Arcade2PDuel, Custom2P, Hotseat}) ? MultiplayerStyle::Race
                       : isKindAmong(kind, {TimeAttackMultiplayer, NetTimeAttack})
                           ? MultiplayerStyle::TimeAttack
                           : MultiplayerStyle::None;
    arcade = IsArcade(kind);
    notTimeAttack = !IsTimeAttack(kind);
    offlineSolo = !IsSplitScreen(kind) && !IsNetworkGame(kind);
    fullLandscape = notTimeAttack && kind != TestDrive;
}

}  // namespace corvanta
