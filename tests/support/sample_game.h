#pragma once

#include <string>

#include "modes/server.h"
#include "world/client_options.h"

struct lua_State;

// The whole game on the sample disc, played as the boot script plays it.
namespace corvanta::sample_game {

enum class Video { Blind, Pictures };

void KeepRealClock();  // before Boot, for measurements in real time
void Boot();           // the first part of Start: devices and disc, before any file of the game is read

// Starts the program on the stepped clock, once in a process, with a pad in the first port. "game" has the
// settings of the quick race: 20 cars, three sunny laps, the player ninth.
void Start(Video video = Video::Blind);
void SetVideo(Video video);

std::string Script(const std::string& text);  // in the state of "j4exec"; returns the error, or nothing

Server& Create(GameKind kind);  // from the settings of "game"; the mode must accept them

void Steps(int count);   // without a picture
bool Frames(int count);  // false when the game has ended

void Act(const std::string& action);  // as in an input script, from the next field on: "pad0 press cross"
void Tap(const std::string& button);  // of the first pad, in four frames

}  // namespace corvanta::sample_game
