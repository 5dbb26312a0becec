#include "career/avatar/avatar_studio.h"

#include <numbers>

#include "render/scene/light.h"
#include "render/scene/scene_view.h"

namespace corvanta {

struct AvatarStudio::Scene {
    Scene() {
        constexpr f32 halfWidth = 0.2f, distance = 4;  // metres
        LightSet::global.Clear();
        LightSet::global.AddLight(&light);
        camera.SetTransformAndFov(Matrix(), halfWidth / distance);
    }

    SceneView view{"Career Avatar"};
    Light light{v4f{1, 1, 1, 0} * std::numbers::inv_sqrt3_v<f32>, 0xFFFFFF};
    Camera camera;
};

AvatarStudio::AvatarStudio() = default;

AvatarStudio::~AvatarStudio() = default;

void AvatarStudio::CreateScene() {
    if (scene)
        return;
    scene = std::make_unique<Scene>();
    ConnectParts();
}

void AvatarStudio::ReleaseScene() {
    const std::unique_ptr<Scene> leaving = std::move(scene);
    ConnectParts();
}

void AvatarStudio::ConnectParts() {
    for (const auto& part : parts)
        if (part) {
            part->viewport.target = scene ? scene->view.viewport.target : nullptr;
            part->viewport.SetCamera(scene ? &scene->camera : nullptr);
        }
}

void AvatarStudio::CreatePart(i32 number) {
    if (!scene || Part(number))
        return;
    if (number == Head)
        parts[Head] = std::make_unique<AvatarHead>();
    if (number == Helmet)
        parts[Helmet] = std::make_unique<AvatarHelmet>();
    ConnectParts();
}

void AvatarStudio::ReleasePart(i32 number) {
    if (Part(number))
        parts[size_t(number)].reset();
}

AvatarPart* AvatarStudio::Part(i32 number) const {
    return number == Head || number == Helmet ? parts[size_t(number)].get() : nullptr;
}

void AvatarStudio::ReleaseAll() {
    ReleasePart(Head);
    ReleasePart(Helmet);
    ReleaseScene();
}

}  // namespace corvanta
