#pragma once

#include "platform/types.h"

namespace corvanta {

// Which voices still sound. Each has a handle here, and with it a status byte in which the driver marks its
// end. The handle -1 is accepted everywhere and never plays.
class VoiceHandleTable {
public:
    static u32 create(int handleCount);  // for SoundClient::init; the device address of the status bytes

    static int allocate();  // -1 when all are taken, and before the client is initialised
    static void release(int handle);
    static int usedCount();

    static void markPlaying(int handle);
    static void markIdle(int handle);
    static bool isPlaying(int handle);  // as of the last flush; makes the next one ask the driver
    static void tick();                 // for SoundClient::flush: takes in the driver's marks
};

}  // namespace corvanta
