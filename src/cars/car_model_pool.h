#pragma once

#include <memory>
#include <span>
#include <vector>

#include "cars/car_model.h"
#include "render/scene/scene_object.h"

namespace corvanta {

// Owns the cars of a race or of the garage, poses them once a frame and prepares them for each view.
class CarModelPool : public SceneObject {
public:
    using Views = std::vector<std::unique_ptr<SceneView>>;

    // With `throttlingViews`, a car far from those views' cameras is fully posed only every few frames.
    CarModelPool(int capacity, const Views* throttlingViews);
    ~CarModelPool() override;

    // The car is built, and still hidden. Null when the pool is full.
    CarModel* Add(StringRef name, const Team* team, const Driver* driver, DriverKind driverKind,
                  CarModelRole role, StringRef meshName);

    void Render(SceneView* view) override;
    void Reset() override;
    void PreUpdate(FrameContext*) override;
    void Update(FrameContext*) override;

    static inline CarModelPool* current = nullptr;  // one exists at a time

private:
    static constexpr size_t watchedViews = 2;

    std::span<const std::unique_ptr<SceneView>> WatchedViews() const;
    bool CameraHasCut();
    u32 UpdateMaskOf(const CarModel& car) const;

    const size_t capacity;
    const Views* const views;
    std::vector<std::unique_ptr<CarModel>> cars;
    u32 frameCounter = 0;
    v4f lastEyes[watchedViews];
};

}  // namespace corvanta
