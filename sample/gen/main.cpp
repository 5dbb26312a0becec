#include <cstdio>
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
        {"pack", 3, corvanta::samplegen::pack},
        {"check", 1, corvanta::samplegen::check},
    };
    for (const auto& command : commands) {
        if (argc == 2 + command.argumentCount && argv[1] == command.name)
            platform::system::exit(command.run(argv + 2) ? 0 : 1);
    }
    std::fprintf(stderr, "usage: samplegen pack ARCHIVE MADE OUTPUT | check MANIFEST\n");
    platform::system::exit(2);
}
