#include "sample/gen/commands.h"
#include "sample/gen/common/command.h"

using namespace corvanta::samplegen;

// Makes what the game knows of its circuits, except their landscapes.
int main(int argc, char** argv) {
    constexpr Command commands[] = {
        {"track", "CIRCUIT MADE", track},
        {"plan", "CIRCUIT PICTURE", plan},
    };
    runCommand(argc, argv, commands);
}
