#include "sample/gen/image/studio.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/image/triangle.h"

namespace corvanta::samplegen {
namespace {

v4f unit(const v4f& v) { return v * (1 / length(v)); }

// The picture repeats itself.
Colour sample(const Picture& picture, f32 s, f32 t) {
    const f32 x = s * f32(picture.width) - 0.5f, y = t * f32(picture.height) - 0.5f;
    const int left = int(std::floor(x)), top = int(std::floor(y));
    const auto texel = [&](int column, int row) {
        const auto wrap = [](int place, int side) { return (place % side + side) % side; };
        return picture.at(wrap(column, picture.width), wrap(row, picture.height));
    };
    const f32 u = x - f32(left), v = y - f32(top);
    return mix(mix(texel(left, top), texel(left + 1, top), u),
               mix(texel(left, top + 1), texel(left + 1, top + 1), u), v);
}

// A lamp from the upper left, a weaker one from behind, and a bright ceiling that paint reflects.
Colour light(Colour colour, const v4f& normal, const v4f& toEye, Material material, f32 share) {
    static const v4f lamp = unit({-0.5f, 0.8f, 0.5f, 0}), back = unit({0.7f, 0.35f, -0.6f, 0});
    const f32 bright =
        share * (0.3f + 0.75f * std::max(0.0f, dot(normal, lamp)) + 0.3f * std::max(0.0f, dot(normal, back)));
    const v4f mirrored = normal * (2 * dot(normal, toEye)) - toEye;
    const f32 edgeOn = std::pow(1 - std::clamp(dot(normal, toEye), 0.0f, 1.0f), 3.0f);
    const f32 ceiling = std::clamp((mirrored.y - 0.35f) * 4, 0.0f, 1.0f);
    const f32 gloss = material == Material::Livery                                    ? 0.08f + 0.5f * edgeOn
                      : material == Material::Tread || material == Material::Sidewall ? 0.02f
                                                                                      : 0.05f;
    const f32 shine = share * gloss * ceiling;
    return {std::min(1.0f, colour.r * bright + shine), std::min(1.0f, colour.g * bright + shine),
            std::min(1.0f, colour.b * bright + shine), colour.a};
}

struct Film {
    Picture picture;
    std::vector<f32> nearness;  // 1 / distance of what is seen
};

struct Lens {
    v4f from, right, up, ahead;
    f32 scaleX, scaleY;
};

// Draws a piece of the car, or its reflection in the floor.
void expose(Film& film, const Lens& lens, const Piece& piece, const Picture& texture, bool reflection) {
    const int width = film.picture.width, height = film.picture.height;
    const f32 upright = reflection ? -1 : 1;
    for (const Triangle& triangle : piece.triangles) {
        std::array<Point, 3> corners;
        f32 near[3];
        bool visible = true;
        for (int i = 0; i < 3; i++) {
            v4f way = triangle[i].position;
            way.y *= upright;
            way -= lens.from;
            const f32 distance = dot(way, lens.ahead);
            visible = visible && distance > 0.1f;
            near[i] = 1 / distance;
            corners[i] = {f32(width) / 2 + dot(way, lens.right) * near[i] * lens.scaleX,
                          f32(height) / 2 - dot(way, lens.up) * near[i] * lens.scaleY};
        }
        if (!visible)
            continue;
        forEachPixel(corners, width, height, [&](int column, int row, const std::array<f32, 3>& share) {
            f32& nearest = film.nearness[size_t(row) * width + column];
            const f32 here = share[0] * near[0] + share[1] * near[1] + share[2] * near[2];
            if (here <= nearest)
                return;

            v4f position, normal;
            f32 s = 0, t = 0, open = 0;
            for (int i = 0; i < 3; i++) {
                const f32 weight = share[i] * near[i] / here;
                position += triangle[i].position * weight;
                normal += triangle[i].normal * weight;
                s += triangle[i].s * weight;
                t += triangle[i].t * weight;
                open += triangle[i].light * weight;
            }
            Colour colour = sample(texture, s, t);
            if (colour.a < 0.5f)
                return;
            v4f eye = lens.from;
            eye.y *= upright;
            colour = light(colour, unit(normal), unit(eye - position), piece.material, open);
            constexpr f32 reflected = 0.3f, fadeHeight = 0.9f;
            colour.a = reflection ? reflected * std::max(0.0f, 1 - position.y / fadeHeight) : 1;
            film.picture.at(column, row) = colour;
            nearest = here;
        });
    }
}

}  // namespace

Picture Studio::photograph(const Camera& camera, int width, int height) const {
    constexpr int parts = 3;  // of a pixel
    Lens lens;
    lens.from = camera.from;
    lens.ahead = unit(camera.at - camera.from);
    lens.right = unit(cross({0, 1, 0, 0}, lens.ahead));
    lens.up = cross(lens.ahead, lens.right);
    lens.scaleY = f32(height * parts) / camera.height;
    lens.scaleX = f32(width * parts) / (camera.height * camera.aspect);

    Film film{{width * parts, height * parts, {0, 0, 0, 0}},
              std::vector<f32>(size_t(width) * height * parts * parts)};
    for (const bool reflection : {true, false}) {
        std::ranges::fill(film.nearness, 0);  // the floor hides nothing of the car
        for (const Mesh& mesh : car)
            for (const Piece& piece : mesh.pieces)
                if (const auto texture = textures.find(piece.material); texture != textures.end())
                    expose(film, lens, piece, texture->second, reflection);
    }

    Picture picture(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            Colour sum{0, 0, 0, 0};
            for (int i = 0; i < parts * parts; i++) {
                const Colour& part = film.picture.at(x * parts + i % parts, y * parts + i / parts);
                sum = {sum.r + part.r * part.a, sum.g + part.g * part.a, sum.b + part.b * part.a,
                       sum.a + part.a};
            }
            if (sum.a > 0)
                picture.at(x, y) = {sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, sum.a / (parts * parts)};
            else
                picture.at(x, y) = {0, 0, 0, 0};
        }
    return picture;
}

}  // namespace corvanta::samplegen
