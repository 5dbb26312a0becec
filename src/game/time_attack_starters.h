#pragma once

#include <memory>

#include "modes/server.h"

// The modes of the time attacks on one machine, from g_ServerOptions. Each sets g_TAOptions anew.
namespace corvanta {

std::unique_ptr<Server> StartTimeAttack();  // ten runs for each player, with the profile's top ten

// A test of as many laps as the options have: each lap a run of its own, or all of them one run.
std::unique_ptr<Server> StartCareerTimeAttack(bool multiLapTurns);

void SendTimeAttackResultsToProfile();  // nothing unless a game of StartTimeAttack is running

}  // namespace corvanta
