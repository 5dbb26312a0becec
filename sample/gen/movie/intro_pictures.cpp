#include "sample/gen/movie/intro_pictures.h"

#include "platform/host_heap.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/image/poster.h"
#include "sample/gen/image/triangle.h"
#include "sample/gen/movie/picture_tools.h"
#include "sample/gen/movie/storyboard.h"

namespace corvanta::samplegen::intro {
namespace {

constexpr f32 shutterTime = 1.0f / 70;

// Places in the picture are pixels from its top left corner.
struct Lens {
    explicit Lens(const Shot& shot)
        : from(shot.from), ahead(normalised(shot.at - shot.from)), pixelAngle(shot.viewHeight / height) {
        const v4f level = normalised(cross({0, 1, 0, 0}, ahead)), upright = cross(ahead, level);
        right = level * std::cos(shot.roll) + upright * std::sin(shot.roll);
        up = cross(ahead, right);
    }
    static v4f normalised(const v4f& way) { return way * (1 / length(way)); }

    v4f wayThrough(f32 x, f32 y) const {
        return normalised(ahead + right * ((x - width / 2) * pixelAngle * screenAspect) +
                          up * ((height / 2 - y) * pixelAngle));
    }
    v4f project(const v4f& place) const {  // with 1 / distance as z
        const f32 nearness = 1 / dot(place - from, ahead), scale = nearness / pixelAngle;
        return {width / 2 + dot(place - from, right) * scale / screenAspect,
                height / 2 - dot(place - from, up) * scale, nearness, 0};
    }

    v4f from, ahead, right, up;
    f32 pixelAngle;
};

// The nearest face at each point of a grid over the picture: only these are lit.
class Coverage {
public:
    struct Sample {
        const Car::Face* face = nullptr;
        f32 nearness = 0;
        std::array<f32, 3> shares{};
    };
    enum Side { Above, Mirrored };

    Coverage(const std::vector<Car::Face>& faces, const Lens& lens, f32 samplesInPixel, Side side)
        : columns(int(width * samplesInPixel)),
          rows(int(height * samplesInPixel)),
          samples(size_t(columns * rows)) {
        for (const Car::Face& face : faces) {
            std::array<Point, 3> corners;
            std::array<f32, 3> near;
            for (int i = 0; i < 3; i++) {
                const v4f seen =
                    lens.project(tinted(face.corners[i].position, {1, side == Above ? 1.0f : -1.0f, 1, 0}));
                corners[i] = {seen.x * samplesInPixel, seen.y * samplesInPixel};
                near[i] = seen.z;
            }
            if (std::ranges::min(near) > 0)
                forEachPixel(corners, columns, rows, [&](int x, int y, const std::array<f32, 3>& flat) {
                    const f32 nearness = flat[0] * near[0] + flat[1] * near[1] + flat[2] * near[2],
                              far = 1 / nearness;
                    if (Sample& sample = samples[size_t(y * columns + x)]; nearness > sample.nearness)
                        sample = {
                            &face,
                            nearness,
                            {flat[0] * near[0] * far, flat[1] * near[1] * far, flat[2] * near[2] * far}};
                });
        }
    }

    const Sample& at(int x, int y) const { return samples[size_t(y * columns + x)]; }

    const int columns, rows;

private:
    platform::HostVector<Sample> samples;  // those of all threads would not fit into the game's heaps
};

// One picture of the car in the tunnel, as light.
class Exposure {
public:
    Exposure(f32 time, const Car& subject)
        : car(subject),
          lens(shotAt(time)),
          tunnel{time * carSpeed, shotAt(time).speed * shutterTime},
          faces(car.facesAt(time)) {}

    Picture take() const {
        const Picture mirror = mirroredInRoad();
        const Coverage coverage(faces, lens, 2, Coverage::Above);
        Picture picture(width, height);
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) {
                // Neighbouring samples of one face share their light.
                v4f sum, light;
                const Car::Face* last = nullptr;
                for (int i = 0; i < 4; i++) {
                    const Coverage::Sample& sample = coverage.at(2 * x + (i + 1) / 2 % 2, 2 * y + i / 2);
                    if (i == 0 || sample.face != last || (sample.face && i == 2))
                        light = sample.face ? car.lightOf(*sample.face, sample.shares, lens.from, tunnel)
                                            : surroundingsAt(f32(x) + 0.5f, f32(y) + 0.5f, mirror);
                    last = sample.face;
                    sum += light;
                }
                picture.at(x, y) = toColour(sum * 0.25f);
            }
        return picture;
    }

private:
    // The reflection is at half the size, and drawn out downwards as on a wet road.
    Picture mirroredInRoad() const {
        const Coverage coverage(faces, lens, 0.5f, Coverage::Mirrored);
        const v4f eye = tinted(lens.from, {1, -1, 1, 0});
        Picture mirror(coverage.columns, coverage.rows);
        for (int y = 0; y < mirror.height; y++)
            for (int x = 0; x < mirror.width; x++) {
                const Coverage::Sample& sample = coverage.at(x, y);
                v4f way = lens.wayThrough(f32(2 * x + 1), f32(2 * y + 1));
                way.y = std::max(-way.y, 0.001f);
                mirror.at(x, y) = toColour(sample.face ? car.lightOf(*sample.face, sample.shares, eye, tunnel)
                                                       : tunnel.wallsAlong(eye, way, 4 * lens.pixelAngle));
            }
        return blurred(std::move(mirror), 1, 2);
    }

    v4f surroundingsAt(f32 x, f32 y, const Picture& mirror) const {
        const v4f way = lens.wayThrough(x, y);
        const f32 distance = way.y < -1e-4f ? lens.from.y / -way.y : 0;
        const v4f place = lens.from + way * distance;
        if (distance == 0 || std::abs(place.x) > Tunnel::radius)
            return tunnel.wallsAlong(lens.from, way, 1.5f * lens.pixelAngle);
        const f32 flat = (1 + way.y) * (1 + way.y), daylight = car.daylightAt(place.x, place.z);
        return tunnel.roadAt(place, way, distance, lens.pixelAngle) * daylight +
               between(mirror, x / 2, y / 2) * ((0.03f + 0.24f * flat * flat) * daylight);
    }

    const Car& car;
    const Lens lens;
    const Tunnel tunnel;
    const std::vector<Car::Face> faces;
};

// Turns light into the screen's colours, with a glow round the lamps and darker corners. The edges above and
// below melt into the screen's black.
void develop(Picture& picture, f32 time) {
    Picture glow = halved(halved(picture));
    for (Colour& pixel : glow.pixels)
        pixel = shade(pixel, smoothStep(0.3f, 1.3f, std::max(pixel.r, pixel.b)));
    glow = blurred(std::move(glow), 4, 3);

    const auto screenValue = [](f32 light) {
        constexpr f32 knee = 0.7f;
        const f32 over = std::max(light - knee, 0.0f);
        return std::sqrt(std::max(light - over, 0.0f) + (1 - knee) * over / (over + 1 - knee));
    };
    const f32 behindTitle = 0.92f * smoothStep(titleTime - 0.5f, titleTime, time);
    for (int y = 0; y < height; y++) {
        const f32 down = (f32(y) + 0.5f) / height - 0.5f;
        const f32 rowShare =
            (1 - behindTitle * smoothStep(0, -0.2f, down)) * smoothStep(0.5f, 0.43f, std::abs(down));
        for (int x = 0; x < width; x++) {
            const f32 across = f32(x) / width - 0.5f;
            const v4f light = (channels(picture.at(x, y)) + between(glow, f32(x) / 4, f32(y) / 4) * 0.55f) *
                              (rowShare * rowShare * (1.08f - 1.3f * (across * across + down * down)));
            picture.at(x, y) = {screenValue(light.x), screenValue(light.y), screenValue(light.z)};
        }
    }
}

// The title rushes in from the left like a car, and a gleam runs over it when it stands.
void addTitle(Picture& picture, const Picture& logo, f32 time) {
    constexpr int top = 34, steps = 12;
    constexpr f32 flightTime = 0.4f;
    const auto shiftAt = [](f32 moment) {
        const f32 left = std::max((titleTime - moment) / flightTime, 0.0f);
        return 560 * left * left;
    };
    if (time < titleTime - flightTime)
        return;
    const f32 gleamAt = (time - titleTime - 0.1f) * 620;
    for (int y = 0; y < logo.height; y++)
        for (int x = 0; x < width; x++) {
            v4f sum;
            for (int i = 0; i < steps; i++) {
                const v4f ink = between(logo, f32(x) + 0.5f + shiftAt(time + f32(i) * 0.003f), f32(y) + 0.5f);
                sum += v4f{ink.x, ink.y, ink.z, 1} * (ink.w / steps);
            }
            const f32 gleam = 1 + 0.6f * smoothStep(40, 0, std::abs(f32(x) + 0.4f * f32(y) - gleamAt));
            Colour& pixel = picture.at(x, top + y);
            pixel = toColour(lowest(channels(pixel) * (1 - sum.w) + sum * gleam, {1, 1, 1, 1}));
        }
}

}  // namespace

Picture pictureAt(f32 time, const Car& car, const Picture& logo) {
    Picture picture = Exposure(time, car).take();
    develop(picture, time);
    addTitle(picture, logo, time);
    const f32 shown = smoothStep(0, 0.6f, time) * smoothStep(duration - 0.06f, fadeOutTime, time);
    for (Colour& pixel : picture.pixels)
        pixel = shade(pixel, shown);
    return picture;
}

}  // namespace corvanta::samplegen::intro
