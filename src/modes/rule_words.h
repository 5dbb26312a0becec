#pragma once

#include "platform/types.h"

// What race control may do to a car: the bits of CarStatus that can be set on it. The highest byte means
// nothing to the race.
namespace corvanta::ruleWords {

constexpr u32 full = 0x13204FFB;               // all flags, contacts and incidents
constexpr u32 fullForPlayers = 0x1344CFFB;     // as `full`, with reprimands and the wrong-way warning
constexpr u32 hardestForPlayers = 0x13294FFB;  // as `full`, with reprimands and stop-and-go penalties

constexpr u32 yellowOnly = 0x012200E3;
constexpr u32 yellowOnlyForPlayers = 0x014200E3;  // as `yellowOnly`, with the wrong-way warning
constexpr u32 arcadeForPlayers = 0x004000E3;      // yellow flags and the wrong-way warning

// Outside races.
constexpr u32 inSessions = 0x0D8000E3, inSessionsForPlayers = 0x004200E3;
constexpr u32 inSessionsWithoutRules = 0x01820041, inSessionsWithoutRulesForPlayers = 0x00420041;

}  // namespace corvanta::ruleWords
