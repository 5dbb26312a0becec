#include "sample/gen/movie/film_writer.h"

#include <algorithm>

#include "frontend/movies/film_files.h"

namespace corvanta::samplegen {

VideoPlanes::VideoPlanes(const Picture& picture) : width(picture.width), height(picture.height) {
    const auto brightness = [](const Colour& c) { return 0.299f * c.r + 0.587f * c.g + 0.114f * c.b; };
    const auto byte = [](f32 value) { return u8(std::clamp(value + 0.5f, 0.0f, 255.0f)); };
    for (const Colour& pixel : picture.pixels)
        planes[0].push_back(byte(16 + 219 * brightness(pixel)));

    // Colour samples lie on the even columns, between two rows.
    for (int y = 0; y < height; y += 2)
        for (int x = 0; x < width; x += 2) {
            const auto column = [&](int at) { return mix(picture.at(at, y), picture.at(at, y + 1), 0.5f); };
            const Colour mean = mix(column(x), mix(column(std::max(x - 1, 0)), column(x + 1), 0.5f), 0.5f);
            planes[1].push_back(byte(128 + 224 / 1.772f * (mean.b - brightness(mean))));
            planes[2].push_back(byte(128 + 224 / 1.402f * (mean.r - brightness(mean))));
        }
}

std::string soundOfPicture(const Footage& film, int number) {
    const auto start = [&](int picture) {
        return std::min(size_t(picture * film.sampleRate / filmPicturesPerSecond * film.channels),
                        film.samples.size());
    };
    return {reinterpret_cast<const char*>(film.samples.data() + start(number)),
            (start(number + 1) - start(number)) * sizeof(i16)};
}

}  // namespace corvanta::samplegen
