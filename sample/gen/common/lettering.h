#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/types.h"

namespace corvanta::samplegen {

struct Point {
    f32 x, y;
};

// A line through points as tables write them: "x,y" lies on it, "(x,y)" bends it towards itself.
class Curve {
public:
    explicit Curve(const std::string& text);

    // The points that lie on it, close enough to be joined by straight lines.
    using Move = std::function<Point(Point)>;
    std::vector<Point> points(const Move& move = [](Point p) { return p; }) const;

    struct Node {
        Point point;
        bool bends;
    };
    std::vector<Node> nodes;
};

// Whether a line through the points covers a place. One point alone is a dot.
bool strokeCovers(const std::vector<Point>& points, f32 weight, f32 x, f32 y);

struct Glyph {
    static constexpr f32 capitalHeight = 10;

    f32 width = 0;
    std::vector<Curve> lines;
};

// The letters of tables/glyphs.txt by their Latin-1 codes.
using Glyphs = std::map<int, Glyph>;
Glyphs readGlyphs();

// A line of text whose ink can be asked for at any place: x from its left edge, y from the baseline.
class Lettering {
public:
    // The slant moves the top of the letters to the right, by a share of their height.
    Lettering(const Glyphs& glyphs, const std::string& text, f32 penWeight, f32 slant = 0);

    bool covers(f32 x, f32 y, f32 edge = 0) const;  // also this far around the ink
    f32 width() const { return inkWidth; }

private:
    struct Line {
        f32 left, right;  // of its ink
        std::vector<Point> points;
    };
    std::vector<Line> lines;
    f32 weight, inkWidth = 0;
};

}  // namespace corvanta::samplegen
