#include <algorithm>
#include <cstdio>
#include <exception>
#include <fstream>
#include <string_view>

#include "platform/system.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"

using namespace corvanta::samplegen;

// Makes the files of the sample disc. It runs in the folder of their sources. The build begins the arguments
// with "--mark FILE": that file is written when all went well, and beside it FILE.d with all that was read.
int main(int argc, char** argv) {
    std::string mark;
    if (argc > 2 && argv[1] == std::string_view("--mark")) {
        mark = argv[2];
        argc -= 2;
        argv += 2;
    }
    constexpr struct {
        std::string_view name;
        std::string_view arguments;
        bool (*run)(char** arguments);
    } commands[] = {
        {"world", "MADE", world},
        {"cameras", "MADE", cameras},
        {"track", "CIRCUIT MADE", track},
        {"plan", "CIRCUIT PICTURE", plan},
        {"dynamics", "MADE", dynamics},
        {"car", "SET MADE", car},
        {"image", "SET MADE", image},
        {"hud", "MADE", hud},
        {"texts", "MADE", texts},
        {"scenery", "CIRCUIT MADE", scenery},
        {"skies", "MADE", skies},
        {"menu", "SET MADE", menu},
        {"people", "MADE", showPeople},
        {"effects", "MADE", effects},
        {"cockpit", "MADE", cockpit},
        {"trackside", "MADE", trackside},
        {"crew", "MADE", pitCrew},
        {"ceremonies", "MADE", ceremonies},
        {"font", "MADE", font},
        {"sound", "MADE", sound},
        {"music", "OUTPUT", music},
        {"movie", "KEPT MADE", movie},
        {"loose", "MADE DISC", loose},
        {"pack", "ARCHIVE MADE OUTPUT", pack},
        {"check", "MANIFEST MADE", check},
    };
    for (const auto& command : commands) {
        const int argumentCount = int(std::ranges::count(command.arguments, ' ')) + 1;
        if (argc != 2 + argumentCount || argv[1] != command.name)
            continue;
        try {
            if (!command.run(argv + 2))
                platform::system::exit(1);
            if (!mark.empty()) {
                writeFile(mark + ".d", dependencyRule(mark));
                std::ofstream(mark) << command.name << '\n';
            }
            platform::system::exit(0);
        } catch (const std::exception& fault) {
            std::fprintf(stderr, "%s\n", fault.what());
            platform::system::exit(1);
        }
    }
    for (const auto& command : commands)
        std::fprintf(stderr, "samplegen %s %s\n", command.name.data(), command.arguments.data());
    platform::system::exit(2);
}
