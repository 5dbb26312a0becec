#include "sample/gen/commands.h"
#include "sample/gen/common/command.h"

using namespace corvanta::samplegen;

// Makes what the game knows of its world: records and texts.
int main(int argc, char** argv) {
    constexpr Command commands[] = {
        {"world", "MADE", world},
        {"cameras", "MADE", cameras},
        {"dynamics", "MADE", dynamics},
        {"texts", "MADE", texts},
    };
    runCommand(argc, argv, commands);
}
