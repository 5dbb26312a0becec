#pragma once

#include <string>

namespace corvanta {

struct ChildResult {
    int status;          // of the exit, -1 after a signal
    std::string output;  // standard output
};

// Runs the function in a copy of this process that ends through system::exit(0) when it returns.
ChildResult runInChild(void (*function)());

}  // namespace corvanta
