#include "sample/gen/image/livery.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>

#include "sample/gen/car/atlas.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/image/triangle.h"

namespace corvanta::samplegen {
namespace {

// From where a figure is laid on the car: its points are (z, y), (z, distance from the middle) or (x, y).
enum class View { Side, Top, Back };

struct Figure {
    Figure(const Row& row, Colour paint) : colour(paint) {
        const std::string& from = row["from"];
        view = from == "side" ? View::Side : from == "top" ? View::Top : View::Back;
    }

    View view;
    Colour colour;
    std::vector<Point> points;  // an outline, a joint, or the middle of a text; none: the whole area
    f32 size = 0;               // width of a joint, height of a text's capitals
    f32 edge = 0;               // around a text, on its own scale
    std::shared_ptr<Lettering> text;
};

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
    constexpr f32 apart = 0.05f, beside = 0.024f, radius = 0.006f;
    const f32 dx = to.x - from.x, dy = to.y - from.y, length = std::hypot(dx, dy);
    const f32 along = ((p.x - from.x) * dx + (p.y - from.y) * dy) / length;
    const f32 across = std::abs((p.x - from.x) * dy - (p.y - from.y) * dx) / length;
    return std::hypot(along - apart * std::round(along / apart), across - beside) < radius;
}

bool covers(const Figure& figure, const v4f& p) {
    const Point place = figure.view == View::Side  ? Point{p.z, p.y}
                        : figure.view == View::Top ? Point{p.z, std::abs(p.x)}
                                                   : Point{p.x, p.y};
    if (!figure.size)
        return figure.points.empty() || isInside(figure.points, place);
    if (!figure.text)
        return strokeCovers(figure.points, figure.size, place.x, place.y) ||
               isRivet(place, figure.points[0], figure.points[1]);

    // Writing runs so that it can be read from outside; that on top is read from before the car.
    const Point middle = figure.points[0];
    Point way{p.x - middle.x, p.y - middle.y};
    if (figure.view == View::Side)
        way.x = p.x > 0 ? p.z - middle.x : middle.x - p.z;
    if (figure.view == View::Top)
        way = {middle.y - p.x, middle.x - p.z};
    const f32 scale = 10 / figure.size;
    return figure.text->covers(way.x * scale + figure.text->width() / 2, way.y * scale + 5, figure.edge);
}

// Numbers go from team to team; nobody has the 13.
std::string carNumber(int teamNumber, int driver) {
    const int number = teamNumber * 2 + driver;
    return std::to_string(number < 13 ? number : number + 1);
}

class Painter {
public:
    Painter(const std::string& team, int driver, const Glyphs& glyphs) {
        const Table teams = readTables("tables/world.txt").at("teams");
        const auto row = std::ranges::find_if(teams, [&](const Row& other) { return other["key"] == team; });
        const std::vector<std::string> hexColours = row->words("colours");
        const std::map<std::string, Colour> colours{{"main", parseColour(hexColours.at(0))},
                                                    {"second", parseColour(hexColours.at(1))},
                                                    {"accent", parseColour(hexColours.at(2))}};
        main = colours.at("main");
        const auto colourOf = [&](const std::string& name) {
            return colours.contains(name) ? colours.at(name) : parseColour(name);
        };
        const auto isWanted = [&](const Row& figure) {
            const std::string& car = figure["car"];
            return car == team || car == "all" || (car == "second" && driver == 2);
        };

        const std::map<std::string, Table> tables = readTables("tables/livery.txt");
        for (const Row& paint : tables.at("paint")) {
            Figure figure(paint, colourOf(paint["colour"]));
            figure.points = Curve(paint["outline"]).points();
            if (isWanted(paint))
                add(paint, figure);
        }
        for (const Row& writing : tables.at("writing")) {
            Figure figure(writing, colourOf(writing["colour"]));
            figure.points = Curve(writing["middle"]).points();
            figure.size = f32(writing.number("height"));
            const bool isNumber = writing["text"] == "NUMBER";
            figure.text = std::make_shared<Lettering>(
                glyphs, isNumber ? carNumber(int(row - teams.begin()), driver) : writing["text"],
                f32(writing.number("pen")), f32(writing.number("slant")));
            if (!isWanted(writing) || !driver)
                continue;
            if (writing.has("edge")) {
                Figure around = figure;
                around.colour = colours.at("accent");
                around.edge = f32(writing.number("edge"));
                add(writing, around);
            }
            add(writing, figure);
        }
        for (const Row& joint : tables.at("joints")) {
            Figure figure(joint, {0.06f, 0.06f, 0.07f, 0.55f});
            figure.points = Curve(joint["points"]).points();
            figure.size = f32(joint.number("width"));
            add(joint, figure);
        }
    }

    Colour at(std::string_view area, const v4f& place) const {
        Colour colour = main;
        if (const auto figures = areas.find(area); figures != areas.end())
            for (const Figure& figure : figures->second)
                if (covers(figure, place))
                    colour = mix(colour, figure.colour, figure.colour.a);
        return colour;
    }

    Colour main;

private:
    void add(const Row& row, const Figure& figure) {
        for (const std::string& area : row.words("areas"))
            areas[area].push_back(figure);
    }

    std::map<std::string, std::vector<Figure>, std::less<>> areas;
};

std::string_view areaOf(const Triangle& triangle) {
    const f32 s = (triangle[0].s + triangle[1].s + triangle[2].s) / 3 * textureSide;
    const f32 t = (triangle[0].t + triangle[1].t + triangle[2].t) / 3 * textureSide;
    for (const auto& [name, chart] : atlas::areas) {
        const f32 top = std::min(chart.y, chart.y + chart.height);
        if (s > chart.x && s < chart.x + chart.width && t > top && t < top + std::abs(chart.height))
            return name;
    }
    return {};
}

// Texels beside the car's surfaces take the colour of their neighbours, which filters mix in.
void fillMargins(Picture& picture, std::vector<f32>& weights) {
    constexpr int rounds = 4;
    for (int round = 0; round < rounds; round++) {
        const std::vector<f32> before = weights;
        for (int y = 0; y < picture.height; y++)
            for (int x = 0; x < picture.width; x++) {
                const size_t here = size_t(y) * picture.width + x;
                if (before[here] > 0)
                    continue;
                Colour sum{0, 0, 0, 0};
                f32 count = 0;
                for (int j = std::max(0, y - 1); j <= std::min(picture.height - 1, y + 1); j++)
                    for (int i = std::max(0, x - 1); i <= std::min(picture.width - 1, x + 1); i++)
                        if (before[size_t(j) * picture.width + i] > 0) {
                            const Colour& near = picture.at(i, j);
                            sum = {sum.r + near.r, sum.g + near.g, sum.b + near.b, 1};
                            count++;
                        }
                if (count > 0) {
                    picture.pixels[here] = {sum.r / count, sum.g / count, sum.b / count, 1};
                    weights[here] = 1;
                }
            }
    }
}

}  // namespace

std::vector<std::string> paintedTeams() {
    const Table teams = readTables("tables/world.txt").at("teams"),
                paint = readTables("tables/livery.txt").at("paint");
    std::vector<std::string> keys;
    for (const Row& team : teams)
        if (std::ranges::any_of(paint, [&](const Row& figure) { return figure["car"] == team["key"]; }))
            keys.push_back(team["key"]);
    return keys;
}

Picture paintLivery(const std::string& team, int driver, const std::vector<Mesh>& car, const Glyphs& glyphs) {
    constexpr int side = int(textureSide), partsOfTexel = 3, parts = side * partsOfTexel;
    const Painter painter(team, driver, glyphs);
    Picture picture(side, side, {0, 0, 0, 1});
    std::vector<f32> weights(picture.pixels.size());
    for (const Mesh& mesh : car)
        for (const Piece& piece : mesh.pieces)
            for (const Triangle& triangle : piece.triangles) {
                if (piece.material != Material::Livery)
                    continue;
                const std::string_view area = areaOf(triangle);
                std::array<Point, 3> corners;
                for (int i = 0; i < 3; i++)
                    corners[i] = {triangle[i].s * parts, triangle[i].t * parts};
                forEachPixel(corners, parts, parts, [&](int x, int y, const std::array<f32, 3>& shares) {
                    v4f place;
                    for (int i = 0; i < 3; i++)
                        place += triangle[i].position * shares[i];
                    const Colour colour = painter.at(area, place);
                    Colour& sum = picture.at(x / partsOfTexel, y / partsOfTexel);
                    sum = {sum.r + colour.r, sum.g + colour.g, sum.b + colour.b, 1};
                    weights[size_t(y / partsOfTexel) * side + x / partsOfTexel]++;
                });
            }
    for (size_t i = 0; i < weights.size(); i++)
        if (weights[i] > 0)
            picture.pixels[i] = shade(picture.pixels[i], 1 / weights[i]);
    fillMargins(picture, weights);
    for (size_t i = 0; i < weights.size(); i++)
        if (weights[i] == 0)
            picture.pixels[i] = painter.main;
    return picture;
}

}  // namespace corvanta::samplegen
