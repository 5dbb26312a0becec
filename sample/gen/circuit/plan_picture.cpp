#include "sample/gen/circuit/plan_picture.h"

#include <png.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "sample/gen/circuit/television.h"
#include "sample/gen/scenery/paint/canvas.h"

namespace corvanta::samplegen {
namespace {

using park::rgb;

constexpr Colour planPaper = rgb(0xE7E3D8), planInk = rgb(0x20242C), planRed = rgb(0xC8202C),
                 planBlue = rgb(0x2060C0), planYellow = rgb(0xF0C020), planOrange = rgb(0xE86A10),
                 planGrey = rgb(0x8A8D91);

Colour colourOf(Surface surface) {
    switch (surface) {
        case Tarmac:
            return rgb(0x5C5D61);
        case Kerb:
            return planRed;
        case Grass:
            return rgb(0x9DB67E);
        case Earth:
            return rgb(0xC4B48C);
        case Gravel:
            return rgb(0xD8C79C);
        default:
            return planPaper;
    }
}

class PlanPicture {
public:
    explicit PlanPicture(const TrackPlan& trackPlan) : plan(trackPlan), circuit(trackPlan.circuit) {
        Point high{-1e9f, -1e9f};
        for (f64 station = 0; station < length; station += 5) {
            const v4f place = Spot{station, 0}.on(circuit);
            low = {std::min(low.x, place.x - margin), std::min(low.y, place.z - margin)};
            high = {std::max(high.x, place.x + margin), std::max(high.y, place.z + margin)};
        }
        scale = std::min(width / (high.x - low.x), mapHeight / (high.y - low.y));
        canvas.fill(canvas.whole(), planPaper);
    }

    void draw() {
        drawGround();
        drawSurroundings();
        drawLines();
        drawStations();
        drawBends();
        drawHeights();
        write(plan.circuit.folder, {12, 24}, 22, planInk, Left);
        char facts[120];
        std::snprintf(facts, sizeof facts, "%.0f m, %s, planned lap %.1f s", length,
                      circuit.line().isClockwise() ? "clockwise" : "anticlockwise", plan.lapTime());
        write(facts, {12, 50}, 14, planInk, Left);
    }

    bool save(const std::string& file) const {
        std::string bytes;
        for (const Colour& pixel : canvas.pixels)
            for (const f32 channel : {pixel.r, pixel.g, pixel.b})
                bytes += char(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        image.width = u32(canvas.width);
        image.height = u32(canvas.height);
        image.format = PNG_FORMAT_RGB;
        return png_image_write_to_file(&image, file.c_str(), 0, bytes.data(), 0, nullptr) != 0;
    }

private:
    static constexpr f32 margin = 110;                                         // metres round the road
    static constexpr f32 width = 1500, mapHeight = 1180, profileHeight = 170;  // pixels
    enum Anchor { Left, Middle };

    Point at(v4f place) const { return {(place.x - low.x) * scale, mapHeight - (place.z - low.y) * scale}; }
    Point at(Spot spot) const { return at(spot.on(circuit)); }

    void line(Point from, Point to, f32 thickness, Colour colour) {
        if (std::hypot(to.x - from.x, to.y - from.y) > 0.01f)
            canvas.line(from, to, thickness, colour);
    }

    void write(const std::string& text, Point place, f32 height, Colour colour, Anchor anchor = Middle) {
        const Lettering lettering(glyphs, text, 1.6f);
        const f32 inkWidth = lettering.width() * height / 12;
        canvas.write(
            lettering,
            {place.x - (anchor == Middle ? inkWidth / 2 : 0), place.y - height / 2, inkWidth, height},
            colour);
    }

    void drawGround() {
        constexpr f64 step = 2;
        for (f64 station = 0; station < length; station += step) {
            const CrossSection section = circuit.section(station);
            for (int i = 0; i + 1 < CrossSection::pointCount; i++)
                line(at(Spot{station, section.points[i].offset}),
                     at(Spot{station, section.points[i + 1].offset}), f32(step) * scale + 0.6f,
                     colourOf(section.points[i].surface));
            for (const f64 barrier :
                 {section.points[0].offset, section.points[CrossSection::pointCount - 1].offset})
                canvas.disc(at(Spot{station, barrier}), 0.9f, planInk);
        }
    }

    void drawSurroundings() {
        const Tables tables = readTablesIfThere(circuit.folder + "/scenery.txt");
        for (const char* const kind : {"stands", "landmarks"})
            for (const Row& row : tableOf(tables, kind)) {
                const Point place = at(Spot{row.number("station"), row.number("offset")});
                canvas.disc(place, 4, planBlue);
                write(row.has("kind") ? row["kind"] : "stand", {place.x, place.y + 12}, 9, planBlue);
            }
        for (const TelevisionCamera& camera : televisionCameras(plan))
            canvas.disc(at(camera.place), 2.5f, planOrange);
    }

    void drawLines() {
        const auto draw = [&](const std::vector<v4f>& points, Colour colour) {
            for (size_t i = 0; i + 3 < points.size(); i += 3)
                line(at(points[i]), at(points[i + 3]), 1.3f, colour);
        };
        draw(plan.pitLine().line.points, planBlue);
        draw(plan.racingLine().line.points, planYellow);
        for (const char* const kind : {"grid", "garage"})
            for (const Thing& thing : plan.things.at(kind))
                canvas.disc(at(thing.spot), 1.6f, rgb(0xFFFFFF));
    }

    void drawStations() {
        constexpr f64 between = 200;
        for (f64 station = 0; station + between / 2 < length; station += between) {
            const f64 left = circuit.section(station).points[0].offset;
            line(at(Spot{station, left - 4}), at(Spot{station, left - 12}), 1.2f, planGrey);
            write(std::to_string(int(station)), at(Spot{station, left - 30}), 9, planGrey);
        }
        const f64 edge = circuit.roadWidth(CircuitFigures::finish) / 2;
        line(at(Spot{CircuitFigures::finish, -edge}), at(Spot{CircuitFigures::finish, edge}), 3, planRed);
    }

    void drawBends() {
        const std::vector<Bend>& bends = circuit.line().bends();
        for (size_t i = 0; i < bends.size(); i++) {
            const f64 middle = (bends[i].entry + bends[i].exit) / 2;
            const f64 outwards = bends[i].isRight() ? -1 : 1;
            const auto& points = circuit.section(middle).points;
            const f64 barrier = points[outwards < 0 ? 0 : CrossSection::pointCount - 1].offset;
            const Point place = at(Spot{middle, barrier + outwards * 34 / scale});
            canvas.disc(place, 11, planInk);
            write(std::to_string(i + 1), place, 12, planPaper);
            write(std::to_string(int(std::lround(speedIn(i, circuit, plan.ideal) * 3.6))),
                  {place.x, place.y + 20}, 12, planRed);
        }
    }

    // The road's heights, twelve times as steep as they are.
    void drawHeights() {
        constexpr f32 top = mapHeight + 30, bottom = mapHeight + profileHeight - 20;
        f64 lowest = 1e9, highest = -1e9;
        for (f64 station = 0; station < length; station += 10) {
            lowest = std::min(lowest, circuit.height(station));
            highest = std::max(highest, circuit.height(station));
        }
        const f64 range = std::max(highest - lowest, 10.0);
        const auto on = [&](f64 station) {
            return Point{f32(station / length) * width,
                         f32(std::lerp(f64(bottom), f64(top), (circuit.height(station) - lowest) / range))};
        };
        for (f64 station = 0; station < length; station += 10)
            line(on(station), on(std::min(station + 10, length - 0.01)), 2, planInk);
        for (size_t i = 0; const Bend& bend : circuit.line().bends()) {
            const Point place = on((bend.entry + bend.exit) / 2);
            canvas.disc(place, 3, planRed);
            write(std::to_string(++i), {place.x, place.y - 12}, 11, planRed);
        }
        char facts[60];
        std::snprintf(facts, sizeof facts, "heights %.1f to %.1f m", lowest, highest);
        write(facts, {12, bottom + 10}, 11, planInk, Left);
    }

    const TrackPlan& plan;
    const Circuit& circuit;
    const f64 length = circuit.line().length();
    const Glyphs glyphs = readGlyphs();
    park::Canvas canvas{int(width), int(mapHeight + profileHeight)};
    Point low{1e9f, 1e9f};
    f32 scale;  // pixels for each metre
};

}  // namespace

void drawPlan(const TrackPlan& plan, const std::string& file) {
    PlanPicture picture(plan);
    picture.draw();
    if (!picture.save(file))
        throw std::runtime_error(file + " can't be written");
}

}  // namespace corvanta::samplegen
