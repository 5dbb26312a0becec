#pragma once

#include "render/textures/owned_texture.h"
#include "ui/draw/font_metrics.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {

// A font of the menus: the glyphs of its ".bf" file, or else of its ".font" file, on one page.
class FEFont : public FontMetrics {
public:
    explicit FEFont(StringRef name);  // without its extension

    FEEdges windowOf(const FontGlyph& glyph) const;  // on the page, which must not be null
    void setSmooth(bool smooth);                     // at first, letters are drawn texel for texel

    OwnedTexture page;  // null when the file is missing

private:
    bool loadBinary(StringRef name);
};

}  // namespace corvanta
