#include "game/time_attack_starters.h"

#include "career/career.h"
#include "database/game_config.h"
#include "database/track.h"
#include "modes/time_attack/time_attack_net.h"
#include "ui/fe_localised.h"
#include "world/client_options.h"

namespace corvanta {
namespace {

HString teamOfFirstPlayer(const ServerOptions& options) {
    const u8 slot = options.playerControlled[0];
    return slot < ServerOptions::maxEntries ? options.drivers[slot].team : noName;
}

std::optional<Career::TestResult> resultOfRunningTest() {
    const TimeAttackNET* const mode = TimeAttackNET::Current();
    if (!mode || !mode->HasTarget())
        return {};
    Career::TestResult result;
    mode->GetCareerResult(result.best, result.target);
    return result;
}

}  // namespace

std::unique_ptr<Server> StartTimeAttack() {
    constexpr u16 turns = 10;
    const Track* const track = g_Tracks.Find(g_ServerOptions.track);
    g_ServerOptions.laps = turns;
    g_TAOptions = {.carSetupEnabled = 0,
                   .ghostSelection = TAOptions::FastestAndNeighbours,
                   .trackRule = track && track->StreetCircuit ? TAOptions::StrictTrackRule
                                                              : TAOptions::OffTrackAllowance,
                   .offTrackSeconds = 1,
                   .sessionMode = TAOptions::TurnLimited,
                   .turnLimit = turns};
    LapRecordTable topTen;
    if (const GameConfig* const game = GameConfig::current)
        topTen = game->profile.bestLapsOf(g_Tracks.GetIndex(g_ServerOptions.track), g_ServerOptions.climate);
    return std::make_unique<TimeAttackNET>(g_ServerOptions, g_TAOptions, topTen);
}

std::unique_ptr<Server> StartCareerTimeAttack(bool multiLapTurns) {
    const HString team = teamOfFirstPlayer(g_ServerOptions);
    const u32 laps = g_ServerOptions.laps;
    g_TAOptions = {.replayEnabled = multiLapTurns,
                   .quitEnabled = team != StringRef("studio").hash(),
                   .handOverOnFailure = 0,
                   .carSetupEnabled = 0,
                   .ghostsOff = 1,
                   .lapsPerRun = multiLapTurns ? laps : 1,
                   .referenceGhosts = 0,
                   .continuousTurns = 1,
                   .trackRule = TAOptions::OffTrackAllowance,
                   .offTrackSeconds = 1,
                   .sessionMode = TAOptions::TurnLimited,
                   .turnLimit = multiLapTurns ? 1 : laps,
                   .endOnDamage = 1,
                   .reservedB = 0};
    auto mode = std::make_unique<TimeAttackNET>(g_ServerOptions, g_TAOptions, LapRecordTable());
    if (mode->IsReady())
        mode->SetCareerTarget(localisedText("TARGET TIME"), team);
    Career::runningTest = resultOfRunningTest;
    return mode;
}

void SendTimeAttackResultsToProfile() {
    const TimeAttackNET* const mode = TimeAttackNET::Current();
    const GameKind kind = g_ClientOptions.kind;
    if (!mode || !GameConfig::current ||
        (kind != GameKind::TimeAttack && kind != GameKind::TimeAttackMultiplayer))
        return;
    LapRecordTable topTen;
    mode->CopyResultsTo(topTen);
    const ServerOptions& options = mode->Options();
    GameConfig::current->profile.storeBestLaps(g_Tracks.GetIndex(options.track), options.climate, topTen);
}

}  // namespace corvanta
