#pragma once

#include "core/time.h"

namespace corvanta {

// Remembers when it was made, in milliseconds.
struct Stopwatch {
    unsigned int start = Now();
};

}  // namespace corvanta
