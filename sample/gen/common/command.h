#pragma once

#include <span>
#include <string_view>

namespace corvanta::samplegen {

// One of those that a program of the disc's build offers. It prints what went wrong and answers false, or
// throws.
struct Command {
    std::string_view name;
    std::string_view arguments;
    bool (*run)(char** arguments);
};

// The body of such a program. The build begins the arguments with "--mark FILE": see trace.h.
[[noreturn]] void runCommand(int argc, char** argv, std::span<const Command> commands);

}  // namespace corvanta::samplegen
