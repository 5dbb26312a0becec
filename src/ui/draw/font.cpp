#include "ui/draw/font.h"

#include "database/game_config.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

TextureSettings samplingOfLetters(i32 height) {
    constexpr i32 smoothedFrom = 21;  // pixels; smaller letters stay sharp
    const bool smooth = height >= smoothedFrom;
    return {.magFilter = smooth, .minFilter = smooth ? 1u : 2u, .lodMethod = 1, .wrap = 2};
}

}  // namespace

Font::Font(StringRef name)
    : FontMetrics(name), texture(loadPicture(String(name, ".mip"), samplingOfLetters(tallest))) {}

// A race keeps the shape with which it began.
bool IsDisplayWide() {
    if (SceneContext::current)
        return SceneContext::current->options.widescreen;
    return GameConfig::current && GameConfig::current->options.widescreen;
}

f32 ShapeOnDisplay() { return IsDisplayWide() ? 0.75f : 1; }

i32 WidthOnDisplay(i32 width) { return i32(f32(width) * ShapeOnDisplay()); }

String WideFont(StringRef name) {
    const int folder = std::max(name.findLastChar('/'), name.findLastChar('\\')) + 1;
    const String wide(name.slice(0, folder), "Wide/", name.slice(folder, name.length));
    return Input::open(name.endsWith(".font") ? wide : String(wide, ".font")) ? wide : String(name);
}

SharedFont FontForDisplay(StringRef name) {
    return IsDisplayWide() ? SharedFont(WideFont(name)) : SharedFont(name);
}

}  // namespace corvanta
