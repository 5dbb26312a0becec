#pragma once

#include <functional>

#include "core/streams/input.h"
#include "modes/server.h"
#include "world/client_options.h"

// Each of these ends a game that still runs and begins another. When the mode refuses its options or its
// stream, the console says why and there is no game. For a kind that has no such game nothing changes.
namespace corvanta {

using ModeMaker = std::function<std::unique_ptr<Server>()>;
bool BuildGame(GameKind kind, const ModeMaker& makeMode);  // without starting it; false when the mode refuses

void CreateGame(GameKind kind);  // from g_ServerOptions and g_ClientOptions
void LoadSavedGame(GameKind kind, Input& saved);
void LoadReplay(GameKind kind, Input& saved);

// Plays a whole round of the career unseen, into the standings; there is no game afterwards. A car chosen at
// random stands in for the player, and quits. Does nothing without entrants.
void FakeRaceWeekendCareer();

}  // namespace corvanta
