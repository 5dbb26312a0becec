#pragma once

#include <span>

#include "platform/types.h"

namespace platform::iop {

// A driver module. Drivers register before main runs, and also serve callers that never load the module.
struct Driver {
    const char* module;                                              // its file name in lower case
    i32 (*start)(std::span<const char* const> arguments) = nullptr;  // the start result for the loader
    void (*stop)() = nullptr;                                        // harmless when it isn't running
};

void registerDriver(const Driver& driver);

}  // namespace platform::iop
