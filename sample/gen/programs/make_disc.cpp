#include "sample/gen/commands.h"
#include "sample/gen/common/command.h"

using namespace corvanta::samplegen;

// Puts on the disc what the other programs have made.
int main(int argc, char** argv) {
    constexpr Command commands[] = {
        {"sweep", "MADE MARKS DISC", sweep},
        {"loose", "MADE DISC", loose},
        {"pack", "ARCHIVE MADE OUTPUT", pack},
    };
    runCommand(argc, argv, commands);
}
