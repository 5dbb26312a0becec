#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "core/memory/memory.h"
#include "platform/host_heap.h"
#include "platform/system.h"
#include "platform/testing.h"
#include "render/renderer.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"
#include "tests/support/scenes/people_scene.h"
#include "tests/support/scenes/shine_scene.h"
#include "tests/support/scenes/stand_scene.h"
#include "tests/support/turntable_scene.h"

using namespace corvanta;

namespace {

struct LastFrame {
    u32 uploads = 0;
    unsigned long long allocations = 0;
};

// Runs for good without a limit.
template <class Scene>
LastFrame play(Scene& scene, u32 limit) {
    const TextureCache& cache = Renderer::textureManager->Cache();
    const auto allocated = [] { return Memory::GetAllocationCount() + platform::hostAllocations; };
    LastFrame last;
    while (!limit || platform::testing::pictures() < limit) {
        const u32 uploadsBefore = cache.Uploads();
        const u64 allocatedBefore = allocated();
        scene.Frame();
        last = {cache.Uploads() - uploadsBefore, allocated() - allocatedBefore};
    }
    return last;
}

void showCar(u32 limit) {
    TurntableScene scene;
    const LastFrame last = play(scene, limit);
    std::printf("%d models, %d triangles near, %d far\n", scene.Models(), scene.Triangles(0),
                scene.Triangles(1));
    std::printf("%u pictures, %u chains broken off\n", platform::testing::pictures(),
                platform::testing::chainsBrokenOff());
    std::printf("a steady frame: %u textures uploaded, %llu allocations\n", last.uploads, last.allocations);
}

template <class Scene>
void showScene(const char* name, u32 limit) {
    Scene scene;
    const LastFrame last = play(scene, limit);
    std::printf("%s: %u pictures, %u chains broken off, %llu allocations in a steady frame\n", name,
                platform::testing::pictures(), platform::testing::chainsBrokenOff(), last.allocations);
}

void showPeople(const char* name, u32 limit) {
    {
        ShownFigure man("man");
        std::printf("%s: %d bones, %d triangles near, %d far\n", name,
                    man.near.skeleton ? man.near.skeleton->BoneCount() : 0, TrianglesOfSkins(man.near),
                    TrianglesOfSkins(man.far));
    }
    showScene<PeopleScene>(name, limit);
}

constexpr struct {
    const char* name;
    void (*show)(const char* name, u32 limit);
} scenes[] = {{"shine", showScene<ShineScene>},
              {"stand", showScene<StandScene>},
              {"people", showPeople},
              {"faces", showScene<FacesScene>}};

int run(u32 limit, const char* wanted) {
    if (!wanted) {
        CarScene::StartEngine();  // it shows the first, black pictures
        showCar(limit);
        return 0;
    }
    for (const auto& scene : scenes)
        if (scene.name == std::string_view(wanted)) {
            CarScene::StartEngine();
            scene.show(scene.name, limit);
            return 0;
        }
    std::printf("There is no scene \"%s\". The scenes are:", wanted);
    for (const auto& scene : scenes)
        std::printf(" %s", scene.name);
    std::printf("\n");
    return 1;
}

}  // namespace

// turntable [number of pictures [scene]]. Without a scene it shows a car of the sample disc, which left and
// right turn.
int main(int count, char** arguments) {
    platform::system::exit(
        run(count > 1 ? u32(std::atoi(arguments[1])) : 0, count > 2 ? arguments[2] : nullptr));
}
