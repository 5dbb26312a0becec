#include "ui/widgets/fe_font.h"

#include <cstdio>

#include "core/streams/stored_values.h"
#include "core/text/string.h"
#include "platform/numbers.h"
#include "render/textures/texture.h"

namespace corvanta {
namespace {

constexpr TextureSettings pointSampling{.magFilter = 0, .minFilter = 2, .lodMethod = 1, .wrap = 2};
constexpr TextureSettings smoothSampling{.magFilter = 1, .minFilter = 1, .lodMethod = 1, .wrap = 2};

struct StoredGlyph {
    f32 width, height;
    FEEdges window;
    f32 advance, bearing;
};
static_assert(sizeof(StoredGlyph) == 32);

u16 sixteenths(f32 share, u16 texels) { return u16(platform::truncToInt(std::round(share * texels * 16))); }

}  // namespace

FEFont::FEFont(StringRef name) : page(LoadOwnedTexture(String(name, ".mip"), pointSampling)) {
    if (!loadBinary(name) && !loadText(name))
        return;
    if (!page)
        std::printf("%.*s.mip is missing\n", name.length, name.text);
}

bool FEFont::loadBinary(StringRef name) {
    constexpr size_t pairBytes = sizeof(u16) + sizeof(f32),
                     glyphBytes = sizeof(u16) + sizeof(StoredGlyph) + sizeof(u32);
    const String path(name, ".bf");
    const std::unique_ptr<Input> stream = Input::open(path);
    if (!stream)
        return false;

    const TextureDesc size = page ? page->desc : TextureDesc{};
    ValueReader file(*stream);
    const u32 count = file.count(glyphBytes);
    tallest = file.get<i32>();
    const u16 minCode = file.get<u16>(), maxCode = file.get<u16>();
    for (u32 i = 0; i < count && !file.damaged; i++) {
        const u16 code = file.get<u16>();
        const auto stored = file.get<StoredGlyph>();
        FontGlyph& glyph = glyphs[code] = {
            .width = platform::saturate(stored.width),
            .height = platform::saturate(stored.height),
            .uLeft = sixteenths(stored.window.left, size.width),
            .uRight = u16(sixteenths(stored.window.right, size.width) + FontGlyph::overshoot),
            .vTop = sixteenths(1 - stored.window.top, size.height),
            .vBottom = u16(sixteenths(1 - stored.window.bottom, size.height) + FontGlyph::overshoot),
            .advance = platform::saturate(stored.advance),
            .bearing = platform::saturate(stored.bearing),
            .kerning = {}};
        for (u32 pairs = file.count(pairBytes); pairs > 0; pairs--) {
            const u16 previous = file.get<u16>();
            glyph.kerning[previous] = platform::saturate(file.get<f32>());
        }
        file.damaged |= code < minCode || code > maxCode;
    }
    if (file.damaged) {
        std::printf("%s is damaged\n", path.text);
        glyphs.clear();
        tallest = 0;
    }
    return !file.damaged;
}

FEEdges FEFont::windowOf(const FontGlyph& glyph) const {
    const f32 width = 16.0f * page->desc.width, height = 16.0f * page->desc.height;
    return {glyph.uLeft / width, f32(glyph.uRight - FontGlyph::overshoot) / width,
            1 - f32(glyph.vBottom - FontGlyph::overshoot) / height, 1 - glyph.vTop / height};
}

void FEFont::setSmooth(bool smooth) {
    const TextureSettings& wanted = smooth ? smoothSampling : pointSampling;
    if (!page || page->settings.magFilter == wanted.magFilter)
        return;
    page->settings = wanted;
    page->UpdateRegisters();
}

}  // namespace corvanta
