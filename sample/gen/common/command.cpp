#include "sample/gen/common/command.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <string>

#include "platform/system.h"
#include "sample/gen/common/trace.h"

namespace corvanta::samplegen {

void runCommand(int argc, char** argv, std::span<const Command> commands) {
    const char* const program = argv[0];
    std::string mark;
    if (argc > 2 && argv[1] == std::string_view("--mark")) {
        mark = argv[2];
        argc -= 2;
        argv += 2;
    }
    for (const Command& command : commands) {
        const int argumentCount = int(std::ranges::count(command.arguments, ' ')) + 1;
        if (argc != 2 + argumentCount || argv[1] != command.name)
            continue;
        try {
            if (!mark.empty() && isUpToDate(mark))
                platform::system::exit(0);
            if (!command.run(argv + 2))
                platform::system::exit(1);
            if (!mark.empty())
                writeMark(mark);
            platform::system::exit(0);
        } catch (const std::exception& fault) {
            std::fprintf(stderr, "%s\n", fault.what());
            platform::system::exit(1);
        }
    }
    for (const Command& command : commands)
        std::fprintf(stderr, "%s %s %s\n", program, command.name.data(), command.arguments.data());
    platform::system::exit(2);
}

}  // namespace corvanta::samplegen
