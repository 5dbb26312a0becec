#pragma once

#include "ui/draw/font_metrics.h"
#include "ui/draw/image_cache.h"

namespace corvanta {

// The letters of a ".font" file, on the texture of the same name.
class Font : public FontMetrics {
public:
    explicit Font(StringRef name);  // without its ending

    const OwnedTexture texture;
};

inline std::unique_ptr<Font> loadFont(StringRef name) { return std::make_unique<Font>(name); }

using FontCache = SharedCache<std::unique_ptr<Font>, loadFont>;
using SharedFont = FontCache::Use;

// A display of 16:9 stretches its pixels. Narrower letters for it lie in a folder "Wide" beside the others.
bool IsDisplayWide();
f32 ShapeOnDisplay();                       // share of its width with which a picture keeps its shape
i32 WidthOnDisplay(i32 width);              // with which a picture keeps its shape
String WideFont(StringRef name);            // with or without its ending; the same name if the disc has none
SharedFont FontForDisplay(StringRef name);  // without its ending

}  // namespace corvanta
