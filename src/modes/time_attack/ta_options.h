#pragma once

#include "platform/types.h"

namespace corvanta {

// The rules of a time attack. Hosts send this record byte for byte.
struct TAOptions {
    enum TrackRule : u32 { NoTrackRule, OffTrackAllowance, StrictTrackRule };
    enum GhostSelection : u32 {
        AllGhosts = 1,
        FastestAndNeighbours = 6,
        TwoAheadTwoBehind = 7
    };  // any other value: none
    enum SessionMode : u32 { Unlimited, TurnLimited, TimeLimited };

    u32 replayEnabled = 1;
    u32 quitEnabled = 1;
    u32 handOverOnFailure = 1;  // a spoiled run ends the turn; else the car is put back on the track
    u32 carSetupEnabled = 1;
    u32 ghostsOff = 0;
    u32 lapsPerRun = 1;
    u32 referenceGhosts = 5;
    u32 keepRemoteGhosts = 0;
    GhostSelection ghostSelection = AllGhosts;
    u32 reservedA[2] = {5, 0};
    u32 continuousTurns = 0;  // no top ten between turns
    TrackRule trackRule = NoTrackRule;
    f32 offTrackSeconds = 2;
    SessionMode sessionMode = TimeLimited;
    f32 timeLimit = 600;  // minutes
    u32 turnLimit = 10;
    u32 restartAfterSummary = 0;
    u32 careerTest = 0;
    u32 endOnDamage = 0;
    u32 reservedB = 1;
    u32 network = 0;
    u32 remoteGhosts = 6;
    u32 reservedC[3] = {};
    f32 reservedD[2] = {30, 30};
};
static_assert(sizeof(TAOptions) == 112);

inline TAOptions g_TAOptions;  // for the next time attack

}  // namespace corvanta
