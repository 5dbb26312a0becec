#include "sample/gen/commands.h"
#include "sample/gen/common/command.h"

using namespace corvanta::samplegen;

// Makes cars, people and all other pictures.
int main(int argc, char** argv) {
    constexpr Command commands[] = {
        {"car", "SET MADE", car},           {"image", "SET MADE", image},     {"hud", "MADE", hud},
        {"menu", "SET MADE", menu},         {"people", "MADE", showPeople},   {"effects", "MADE", effects},
        {"cockpit", "MADE", cockpit},       {"trackside", "MADE", trackside}, {"crew", "MADE", pitCrew},
        {"ceremonies", "MADE", ceremonies}, {"font", "MADE", font},           {"movie", "KEPT MADE", movie},
    };
    runCommand(argc, argv, commands);
}
