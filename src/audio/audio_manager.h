#pragma once

#include "platform/types.h"

namespace corvanta {

// The game's sound front end. It makes no sound yet.
class AudioManager {
public:
    void setMasterVolume(int, f32) {}  // by index
    void setGroupVolume(int, f32) {}   // by group of the mixer
};
inline AudioManager* g_AudioManager = nullptr;

}  // namespace corvanta
