#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/maths/vector.h"
#include "sample/gen/car/catalogue.h"
#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

// A shape, a line or a text that is laid on a car from one side.
struct PaintFigure {
    enum class View { Side, Top, Back };  // its points are (z, y), (z, distance from the middle) or (x, y)
    enum class Kind { WholeArea, Outline, Line, Joint, Text };

    f32 opacityAt(const v4f& place) const;

    Kind kind = Kind::WholeArea;
    View view = View::Side;
    Colour colour;
    std::vector<Point> points;    // of a text: its middle
    Point low{}, high{};          // it covers nothing beyond
    f32 size = 0;                 // width of a line, height of a text's capitals
    f32 solidAt = 0, goneAt = 0;  // z between which it fades, if they differ
    f32 edge = 0;                 // around a text, on its own scale
    std::shared_ptr<Lettering> text;
};

// Figures by the areas of the car that they touch, the lowest first.
using PaintCoat = std::map<std::string, std::vector<PaintFigure>, std::less<>>;

// What tables/livery.txt says about one car.
struct PaintJob {
    PaintJob(const TeamCar& car, const Glyphs& glyphs);

    Colour primer;
    PaintCoat pattern;
    PaintCoat markings[liveriesOfCar];  // on top of that, by driver
};

}  // namespace corvanta::samplegen
