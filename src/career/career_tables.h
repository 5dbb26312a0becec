#pragma once

#include "career/career_mode_game.h"

// The methods of "career" that make or take larger tables.
namespace corvanta::career_tables {

int raceResults(const LuaCall& call, CareerModeGame& career);
int grandPrixHistory(const LuaCall& call, CareerModeGame& career);

// Turn what a career holds into a name for its save, and back.
int encodeSaveName(const LuaCall& call, CareerModeGame& career);
int decodeSaveName(const LuaCall& call, CareerModeGame& career);

}  // namespace corvanta::career_tables
