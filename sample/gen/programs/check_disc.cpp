#include "sample/gen/commands.h"
#include "sample/gen/common/command.h"

using namespace corvanta::samplegen;

// Looks for faults in what is made, as the game reads it.
int main(int argc, char** argv) {
    constexpr Command commands[] = {
        {"check", "MANIFEST MADE", check},
    };
    runCommand(argc, argv, commands);
}
