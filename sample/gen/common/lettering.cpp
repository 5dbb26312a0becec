#include "sample/gen/common/lettering.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

// Tables are written in UTF-8; the fonts have the letters of Latin-1.
std::vector<int> toCodes(const std::string& text) {
    std::vector<int> codes;
    for (size_t i = 0; i < text.size(); i++) {
        const bool isPair = u8(text[i]) >= 0xC0 && i + 1 < text.size();
        codes.push_back(isPair ? (text[i] & 0x1F) << 6 | (text[i + 1] & 0x3F) : u8(text[i]));
        i += isPair;
    }
    return codes;
}

// How far a line of the given slope extends beyond its last point. Steep lines extend until they are cut off
// level.
f32 reachOfEnd(f32 half, f32 across, f32 up, bool isCut) {
    constexpr f32 steep = 0.6f;
    return isCut && std::abs(up) > steep ? half * (1 + std::abs(across)) / std::abs(up) : half;
}

}  // namespace

Curve::Curve(const std::string& text) {
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        const bool bends = word[0] == '(';
        const std::string numbers = word.substr(bends);
        nodes.push_back({{std::stof(numbers), std::stof(numbers.substr(numbers.find(',') + 1))}, bends});
    }
}

std::vector<Point> Curve::points(const Move& move) const {
    constexpr int stepsOfBend = 8;
    std::vector<Point> points;
    for (size_t i = 0; i < nodes.size(); i++) {
        const Point point = move(nodes[i].point);
        if (!nodes[i].bends) {
            points.push_back(point);
            continue;
        }
        const Point from = points.back(), to = move(nodes[i + 1].point);
        for (int k = 1; k < stepsOfBend; k++) {
            const f32 t = f32(k) / stepsOfBend, a = (1 - t) * (1 - t), b = 2 * t * (1 - t), c = t * t;
            points.push_back({a * from.x + b * point.x + c * to.x, a * from.y + b * point.y + c * to.y});
        }
    }
    return points;
}

// Lines have square ends, except at the top and the bottom of the whole stroke, where they are cut off level.
// Where two lines meet, their edges go on until they cross.
bool strokeCovers(const std::vector<Point>& points, f32 weight, f32 x, f32 y) {
    const f32 half = weight / 2, sharpest = 1.5f * half;
    const auto [bottom, top] =
        std::minmax_element(points.begin(), points.end(), [](Point a, Point b) { return a.y < b.y; });
    if (y < bottom->y - half || y > top->y + half)
        return false;
    if (points.size() == 1)
        return std::abs(x - points[0].x) <= half;
    const auto isCut = [&](Point end) { return end.y == bottom->y || end.y == top->y; };
    bool behindLast = false;  // beyond the end of the line before
    for (size_t i = 0; i + 1 < points.size(); i++) {
        const Point a = points[i], b = points[i + 1];
        const f32 length = std::hypot(b.x - a.x, b.y - a.y);
        const f32 dx = (b.x - a.x) / length, dy = (b.y - a.y) / length;
        const f32 along = (x - a.x) * dx + (y - a.y) * dy, beside = (x - a.x) * dy - (y - a.y) * dx;
        const f32 start = i == 0 ? -reachOfEnd(half, dx, dy, isCut(a)) : behindLast ? -sharpest : 0;
        const f32 end = i + 2 == points.size() ? length + reachOfEnd(half, dx, dy, isCut(b)) : length;
        const bool isWithin = std::abs(beside) <= half;
        if (isWithin && along >= start && along <= end)
            return true;
        behindLast = isWithin && along > length && along <= length + sharpest;
    }
    return false;
}

Glyphs readGlyphs() {
    constexpr f32 liftOnCapitals = 3;
    constexpr int firstSmallLetter = 224;  // of the letters with accents
    const std::map<std::string, Table> tables = readTables("tables/glyphs.txt");
    Glyphs glyphs;
    for (const Row& row : tables.at("glyphs")) {
        Glyph& glyph = glyphs[row.integer("code")];
        glyph.width = f32(row.number("width"));
        std::istringstream strokes(row["strokes"]);
        for (std::string stroke; std::getline(strokes, stroke, '/');)
            glyph.lines.emplace_back(stroke);
    }
    for (const Row& row : tables.at("accents")) {
        const int code = row.integer("code");
        Glyph glyph = glyphs.at(row.integer("letter"));
        const Glyph& accent = glyphs.at(row.integer("accent"));
        const bool below = accent.lines[0].nodes[0].point.y < 5;
        const f32 lift = code < firstSmallLetter && !below ? liftOnCapitals : 0;
        const f32 shift = (glyph.width - accent.width) / 2;
        for (Curve line : accent.lines) {
            for (Curve::Node& node : line.nodes)
                node.point = {node.point.x + shift, node.point.y + lift};
            glyph.lines.push_back(line);
        }
        glyphs[code] = glyph;
    }
    return glyphs;
}

Lettering::Lettering(const Glyphs& glyphs, const std::string& text, f32 penWeight, f32 slant)
    : weight(penWeight) {
    f32 pen = weight / 2;
    for (const int code : toCodes(text)) {
        const Glyph& glyph = glyphs.at(code);
        for (const Curve& line : glyph.lines) {
            Line ink{0, 0, line.points([&](Point p) { return Point{pen + p.x + slant * p.y, p.y}; })};
            const auto [left, right] = std::minmax_element(ink.points.begin(), ink.points.end(),
                                                           [](Point a, Point b) { return a.x < b.x; });
            ink.left = left->x - weight;
            ink.right = right->x + weight;
            lines.push_back(ink);
        }
        inkWidth = pen + glyph.width + weight / 2;
        pen += glyph.width + weight + 1;
    }
}

bool Lettering::covers(f32 x, f32 y, f32 edge) const {
    return std::any_of(lines.begin(), lines.end(), [&](const Line& line) {
        return x >= line.left - edge && x <= line.right + edge &&
               strokeCovers(line.points, weight + 2 * edge, x, y);
    });
}

}  // namespace corvanta::samplegen
