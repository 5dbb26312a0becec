#include "sample/gen/movie/intro_car.h"

#include <algorithm>
#include <cmath>

#include "core/maths/matrix.h"
#include "core/streams/stored_values.h"
#include "sample/gen/car/ambient.h"
#include "sample/gen/car/shapes.h"
#include "sample/gen/image/livery.h"
#include "sample/gen/image/materials.h"
#include "sample/gen/image/triangle.h"
#include "sample/gen/image/tyres.h"
#include "sample/gen/menu/menu_colours.h"
#include "sample/gen/movie/picture_tools.h"
#include "sample/gen/people/figure.h"
#include "sample/gen/people/helmet.h"

namespace corvanta::samplegen::intro {
namespace {

constexpr f32 shadowWidth = 4, shadowLength = 8;  // of the ground that the shadow's picture covers
constexpr f32 wheelTurnRate = 13;                 // radians a second: faster spokes would seem to stand still

Car::Face moved(Car::Face face, const Matrix& by) {
    for (Vertex& corner : face.corners) {
        corner.position = v4f{corner.position.x, corner.position.y, corner.position.z, 1} * by;
        corner.normal = v4f{corner.normal.x, corner.normal.y, corner.normal.z, 0} * by;
    }
    return face;
}

}  // namespace

Car::Car(const Glyphs& glyphs) {
    constexpr Tyre spinning{.blur = 1};
    finishes = {{paintLiveries(teamCars().front(), glyphs)[1], 0.05f, 0.05f},
                {drawCarbon(), 0.035f, 0.12f},
                {drawDark(), 0.01f, 0.5f},
                {Picture(1, 1, menuGrey), 0.4f, 0.15f},
                {drawRainLight(true), 0.04f, 0.1f, 5},
                {Picture(1, 1, menuNight), 0.2f, 0.04f},
                {drawTread(0), 0.03f, 0.4f},
                {drawSidewall(spinning, glyphs), 0.015f, 0.5f},
                {drawRim(spinning), 0.04f, 0.3f},
                {people::paintHelmet(menuWhite, menuOrange, menuNight), 0.07f, 0.05f}};

    const std::vector<Mesh> parts = makeCar(true);
    for (Mesh part : parts) {
        dimFolds(part, parts);
        add(body, part);
    }
    for (int i = 0; i < 4; i++)
        add(wheels[i], makeWheel(Wheel(i), true));

    constexpr v4f head{0, 0.685f, -0.02f, 0};
    people::Surface helmet = people::helmetSurface({}, people::Detail::Close);
    for (const people::SkinTriangle& triangle : helmet.triangles) {
        Face& face = body.emplace_back(Face{{}, &finishes.back()});
        std::ranges::transform(triangle, face.corners.begin(), [&](const people::SkinVertex& v) {
            return Vertex{v.position + head, v.normal, v.s, v.t};
        });
    }
    castShadow();
}

void Car::add(std::vector<Face>& to, const Mesh& mesh) const {
    for (const Piece& piece : mesh.pieces)
        for (const Triangle& triangle : piece.triangles)
            to.push_back({triangle, &finishes[size_t(piece.material)]});
}

std::vector<Car::Face> Car::facesAt(f32 time) const {
    Matrix trembling = Matrix::FromEuler(0.0012f * std::sin(time * 17), 0, 0.003f * std::sin(time * 11));
    trembling.r3.y = 0.002f * std::sin(time * 29);
    std::vector<Face> faces;
    for (const Face& face : body)
        faces.push_back(moved(face, trembling));
    for (int i = 0; i < 4; i++) {
        Matrix turned = Matrix::RotationX(wheelTurnRate * time + f32(i));
        turned.r3 = wheelCentre(Wheel(i));
        for (const Face& face : wheels[i])
            faces.push_back(moved(face, turned));
    }
    return faces;
}

// The shadow is the car's outline from above: sharp for what is near the ground, and wide and soft for the
// whole car.
void Car::castShadow() {
    Picture cover(shadow.width, shadow.height, {0, 0, 0, 0});
    for (const Face& face : facesAt(0)) {
        std::array<Point, 3> corners;
        std::ranges::transform(face.corners, corners.begin(), [&](const Vertex& v) {
            return Point{(v.position.x / shadowWidth + 0.5f) * f32(cover.width),
                         (v.position.z / shadowLength + 0.5f) * f32(cover.height)};
        });
        const f32 low = std::clamp(1.15f - 1.6f * face.corners[0].position.y, 0.0f, 1.0f);
        forEachPixel(corners, cover.width, cover.height,
                     [&](int x, int y, const auto&) { cover.at(x, y).r = std::max(cover.at(x, y).r, low); });
    }
    const Picture sharp = blurred(cover, 1, 1), soft = blurred(cover, 6, 6);
    for (size_t i = 0; i < shadow.pixels.size(); i++)
        shadow.pixels[i].r = (1 - 0.92f * sharp.pixels[i].r) * std::max(1 - 1.5f * soft.pixels[i].r, 0.05f);
}

f32 Car::daylightAt(f32 x, f32 z) const {
    const f32 s = x / shadowWidth, t = z / shadowLength;
    return std::abs(s) < 0.49f && std::abs(t) < 0.49f ? sampled(shadow, s + 0.5f, t + 0.5f).x : 1;
}

v4f Car::lightOf(const Face& face, const std::array<f32, 3>& shares, const v4f& eye,
                 const Tunnel& tunnel) const {
    v4f place, normal;
    f32 s = 0, t = 0, open = 0;
    for (int i = 0; i < 3; i++) {
        const Vertex& corner = face.corners[i];
        place += corner.position * shares[i];
        normal += corner.normal * shares[i];
        s += corner.s * shares[i];
        t += corner.t * shares[i];
        open += corner.light * shares[i];
    }
    const Finish& finish = *face.finish;
    const v4f texel = sampled(finish.texture, s, t), toEye = (eye - place) * (1 / length(eye - place));
    normal *= 1 / (length(normal) + 1e-6f);

    // The vault, a lamp that travels with the camera, and the orange of the walls.
    const f32 facing = std::clamp(dot(normal, toEye), 0.0f, 1.0f), sky = 0.5f + 0.5f * normal.y;
    const f32 white = (0.07f + 0.85f * sky * sky + 0.5f * facing * std::min(0.35f + place.y * 1.6f, 1.0f)) *
                      tunnel.lampShare(place.z);
    const v4f lamps = v4f{1, 1, 1.06f, 0} * white + v4f{0.2f, 0.06f, 0.005f, 0} * (normal.x * normal.x);

    const v4f mirrored = normal * (2 * facing) - toEye;
    const f32 edgeOn = (1 - facing) * (1 - facing), upwards = std::clamp(mirrored.y * 8 + 1, 0.0f, 1.0f);
    const f32 gloss = finish.gloss * (1 + 5 * edgeOn * edgeOn) * upwards;
    const f32 softbox = std::clamp((mirrored.y - 0.62f) / (0.1f + finish.roughness), 0.0f, 1.0f);
    const v4f seen =
        tunnel.wallsAlong(place, {mirrored.x, std::abs(mirrored.y), mirrored.z, 0}, finish.roughness) * 3.5f +
        v4f{0.75f, 0.85f, 1, 0} * softbox;
    const v4f colour = tinted(texel, texel);
    return (tinted(colour, lamps) + seen * gloss) * open + colour * finish.glow;
}

std::string Car::bytes() const {
    std::string all;
    for (const Finish& finish : finishes)
        all += bytesOfList(finish.texture.pixels);
    for (const Face& face : facesAt(0))
        for (const Vertex& corner : face.corners)
            all += bytesOf(corner.position, corner.normal, corner.s, corner.t, corner.light);
    return all;
}

}  // namespace corvanta::samplegen::intro
