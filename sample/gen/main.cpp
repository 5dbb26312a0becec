#include <algorithm>
#include <cstdio>
#include <exception>
#include <string_view>

#include "platform/system.h"
#include "sample/gen/commands.h"

using namespace corvanta::samplegen;

// Makes the files of the sample disc. It runs in the folder of their sources.
int main(int argc, char** argv) {
    constexpr struct {
        std::string_view name;
        std::string_view arguments;
        bool (*run)(char** arguments);
    } commands[] = {
        {"world", "MADE", world},
        {"cameras", "MADE", cameras},
        {"track", "MADE", track},
        {"dynamics", "MADE", dynamics},
        {"car", "NAME MADE", car},
        {"image", "SET MADE", image},
        {"font", "MADE", font},
        {"pack", "ARCHIVE MADE OUTPUT", pack},
        {"check", "MANIFEST MADE", check},
    };
    for (const auto& command : commands) {
        const int argumentCount = int(std::ranges::count(command.arguments, ' ')) + 1;
        if (argc != 2 + argumentCount || argv[1] != command.name)
            continue;
        try {
            platform::system::exit(command.run(argv + 2) ? 0 : 1);
        } catch (const std::exception& fault) {
            std::fprintf(stderr, "%s\n", fault.what());
            platform::system::exit(1);
        }
    }
    for (const auto& command : commands)
        std::fprintf(stderr, "samplegen %s %s\n", command.name.data(), command.arguments.data());
    platform::system::exit(2);
}
