#include "cars/car_model_pool.h"

#include <algorithm>

#include "platform/numbers.h"
#include "render/scene/scene_view.h"

namespace corvanta {
namespace {

// Metres over the ground.
constexpr f32 cutDistance = 4;                                    // moved in one frame: the camera has cut
constexpr f32 everyFrameWithin = 3, everySecondFrameWithin = 20;  // beyond that, every eighth

f32 squaredWay(v4f a, v4f b) { return dotXZ(a - b, a - b); }

}  // namespace

CarModelPool::CarModelPool(int carCount, const Views* throttlingViews)
    : SceneObject(RL_CarLogic, renders | updates | preUpdates),
      capacity(size_t(carCount)),
      views(throttlingViews) {
    cars.reserve(capacity);
    current = this;
}

CarModelPool::~CarModelPool() {
    if (current == this)
        current = nullptr;
}

CarModel* CarModelPool::Add(StringRef name, const Team* team, const Driver* driver, DriverKind driverKind,
                            CarModelRole role, StringRef meshName) {
    if (cars.size() == capacity)
        return nullptr;
    cars.push_back(std::make_unique<CarModel>(name, team, driver, driverKind, role, meshName));
    cars.back()->Build();
    return cars.back().get();
}

void CarModelPool::Render(SceneView* view) {
    for (const auto& car : cars)
        car->PrepareView(*view);
}

void CarModelPool::Reset() {
    for (const auto& car : cars)
        car->ResetVisual();
}

void CarModelPool::PreUpdate(FrameContext*) {
    for (const auto& car : cars)
        car->UpdateBodyMatrix();
}

std::span<const std::unique_ptr<SceneView>> CarModelPool::WatchedViews() const {
    return views ? std::span(*views).first(std::min(views->size(), watchedViews))
                 : std::span<const std::unique_ptr<SceneView>>();
}

bool CarModelPool::CameraHasCut() {
    bool cut = false;
    v4f* lastEye = lastEyes;
    for (const auto& view : WatchedViews()) {
        const v4f eye = view->camera.transform.r3;
        cut = cut || squaredWay(eye, *lastEye) > cutDistance * cutDistance;
        *lastEye++ = eye;
    }
    return cut;
}

// Depends on the distance to the nearer camera, and on the first view's zoom.
u32 CarModelPool::UpdateMaskOf(const CarModel& car) const {
    const auto watched = WatchedViews();
    if (watched.empty())
        return 0;
    f32 nearest = platform::largest;
    for (const auto& view : watched)
        nearest = std::min(nearest, squaredWay(car.bodyMatrix.r3, view->camera.transform.r3));
    nearest *= watched.front()->viewport.prevZoomInv;
    if (nearest < everyFrameWithin * everyFrameWithin)
        return 0;
    return nearest < everySecondFrameWithin * everySecondFrameWithin ? 1 : 7;
}

// Each car counts the frames from its own index, which spreads the full poses over them.
void CarModelPool::Update(FrameContext*) {
    const bool cut = CameraHasCut();
    u32 turn = ++frameCounter;
    for (const auto& car : cars) {
        const bool due = (turn++ & car->updateMask) == 0;
        if (due || cut || !car->visible) {
            car->UpdatePose();
            car->updateMask = UpdateMaskOf(*car);
        } else {
            car->UpdatePoseFast();
        }
    }
}

}  // namespace corvanta
