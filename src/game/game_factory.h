#pragma once

#include "core/streams/input.h"
#include "world/client_options.h"

// Each of these ends a game that still runs and begins another. When the mode refuses its options or its
// stream, the console says why and there is no game. A kind without such a game changes nothing.
namespace corvanta {

void CreateGame(GameKind kind);  // from g_ServerOptions and g_ClientOptions
void LoadSavedGame(GameKind kind, Input& saved);
void LoadReplay(GameKind kind, Input& saved);

// Plays a whole round of the career unseen, into the standings; there is no game afterwards. A car drawn by
// lot stands in for the player, and quits. Nothing without entrants.
void FakeRaceWeekendCareer();

}  // namespace corvanta
