#include <cstdio>
#include <exception>
#include <string_view>

#include "commands.h"
#include "platform/system.h"

// Makes the files of the sample disc. It runs in the folder of their sources.
int main(int argc, char** argv) {
    constexpr struct {
        std::string_view name;
        int argumentCount;
        bool (*run)(char** arguments);
    } commands[] = {
        {"world", 1, corvanta::samplegen::world},
        {"track", 1, corvanta::samplegen::track},
        {"pack", 3, corvanta::samplegen::pack},
        {"check", 2, corvanta::samplegen::check},
    };
    for (const auto& command : commands) {
        if (argc != 2 + command.argumentCount || argv[1] != command.name)
            continue;
        try {
            platform::system::exit(command.run(argv + 2) ? 0 : 1);
        } catch (const std::exception& fault) {
            std::fprintf(stderr, "%s\n", fault.what());
            platform::system::exit(1);
        }
    }
    std::fprintf(
        stderr,
        "usage: samplegen world MADE | track MADE | pack ARCHIVE MADE OUTPUT | check MANIFEST MADE\n");
    platform::system::exit(2);
}
