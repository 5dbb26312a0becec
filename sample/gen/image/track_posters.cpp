#include "sample/gen/image/track_posters.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/text/string.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/image/flags.h"
#include "sample/gen/image/noise.h"
#include "sample/gen/image/poster.h"
#include "session/loading_screen.h"

// Places are pixels. The game draws its progress ring around (408, 385), which stays free.
namespace corvanta::samplegen {
namespace {

constexpr int posterMargin = 36, titleBottom = 128, figuresTop = 428;
constexpr Colour posterWhite{0.95f, 0.96f, 0.97f}, posterGrey{0.66f, 0.73f, 0.83f},
    posterOrange{1, 0.48f, 0.1f}, posterNight{0.035f, 0.06f, 0.11f};

struct Mood {
    const char *zenith, *horizon, *glow;
};
constexpr Mood moods[] = {{"1D4E9A", "A9CBE8", "FFF4D6"},
                          {"27336E", "F0A868", "FFE2A8"},
                          {"2B4A66", "B4C6CE", "F4F1DC"},
                          {"14569C", "E8D6AE", "FFF0C0"},
                          {"33295E", "E8846A", "FFD090"}};

// Clouds, a low sun and ranges of hills, all out of focus.
Picture drawBlurredSky(int trackIndex) {
    const Mood& mood = moods[size_t(trackIndex) % std::size(moods)];
    const Colour zenith = parseColour(mood.zenith), horizon = parseColour(mood.horizon),
                 glow = parseColour(mood.glow);
    const u32 seed = u32(trackIndex) * 7 + 1;
    constexpr int ranges = 3;
    Picture sky(posterSide, posterSide);
    for (int column = 0; column < posterSide; column++) {
        const f32 x = f32(column) / posterSide;
        f32 ridges[ranges];
        for (int i = 0; i < ranges; i++)
            ridges[i] =
                0.57f + 0.065f * f32(i) + 0.15f * noise(x * 0.5f, 0.3f, 5 + 2 * i, 3, seed + 1 + u32(i));
        for (int row = 0; row < posterSide; row++) {
            const f32 y = f32(row) / posterSide;
            const f32 sun = std::exp(-9 * std::hypot((x - 0.84f) * screenAspect * 0.6f, y - 0.6f));
            Colour colour = mix(zenith, horizon, std::pow(std::min(y / 0.72f, 1.0f), 2.6f));
            const f32 cloud = smoothStep(0.5f, 0.8f, noise(x * 0.45f + y * 0.1f, y * 1.5f, 7, 3, seed));
            colour = mix(mix(colour, mix(horizon, glow, 0.5f), cloud * 0.6f * y), glow,
                         std::min(1.0f, 1.3f * sun));
            for (int i = 0; i < ranges; i++) {
                const Colour hill = mix(mix(zenith, horizon, 0.35f), posterNight, 0.3f + 0.24f * f32(i));
                colour = mix(colour, hill, smoothStep(-0.012f, 0.012f, y - ridges[i]) * (1 - 0.6f * sun));
            }
            sky.at(column, row) = colour;
        }
    }
    return sky;
}

void tint(Picture& picture, int left, int top, int right, int bottom, Colour colour, f32 opacity = 1) {
    colour.a = opacity;
    lay(picture, Picture(right - left, bottom - top, colour), left, top);
}

// The circuit from above, turned so that it fills its room best. Its own places are square pixels.
class PosterMap {
public:
    struct Room {
        f64 middleX, middleY, width, height;  // pixels of the picture
    };

    PosterMap(const CentreLine& centreLine, Room itsRoom) : line(centreLine), room(itsRoom) {
        constexpr int turnsTried = 72;
        Fit best;
        for (int i = 0; i < turnsTried; i++)
            if (const Fit tried = fitAt(f64(i) / turnsTried * 2 * pi); tried.scale > best.scale * 1.01)
                best = tried;
        fit = best;
        measure();
    }

    void draw(Picture& picture, const Glyphs& glyphs) const {
        for (size_t at = 0; at < picture.pixels.size(); at++) {
            const size_t i = at / size_t(picture.width) * posterSide + at % size_t(picture.width);
            Colour& pixel = picture.pixels[at];
            pixel = mix(pixel, posterNight, 0.45f * smoothStep(22, 2, distances[i]));
            pixel = mix(pixel, posterNight, smoothStep(7, 6, distances[i]));
            pixel = mix(pixel, posterWhite, smoothStep(3.6f, 2.4f, distances[i]));
        }
        drawStart(picture);
        int number = 1;
        std::vector<Point> labels;
        for (const Bend& bend : line.bends()) {
            const Point label = labelPlace(bend, labels);
            labels.push_back(label);
            const std::string text = std::to_string(number++);
            write(picture, Lettering(glyphs, text, 4.5f), label.x / screenAspect, label.y + 4.5f, 9,
                  posterNight);
            write(picture, Lettering(glyphs, text, 1.6f), label.x / screenAspect, label.y + 4.5f, 9,
                  posterWhite);
        }
    }

private:
    // Beside the middle of the bend, and on its outside unless another label is there.
    Point labelPlace(const Bend& bend, const std::vector<Point>& others) const {
        constexpr f32 apart = 20;  // pixels
        const auto at = [&](f64 distance) {
            return project(line.at((bend.entry + bend.exit) / 2)
                               .beside((bend.isRight() ? -1 : 1) * distance / fit.scale));
        };
        for (const f64 distance : {17, -17, 34, -34})
            if (const Point place = at(distance); std::ranges::none_of(others, [&](const Point& other) {
                    return std::hypot(place.x - other.x, place.y - other.y) < apart;
                }))
                return place;
        return at(17);
    }

    // Finds the distance from each pixel to the road, where the road is near.
    void measure() {
        constexpr int reach = 24;
        distances.assign(posterSide * posterSide, reach);
        for (f64 station = 0; station < line.length(); station += 2) {
            const Point on = project(line.at(station));
            const int middle = int(on.x / screenAspect);
            for (int y = int(on.y) - reach; y <= int(on.y) + reach; y++)
                for (int x = middle - reach; x <= middle + reach; x++) {
                    f32& distance = distances[size_t(y * posterSide + x)];
                    distance = std::min(
                        distance, std::hypot((f32(x) + 0.5f) * screenAspect - on.x, f32(y) + 0.5f - on.y));
                }
        }
    }

    struct Fit {
        f64 turn = 0, scale = 0;  // radians; pixels for a metre
        f64 x = 0, y = 0;         // of the map's origin
    };

    static Point project(const Place& place, const Fit& by) {
        const f64 c = std::cos(by.turn), s = std::sin(by.turn);
        return {f32(by.x + (place.x * c + place.z * s) * by.scale),
                f32(by.y + (place.x * s - place.z * c) * by.scale)};
    }
    Point project(const Place& place) const { return project(place, fit); }

    Fit fitAt(f64 turn) const {
        const f64 middleX = room.middleX * screenAspect, middleY = room.middleY,
                  width = room.width * screenAspect, height = room.height;
        Point low{1e9f, 1e9f}, high{-1e9f, -1e9f};
        for (f64 station = 0; station < line.length(); station += 10) {
            const Point on = project(line.at(station), {turn, 1});
            low = {std::min(low.x, on.x), std::min(low.y, on.y)};
            high = {std::max(high.x, on.x), std::max(high.y, on.y)};
        }
        const f64 scale = std::min(width / (high.x - low.x), height / (high.y - low.y));
        return {turn, scale, middleX - (low.x + high.x) / 2 * scale, middleY - (low.y + high.y) / 2 * scale};
    }

    // A bar across the road, and beside it an arrow in the cars' direction.
    void drawStart(Picture& picture) const {
        const auto at = [&](f64 along, f64 aside) {
            return project(line.at(along / fit.scale).beside(aside / fit.scale));
        };
        const std::vector<Point> strokes[] = {
            {at(0, -9), at(0, 9)}, {at(10, -15), at(36, -15)}, {at(29, -20), at(37, -15), at(29, -10)}};
        constexpr int side = 96;
        const int left = int(at(0, 0).x / screenAspect) - side / 2, top = int(at(0, 0).y) - side / 2;
        const auto inkAt = [&](f32 x, f32 y) {
            Colour ink = posterOrange;
            ink.a = std::ranges::any_of(strokes, [&](const auto& stroke) {
                return strokeCovers(stroke, 3.4f, (f32(left) + x * side) * screenAspect, f32(top) + y * side);
            });
            return ink;
        };
        lay(picture, drawPicture(side, side, inkAt), left, top);
    }

    const CentreLine& line;
    const Room room;
    Fit fit;
    std::vector<f32> distances;
};

template <class... Values>
std::string printed(const char* format, Values... values) {
    char text[32];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

void drawTitle(Picture& picture, const Glyphs& glyphs, const Row& track, int round) {
    constexpr int flagWidth = 72, flagHeight = 60, flagLeft = posterSide - posterMargin - flagWidth,
                  flagTop = 44;
    tint(picture, 0, 0, posterSide, titleBottom, posterNight, 0.72f);
    tint(picture, 0, titleBottom, posterSide, titleBottom + 3, posterOrange);
    tint(picture, flagLeft - 1, flagTop - 1, flagLeft + flagWidth + 1, flagTop + flagHeight + 1, posterWhite);
    lay(picture, drawFlag(track["country"], flagWidth, flagHeight), flagLeft, flagTop);

    const Lettering name(glyphs, toUpperLatin1(track["circuit"].c_str()).text, 2.1f, 0.2f);
    const f32 room = (flagLeft - posterMargin - 16) * screenAspect;
    write(picture, Lettering(glyphs, printed("%d / %zu", round, std::size(trackLoadingPictures)), 1.7f),
          posterMargin, 44, 11, posterOrange, Anchor::Left);
    write(picture, name, posterMargin, 88, std::min(32.0f, 10 * room / name.width()), posterWhite,
          Anchor::Left);
    write(picture, Lettering(glyphs, track["race"], 1.4f), posterMargin, 113, 14, posterGrey, Anchor::Left);
}

// One picture serves all languages, so its labels are words that English and French share.
void drawFigures(Picture& picture, const Glyphs& glyphs, const Row& track, const TrackFigures& known) {
    const std::pair<const char*, std::string> figures[] = {
        {"CIRCUIT", printed("%.2f km", known.lapLengthKm)},
        {"GRAND PRIX", printed("%.0f km", known.lapLengthKm * known.raceLaps)},
        {"RECORD", printed("%d:%06.3f", int(known.lapRecord) / 60, std::fmod(known.lapRecord, 60))},
        {"INAUGURATION", track["first race"]}};
    tint(picture, 0, figuresTop, posterSide, posterSide, posterNight, 0.72f);
    constexpr int columnWidth = 116;
    int left = posterMargin;
    for (const auto& [label, value] : figures) {
        tint(picture, left, figuresTop + 16, left + 2, figuresTop + 54, posterOrange);
        write(picture, Lettering(glyphs, label, 1.5f), f32(left + 9), figuresTop + 27, 9.5f, posterGrey,
              Anchor::Left);
        write(picture, Lettering(glyphs, value, 1.8f), f32(left + 9), figuresTop + 52, 17, posterWhite,
              Anchor::Left);
        left += columnWidth;
    }
}

}  // namespace

void drawTrackPosters(const Event& event, const TrackPlan& plan, const std::string& made) {
    const Glyphs glyphs = readGlyphs();
    const CentreLine& line = plan.circuit.line();
    Picture picture = drawBlurredSky(event.index), card = halved(picture);
    PosterMap(line, {128, 128, 196, 144}).draw(card, glyphs);
    writeTexture(made + "/Frontend/Textures/Menu/Tracks/" + event.key() + ".mip", card, Levels::One);

    if (size_t(event.index) >= std::size(trackLoadingPictures))
        return;
    PosterMap(line, {208, 278, 300, 228}).draw(picture, glyphs);
    drawTitle(picture, glyphs, event.row, event.index + 1);
    drawFigures(picture, glyphs, event.row, TrackFigures(plan));
    writeTexture(made + "/Loading/" + trackLoadingPictures[event.index] + ".mip", picture, Levels::One);
}

}  // namespace corvanta::samplegen
