#include "sample/gen/image/livery.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "sample/gen/car/atlas.h"
#include "sample/gen/car/shapes.h"
#include "sample/gen/image/paint_job.h"
#include "sample/gen/image/triangle.h"

namespace corvanta::samplegen {
namespace {

constexpr int liverySide = int(textureSide);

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
void fillMargins(Picture& picture, std::vector<f32> weights) {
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

// The figures of a coat on one area.
class AreaCoat {
public:
    AreaCoat(const PaintCoat& coat, std::string_view area) {
        if (const auto found = coat.find(area); found != coat.end())
            figures = found->second;
    }

    Colour over(Colour colour, const v4f& place) const {
        for (const PaintFigure& figure : figures)
            if (const f32 opacity = figure.opacityAt(place); opacity > 0)
                colour = mix(colour, figure.colour, opacity);
        return colour;
    }

private:
    std::span<const PaintFigure> figures;
};

// The sums of the colours that a car's surfaces have in each texel of its liveries.
struct Canvas {
    void paint(const Triangle& triangle, const PaintJob& job) {
        constexpr int partsOfTexel = 2, parts = liverySide * partsOfTexel;
        const std::string_view area = areaOf(triangle);
        const AreaCoat pattern(job.pattern, area);
        std::vector<AreaCoat> markings;
        for (const PaintCoat& coat : job.markings)
            markings.emplace_back(coat, area);

        std::array<Point, 3> corners;
        for (int i = 0; i < 3; i++)
            corners[i] = {triangle[i].s * parts, triangle[i].t * parts};
        forEachPixel(corners, parts, parts, [&](int x, int y, const std::array<f32, 3>& shares) {
            v4f place;
            for (int i = 0; i < 3; i++)
                place += triangle[i].position * shares[i];
            const Colour below = pattern.over(job.primer, place);
            const size_t texel = size_t(y / partsOfTexel) * liverySide + x / partsOfTexel;
            for (int driver = 0; driver < liveriesOfCar; driver++) {
                const Colour colour = markings[driver].over(below, place);
                Colour& sum = sums[driver].pixels[texel];
                sum = {sum.r + colour.r, sum.g + colour.g, sum.b + colour.b, 1};
            }
            weights[texel]++;
        });
    }

    Picture finish(int driver, Colour primer) const {
        Picture picture = sums[driver];
        for (size_t i = 0; i < weights.size(); i++)
            picture.pixels[i] = weights[i] > 0 ? shade(picture.pixels[i], 1 / weights[i]) : primer;
        fillMargins(picture, weights);
        return picture;
    }

    std::vector<Picture> sums{liveriesOfCar, Picture(liverySide, liverySide)};
    std::vector<f32> weights = std::vector<f32>(liverySide * liverySide);
};

}  // namespace

std::vector<Picture> paintLiveries(const TeamCar& car, const Glyphs& glyphs) {
    const PaintJob job(car, glyphs);
    Canvas canvas;
    for (const Mesh& mesh : makeShape(car.classic, true))
        for (const Piece& piece : mesh.pieces)
            if (piece.material == Material::Livery)
                for (const Triangle& triangle : piece.triangles)
                    canvas.paint(triangle, job);

    std::vector<Picture> liveries;
    for (int driver = 0; driver < liveriesOfCar; driver++)
        liveries.push_back(canvas.finish(driver, job.primer));
    return liveries;
}

}  // namespace corvanta::samplegen
