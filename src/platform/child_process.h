#pragma once

#include <span>

#include "platform/types.h"

namespace platform {

// A program from beside this one. Its standard input is a pipe whose end tells it to end; that comes about by
// itself when this program is gone, in whatever way.
class ChildProcess {
public:
    constexpr ChildProcess() = default;
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    bool start(const char* name, const char* argument, std::span<const u8> input);  // a few KB at most
    bool isRunning();
    void stop();  // waits for its end

private:
    i32 process = -1;
    i32 pipe = -1;
};

}  // namespace platform
