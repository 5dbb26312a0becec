#include <algorithm>
#include <cstdio>
#include <string_view>

#include "platform/system.h"
#include "tests/physics/testdrive_roadside.h"
#include "tests/physics/testdrive_scenes.h"

using namespace corvanta;

namespace {

template <class Scene>
void show(SampleCircuit& circuit, const Onlooker& look) {
    Scene(circuit, look).Print();
}

struct Drive {
    std::string_view name;
    f32 side;  // of the road, where the cameras stand, m
    void (*show)(SampleCircuit& circuit, const Onlooker& look);
};
constexpr Drive drives[] = {{"straight", -14, show<StraightDrive>},
                            {"verge", 12, show<VergeDrive>},
                            {"wall", -14, show<PitWallDrive>},
                            {"back", -14, show<TurnBackDrive>}};

}  // namespace

// Shows what cars do on the sample circuit, and prints a line about each drive: testdrive [drive].
int main(int count, char** arguments) {
    const std::string_view wanted = count > 1 ? arguments[1] : "";
    const auto isWanted = [wanted](std::string_view name) { return wanted.empty() || wanted == name; };
    if (!isWanted("field") && std::ranges::none_of(drives, isWanted, &Drive::name)) {
        std::printf("testdrive [straight | verge | wall | back | field]\n");
        platform::system::exit(1);
    }

    CarScene::StartEngine();
    SampleCircuit circuit;
    RoadsideScene scene;
    for (const Drive& drive : drives) {
        if (!isWanted(drive.name))
            continue;
        scene.side = drive.side;
        drive.show(circuit, [&scene] { scene.Frame(); });
    }
    if (isWanted("field"))
        FieldDrive(circuit).Print();
    platform::system::exit(0);
}
