#include <cstdio>
#include <cstdlib>

#include "core/memory/memory.h"
#include "platform/host_heap.h"
#include "platform/system.h"
#include "platform/testing.h"
#include "render/renderer.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"
#include "tests/support/turntable_scene.h"

using namespace corvanta;

// Shows a car of the sample disc: turntable [number of pictures]. Left and right turn it.
int main(int count, char** arguments) {
    const u32 limit = count > 1 ? u32(std::atoi(arguments[1])) : 0;
    TurntableScene::StartEngine();  // it shows the first, black pictures
    TurntableScene scene;
    const TextureCache& cache = Renderer::textureManager->Cache();
    u32 uploads = 0;
    u64 allocations = 0;
    const auto allocated = [] { return Memory::GetAllocationCount() + platform::hostAllocations; };
    while (!limit || platform::testing::pictures() < limit) {
        const u32 uploadsBefore = cache.Uploads();
        const u64 allocatedBefore = allocated();
        scene.Frame();
        uploads = cache.Uploads() - uploadsBefore;
        allocations = allocated() - allocatedBefore;
    }
    std::printf("%d models, %d triangles near, %d far\n", scene.Models(), scene.Triangles(0),
                scene.Triangles(1));
    std::printf("%u pictures, %u chains broken off\n", platform::testing::pictures(),
                platform::testing::chainsBrokenOff());
    std::printf("a steady frame: %u textures uploaded, %llu allocations\n", uploads,
                static_cast<unsigned long long>(allocations));
    platform::system::exit(0);
}
