#pragma once

#include <algorithm>

#include "render/scene/viewport.h"
#include "scenery/landscape/landscape_file.h"

namespace corvanta {

// Fades things out between two distances.
class FadeRange {
public:
    FadeRange() = default;
    FadeRange(f32 start, f32 far) : startSquared(start * start), factor(1 / (far * far - start * start)) {}

    f32 At(f32 squaredDistance) const {
        return std::min(1 - (squaredDistance - startSquared) * factor, 1.0f);
    }

private:
    f32 startSquared = 0, factor = 0;
};

// Decides which packets of a landscape a view draws, and how faded. The answers go to the passes' flags.
class LandscapeView {
public:
    LandscapeView(LandscapeFile& landscape, const Viewport& viewport, bool reducedRange);  // clears the flags

    void MarkGridOnly() const;
    void MarkInView() const;
    void MarkForEnvMap() const;  // what stands above the eye

    const Viewport& viewport;
    const v4f eye;
    FadeRange crowdFade;

private:
    enum class Verdict { Outside, Crossing, Inside };

    template <class Classify, class Accept>
    void Mark(const Classify& classify, const Accept& accept) const;
    Verdict ClassifyInFrustum(const LandscapeCluster& cluster) const;

    const LandscapeFile& file;
    FadeRange fades[detailClasses];
};

}  // namespace corvanta
