#pragma once

#include <functional>

#include "core/streams/input.h"
#include "modes/server.h"
#include "world/client_options.h"

// Each of these ends a game that still runs and begins another. When the mode refuses its options or its
// stream, the console says why and there is no game. A kind without such a game changes nothing.
namespace corvanta {

using ModeMaker = std::function<std::unique_ptr<Server>()>;
bool BuildGame(GameKind kind, const ModeMaker& makeMode);  // without starting it; false when the mode refuses

void CreateGame(GameKind kind);  // from g_ServerOptions and g_ClientOptions
void LoadSavedGame(GameKind kind, Input& saved);
void LoadReplay(GameKind kind, Input& saved);

// Plays a whole round of the career unseen, into the standings; there is no game afterwards. A car drawn by
// lot stands in for the player, and quits. Nothing without entrants.
void FakeRaceWeekendCareer();

}  // namespace corvanta
