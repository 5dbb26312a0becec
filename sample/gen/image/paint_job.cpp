#include "sample/gen/image/paint_job.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "cars/meshes/car_mesh_catalogue.h"
#include "sample/gen/car/atlas.h"
#include "sample/gen/common/car_number.h"
#include "sample/gen/common/shaping.h"

namespace corvanta::samplegen {
namespace {

using Kind = PaintFigure::Kind;
using View = PaintFigure::View;

constexpr f32 rivetsBeside = 0.024f;

bool isInside(const std::vector<Point>& outline, Point p) {
    bool inside = false;
    for (size_t i = 0, j = outline.size() - 1; i < outline.size(); j = i++) {
        const Point a = outline[i], b = outline[j];
        if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
            inside = !inside;
    }
    return inside;
}

// Panels are riveted on both sides of the joint between them.
bool isRivet(Point p, Point from, Point to) {
    constexpr f32 apart = 0.05f, radius = 0.006f;
    const f32 dx = to.x - from.x, dy = to.y - from.y, length = std::hypot(dx, dy);
    const f32 along = ((p.x - from.x) * dx + (p.y - from.y) * dy) / length;
    const f32 across = std::abs((p.x - from.x) * dy - (p.y - from.y) * dx) / length;
    return std::hypot(along - apart * std::round(along / apart), across - rivetsBeside) < radius;
}

// Writing runs so that it can be read from outside; writing on top is read from in front of the car.
bool isInk(const PaintFigure& figure, const v4f& p) {
    const Point middle = figure.points[0];
    Point way{p.x - middle.x, p.y - middle.y};
    if (figure.view == View::Side)
        way.x = p.x > 0 ? p.z - middle.x : middle.x - p.z;
    if (figure.view == View::Top)
        way = {middle.y - p.x, middle.x - p.z};
    const f32 scale = Glyph::capitalHeight / figure.size;
    return std::abs(way.y) < figure.size &&
           figure.text->covers(way.x * scale + figure.text->width() / 2,
                               way.y * scale + Glyph::capitalHeight / 2, figure.edge);
}

bool covers(const PaintFigure& figure, const v4f& p) {
    if (figure.kind == Kind::WholeArea)
        return true;
    if (figure.kind == Kind::Text)
        return isInk(figure, p);
    const Point place = figure.view == View::Side  ? Point{p.z, p.y}
                        : figure.view == View::Top ? Point{p.z, std::abs(p.x)}
                                                   : Point{p.x, p.y};
    if (place.x < figure.low.x || place.x > figure.high.x || place.y < figure.low.y ||
        place.y > figure.high.y)
        return false;
    if (figure.kind == Kind::Outline)
        return isInside(figure.points, place);
    return strokeCovers(figure.points, figure.size, place.x, place.y) ||
           (figure.kind == Kind::Joint && isRivet(place, figure.points[0], figure.points[1]));
}

class JobReader {
public:
    JobReader(const TeamCar& teamCar, const Glyphs& letters)
        : car(teamCar), glyphs(letters), tables(readTables("tables/livery.txt")) {}

    Colour colourOf(const std::string& name) const {
        constexpr std::string_view names[] = {"main", "second", "accent"};
        const auto own = std::ranges::find(names, name);
        return parseColour(own == std::end(names) ? name : car.team.words("colours").at(size_t(own - names)));
    }

    void addPaint(PaintCoat& coat, const std::string& whose) const {
        for (const Row& row : tables.at("paint")) {
            if (row["car"] != whose)
                continue;
            const std::vector<f64> copies =
                row.has("copies") ? row.numbers("copies") : std::vector<f64>{1, 0, 0};
            for (int i = 0; i < copies.at(0); i++) {
                const f32 width = row.has("line") ? f32(row.number("line")) : 0;
                const Kind kind = !row.has("points") ? Kind::WholeArea
                                  : width > 0        ? Kind::Line
                                                     : Kind::Outline;
                PaintFigure figure =
                    makeFigure(row, kind, width, {f32(i * copies.at(1)), f32(i * copies.at(2))});
                figure.colour = colourOf(row["colour"]);
                if (row.has("fade")) {
                    figure.solidAt = f32(row.numbers("fade").at(0));
                    figure.goneAt = f32(row.numbers("fade").at(1));
                }
                add(coat, row, figure);
            }
        }
    }

    void addJoints(PaintCoat& coat) const {
        for (const Row& row : tables.at("joints")) {
            PaintFigure figure = makeFigure(row, Kind::Joint, f32(row.number("width")), {});
            figure.colour = {0.06f, 0.06f, 0.07f, 0.4f};
            add(coat, row, figure);
        }
    }

    // A car without a driver of its own, such as the menus', has no number.
    void addWriting(PaintCoat& coat, int driver) const {
        for (const Row& writing : tables.at("writing")) {
            if (writing["car"] != car.key || (!driver && writing["text"] == "NUMBER"))
                continue;
            const std::vector<std::string> places = writing.words("places");
            for (const Row& place : tables.at("places"))
                if (std::ranges::count(places, place["place"]) > 0)
                    addText(coat, writing, place, textOf(writing["text"], driver));
        }
    }

private:
    static PaintFigure makeFigure(const Row& row, Kind kind, f32 size, Point shift) {
        PaintFigure figure;
        figure.kind = kind;
        figure.view = row["from"] == "side" ? View::Side : row["from"] == "top" ? View::Top : View::Back;
        figure.size = size;
        figure.points = Curve(row["points"]).points([&](Point p) {
            return Point{p.x + shift.x, p.y + shift.y};
        });
        if (figure.points.empty())
            return figure;
        const f32 margin = size + 2 * rivetsBeside;
        const auto [left, right] = std::ranges::minmax(figure.points, {}, &Point::x);
        const auto [bottom, top] = std::ranges::minmax(figure.points, {}, &Point::y);
        figure.low = {left.x - margin, bottom.y - margin};
        figure.high = {right.x + margin, top.y + margin};
        return figure;
    }

    std::string textOf(const std::string& written, int driver) const {
        if (written == "NUMBER")
            return carNumber(car.place, driver);
        if (written == "TYRES")
            return toUpperLatin1(CarMeshCatalogue::TyreMakerKey(car.team.integer("tyres"))).text;
        return written;
    }

    // A text that is too long for its place is made smaller.
    void addText(PaintCoat& coat, const Row& writing, const Row& place, const std::string& text) const {
        PaintFigure figure = makeFigure(place, Kind::Text, f32(place.number("height")), {});
        figure.text =
            std::make_shared<Lettering>(glyphs, text, f32(place.number("pen")), f32(place.number("slant")));
        figure.size =
            std::min(figure.size, f32(place.number("length")) * Glyph::capitalHeight / figure.text->width());
        if (writing.has("edge")) {
            PaintFigure around = figure;
            around.colour = colourOf(writing["edge"]);
            around.edge = 0.8f;
            add(coat, place, around);
        }
        figure.colour = colourOf(writing["colour"]);
        add(coat, place, figure);
    }

    void add(PaintCoat& coat, const Row& row, const PaintFigure& figure) const {
        for (const std::string& name : row.words("areas")) {
            const Table& groups = tables.at("groups");
            const auto group =
                std::ranges::find_if(groups, [&](const Row& other) { return other["group"] == name; });
            if (group != groups.end())
                add(coat, *group, figure);
            else if (std::ranges::count(atlas::areas, name, &atlas::Area::name) > 0)
                coat[name].push_back(figure);
            else
                throw std::runtime_error("tables/livery.txt: a car has no area " + name);
        }
    }

    const TeamCar& car;
    const Glyphs& glyphs;
    const std::map<std::string, Table> tables;
};

}  // namespace

f32 PaintFigure::opacityAt(const v4f& place) const {
    if (!covers(*this, place))
        return 0;
    return solidAt == goneAt ? colour.a : colour.a * smoothStep(goneAt, solidAt, place.z);
}

PaintJob::PaintJob(const TeamCar& car, const Glyphs& glyphs) {
    const JobReader reader(car, glyphs);
    primer = reader.colourOf("main");
    reader.addPaint(pattern, car.key);
    reader.addPaint(pattern, "all");
    reader.addJoints(pattern);
    reader.addPaint(markings[2], "second");
    for (int driver = 0; driver < liveriesOfCar; driver++)
        reader.addWriting(markings[size_t(driver)], driver);
}

}  // namespace corvanta::samplegen
