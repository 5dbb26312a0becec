#pragma once

namespace corvanta {

// The client of the sound driver. It has no commands to send yet.
class SoundClient {
public:
    static void lock() {}  // around commands that belong together
    static void unlock() {}
    static void flush() {}
};

}  // namespace corvanta
