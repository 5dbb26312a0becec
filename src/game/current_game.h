#pragma once

#include <memory>

#include "modes/server.h"

// The game that runs: a mode, Server::current, and the session that shows it, RaceSession::current.
namespace corvanta {

// Takes a mode that is ready and gives it a session with its scene. No other game may exist.
void BeginGame(std::unique_ptr<Server> mode);

bool HasCurrentGame();
void StepCurrentGame();     // one step of its mode
void DestroyCurrentGame();  // prints its report first; nothing without a game

}  // namespace corvanta
