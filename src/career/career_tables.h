#pragma once

#include "career/career_mode_game.h"

// The methods of "career" that make or take larger tables.
namespace corvanta::career_tables {

int raceResults(const LuaCall& call, CareerModeGame& career);
int grandPrixHistory(const LuaCall& call, CareerModeGame& career);

// What a career holds, as a name for its save.
int encodeSaveName(const LuaCall& call, CareerModeGame& career);
int decodeSaveName(const LuaCall& call, CareerModeGame& career);

}  // namespace corvanta::career_tables
