#pragma once

#include <array>

#include "effects/particles/particle_manager.h"
#include "models/crowd_flag_manager.h"
#include "render/scene/scene_object.h"
#include "scenery/set_pieces/camera_flashes.h"

namespace corvanta {

struct CrowdPlace;

// Life in the stands: six waved flags, one burning flare and the photographers' flashes. They are put where
// the camera looks, and move on when it has looked away.
class CrowdFlares : public SceneObject {
public:
    static inline CrowdFlares* current = nullptr;

    struct WavedFlag {
        FlagHandle* handle = nullptr;
        Matrix matrix;
        bool inUse = false;  // otherwise it may be moved, and stays where it is until then
    };

    explicit CrowdFlares(bool withFlares);  // after the particle manager
    ~CrowdFlares() override;

    // Called by the landscape in each view; null when it has none.
    void SetSource(const CrowdFlareSpot* spot) { source = spot; }

    void Update(FrameContext*) override;
    void Render(SceneView* view) override;
    void Reset() override { flashes.Reset(); }
    void Rewind(FrameContext*) override { Reset(); }

    std::array<WavedFlag, 6> flags;
    CameraFlashes flashes;
    const CrowdFlareSpot* source = nullptr;  // until the view is drawn

private:
    // The motion of one cloth's pole.
    struct CrowdFlagSwing {
        void Advance();

        Matrix matrix;
        f32 phase = 0, speed = 0;  // radians, and radians a frame
    };

    void PlaceFlag(CrowdPlace place, v4f eye);
    void LightFlare(v4f position);
    void FreeWhatIsOutOfView(const Viewport& viewport);

    CrowdFlagManager cloths;
    std::array<CrowdFlagSwing, CrowdFlagManager::flagCount> swings;

    const ParticleSystemDesc* flareGroup = nullptr;  // null where no flare burns
    ParticleLoan flare;
    int flareStays = 0;  // pictures that the flare may still be out of view before it moves on
};

}  // namespace corvanta
