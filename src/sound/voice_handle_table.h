#pragma once

#include "platform/types.h"

namespace corvanta {

// Knows which voices still sound. Each voice has a handle here, with a status byte in which the driver marks
// the voice's end. The handle -1 is accepted everywhere and never plays.
class VoiceHandleTable {
public:
    // For SoundClient::init. Returns the device address of the status bytes.
    static u32 create(int handleCount);

    static int allocate();  // -1 when all are taken, and before the client is initialised
    static void release(int handle);
    static int usedCount();

    static void markPlaying(int handle);
    static void markIdle(int handle);
    static bool isPlaying(int handle);  // as of the last flush; makes the next flush ask the driver
    static void tick();                 // for SoundClient::flush: takes in the driver's marks
};

}  // namespace corvanta
