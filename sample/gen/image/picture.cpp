#include "sample/gen/image/picture.h"

#include <algorithm>

#include "render/textures/mip_file.h"
#include "sample/gen/common/files.h"
#include "sample/gen/image/palette.h"

namespace corvanta::samplegen {

Colour parseColour(const std::string& hex) {
    const unsigned long value = std::stoul(hex, nullptr, 16);
    const auto channel = [&](int shift) { return f32(value >> shift & 255) / 255; };
    return {channel(16), channel(8), channel(0)};
}

Colour mix(Colour from, Colour to, f32 share) {
    const auto part = [&](f32 a, f32 b) { return a + (b - a) * share; };
    return {part(from.r, to.r), part(from.g, to.g), part(from.b, to.b), part(from.a, to.a)};
}

Colour shade(Colour colour, f32 light) {
    return {colour.r * light, colour.g * light, colour.b * light, colour.a};
}

Picture drawPicture(int width, int height, const std::function<Colour(f32 x, f32 y)>& colourAt) {
    constexpr int parts = 4;
    Picture picture(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            Colour sum{0, 0, 0, 0};
            for (int i = 0; i < parts * parts; i++) {
                const f32 px = f32(x) + (f32(i % parts) + 0.5f) / parts,
                          py = f32(y) + (f32(i / parts) + 0.5f) / parts;
                const Colour part = colourAt(px / f32(width), py / f32(height));
                sum = {sum.r + part.r, sum.g + part.g, sum.b + part.b, sum.a + part.a};
            }
            const f32 share = 1.0f / (parts * parts);
            picture.at(x, y) = {sum.r * share, sum.g * share, sum.b * share, sum.a * share};
        }
    return picture;
}

Picture halved(const Picture& picture) {
    Picture half(picture.width / 2, picture.height / 2);
    for (int y = 0; y < half.height; y++)
        for (int x = 0; x < half.width; x++) {
            const Colour upper = mix(picture.at(2 * x, 2 * y), picture.at(2 * x + 1, 2 * y), 0.5f);
            const Colour lower = mix(picture.at(2 * x, 2 * y + 1), picture.at(2 * x + 1, 2 * y + 1), 0.5f);
            half.at(x, y) = mix(upper, lower, 0.5f);
        }
    return half;
}

void writeTexture(const std::string& path, const Picture& picture, Levels levels) {
    std::vector<Picture> pictures{picture};
    while (levels == Levels::All && std::min(pictures.back().width, pictures.back().height) > 8)
        pictures.push_back(halved(pictures.back()));

    const Palette palette(pictures);
    std::vector<std::vector<u8>> texels;
    for (const Picture& level : pictures)
        texels.push_back(palette.reduce(level));
    const std::vector<u8> bytes = WriteMip(picture.width, picture.height, 8, palette.entries(), texels);

    writeFile(path, std::string(bytes.begin(), bytes.end()));
}

}  // namespace corvanta::samplegen
