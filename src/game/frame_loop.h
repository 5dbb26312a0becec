#pragma once

#include "world/client_options.h"

// A race's frame is MainLoopStart, UpdateGame and MainLoopEnd.
namespace corvanta {

void MainLoopStart();  // begins the picture and polls the devices

// Steps the mode unless it is paused or stopped; false when it has ended or there is no game. The first call
// in a frame updates and draws the session before that. Further calls leave pictures, sounds and controllers
// alone.
bool UpdateGame(int steps);

bool UpdateNetworkGame(int steps);  // UpdateGame, between receiving and sending over the network
void MainLoopEnd();  // sends the sound commands, keeps pace with the display and shows the picture

void RunGameLoop(GameKind kind);  // a whole game, from its start to its end

}  // namespace corvanta
