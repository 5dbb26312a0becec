#pragma once

#include <span>
#include <string_view>

namespace corvanta::samplegen {

// A command that a program of the disc's build offers. It prints what went wrong and returns false, or
// throws.
struct Command {
    std::string_view name;
    std::string_view arguments;
    bool (*run)(char** arguments);
};

// The body of a program that offers these commands. The build puts "--mark FILE" before the arguments: see
// trace.h.
[[noreturn]] void runCommand(int argc, char** argv, std::span<const Command> commands);

}  // namespace corvanta::samplegen
