#pragma once

#include <optional>

#include "effects/weather/rain_emitter.h"
#include "render/scene/scene_object.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

// Raindrops on the lens of one view. They move whenever the view is drawn.
class WeatherLayer : public SceneObject {
public:
    WeatherLayer(int viewCount, int view);

    void Render(SceneView* view) override;

    void SetRain(bool enabled, f32 level);  // 0 to 1; the drops that are there fade by themselves
    void AddSpray(u32 drops);               // the number wanted sinks by one a frame

    // At 0.5 and above, the drops of the rain and those of the spray are drawn.
    f32 dropLevel = 1, sprayLevel = 1;

    RainEmitter smallDrops, largeDrops, sprayDrops;

private:
    void MoveDrops(const SceneView& view);

    const int viewIndex;
    const OwnedTexture frameTexture;  // what the drops show
    std::optional<v4f> previousEye;
};

}  // namespace corvanta
