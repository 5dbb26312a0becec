#include "sample/gen/commands.h"
#include "sample/gen/common/command.h"

using namespace corvanta::samplegen;

// Makes sounds and music.
int main(int argc, char** argv) {
    constexpr Command commands[] = {
        {"sound", "MADE", sound},
        {"music", "OUTPUT", music},
    };
    runCommand(argc, argv, commands);
}
