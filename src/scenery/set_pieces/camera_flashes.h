#pragma once

#include <optional>

#include "core/maths/vector.h"
#include "render/packets/packet_buffer.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

struct CrowdFlareSpot;
struct SceneView;

// Photographers in the stands: one flash at a time, about twice a second, with a longer pause now and then.
class CameraFlashes {
public:
    CameraFlashes();

    void Update(const SceneView& view, const CrowdFlareSpot& spot);  // whenever a view offers a spot
    void Render(const SceneView& view) const;
    void Reset();

    bool IsFlashing(f32 time) const;

private:
    struct FlashRecord {
        v4f position;
        f32 time;
    };

    const OwnedTexture texture;  // without it nothing is drawn
    const PacketBuffer quad;
    std::optional<FlashRecord> latest;
    f32 nextTime = 0;
    int delayCount = 0;  // updates to wait after `nextTime`
};

}  // namespace corvanta
