#pragma once

#include "models/skin/skin_resource_manager.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {

// The edge of a helmet as its wearer sees it.
class HelmetInside {
public:
    explicit HelmetInside(StringRef path);  // of a ".tga" file; without it nothing is drawn

    void Draw(int x, int y) const;

private:
    SkinTexture texture;
    Rect window{};  // texels in the middle that are wholly clear, and needn't be drawn
};

}  // namespace corvanta
