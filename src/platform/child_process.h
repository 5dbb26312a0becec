#pragma once

#include <span>

#include "platform/types.h"

namespace platform {

// Runs another program from this program's directory. The child ends when its standard input, a pipe, is
// closed, which also happens when this program ends for any reason.
class ChildProcess {
public:
    constexpr ChildProcess() = default;
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    // The input has a few KB at most.
    bool start(const char* name, const char* argument, std::span<const u8> input);
    bool isRunning();
    void stop();  // returns when the program has ended

private:
    i32 process = -1;
    i32 pipe = -1;
};

}  // namespace platform
