#pragma once

#include <memory>

#include "platform/testing.h"
#include "render/scene/render_layers.h"
#include "render/scene/scene_group.h"
#include "render/scene/scene_view.h"
#include "sample/gen/circuit/places.h"
#include "scenery/landscape/landscape.h"
#include "scenery/landscape/track_lights.h"

namespace corvanta {

// A circuit under its sky, without a race, seen from anywhere. If the engine is not running yet, it is
// started on the stepped clock.
class LandscapeScene {
public:
    struct Place {
        samplegen::Spot spot;
        f64 height;  // above the road
    };

    explicit LandscapeScene(i32 weatherKind = 1, u32 skyRegion = 2, const std::string& track = "ashdene");
    ~LandscapeScene();

    void Look(Place from, Place at, f32 lensAngle = Camera::ordinaryFov);
    void Draw();                         // a frame, without waiting for the screen
    platform::testing::Frame Picture();  // draws one and shows it

    const samplegen::Circuit circuit;
    WeatherState weather;  // published
    RenderLayers layers;
    std::unique_ptr<SceneView> view;
    SceneGroup objects;
    std::unique_ptr<Landscape> landscape;

private:
    std::unique_ptr<TrackLights> lights;
};

v4f meanColour(const platform::testing::Frame& frame, platform::testing::PixelRectangle part);  // 0 to 255

}  // namespace corvanta
