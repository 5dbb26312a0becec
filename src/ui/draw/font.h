#pragma once

#include "ui/draw/font_metrics.h"
#include "ui/draw/image_cache.h"

namespace corvanta {

// The letters of a ".font" file, on the texture of the same name.
class Font : public FontMetrics {
public:
    explicit Font(StringRef name);  // without its extension

    const OwnedTexture texture;
};

inline std::unique_ptr<Font> loadFont(StringRef name) { return std::make_unique<Font>(name); }

using FontCache = SharedCache<std::unique_ptr<Font>, loadFont>;
using SharedFont = FontCache::Use;

// A 16:9 display stretches its pixels. Narrower fonts for it are in a folder "Wide" beside the others.
bool IsDisplayWide();
f32 ShapeOnDisplay();                       // factor for the width of a picture that is to keep its shape
i32 WidthOnDisplay(i32 width);              // the width with which a picture keeps its shape
String WideFont(StringRef name);            // with or without its extension; `name` if there is no wide font
SharedFont FontForDisplay(StringRef name);  // without its extension

}  // namespace corvanta
