#include "sample/gen/commands.h"
#include "sample/gen/common/command.h"

using namespace corvanta::samplegen;

// Makes landscapes and skies.
int main(int argc, char** argv) {
    constexpr Command commands[] = {
        {"scenery", "CIRCUIT MADE", scenery},
        {"skies", "MADE", skies},
    };
    runCommand(argc, argv, commands);
}
