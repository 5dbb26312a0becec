#include <cstdio>
#include <cstdlib>

#include "core/memory.h"
#include "platform/system.h"
#include "platform/testing.h"
#include "tests/render/turntable_scene.h"

using namespace corvanta;

// Shows a car of the sample disc: turntable [number of pictures]. Left and right turn it.
int main(int count, char** arguments) {
    const int pictures = count > 1 ? std::atoi(arguments[1]) : 0;
    TurntableScene::StartEngine();
    TurntableScene scene;
    u64 allocations = 0;
    while (!pictures || scene.picture < pictures) {
        const u64 before = Memory::GetAllocationCount();
        scene.Frame();
        allocations = Memory::GetAllocationCount() - before;
    }
    const u32 uploads = platform::testing::chainStatistics().segments;
    std::printf("%d models, %d triangles near, %d far\n", scene.Models(), scene.Triangles(0),
                scene.Triangles(1));
    std::printf("%d pictures; the last one took %u uploads and %llu allocations\n", pictures, uploads,
                static_cast<unsigned long long>(allocations));
    platform::system::exit(0);
}
