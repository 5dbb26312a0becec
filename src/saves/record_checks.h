#pragma once

#include "saves/save_layouts.h"

// Whether a loaded record holds only what the game can have written: texts are terminated, numbers are in
// range, names exist.
namespace corvanta {

bool isValid(const GameOptions& options);
bool isValid(const UserProfile& profile);  // with its passwords unsealed
bool isValid(const SeasonPlayer& player);
bool isValid(const CarSetup& stored);

bool isTrackIndex(i32 index);
bool isModeOfARace(i32 mode);

}  // namespace corvanta
