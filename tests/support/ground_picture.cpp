#include "tests/support/ground_picture.h"

#include <algorithm>

namespace corvanta {
namespace {

constexpr Picture::Colour paper{232, 228, 216}, black{0, 0, 0};
// None, tarmac, kerb, grass and gravel.
constexpr Picture::Colour surfaces[] = {
    black, {96, 100, 104}, {224, 32, 48}, {111, 160, 80}, {216, 192, 128}};

}  // namespace

GroundPicture::GroundPicture(const SodMesh& mesh, f32 pixelsPerMetre)
    : scale(pixelsPerMetre),
      left(std::ranges::min(mesh.Vertices(), {}, &v4f::x).x),
      top(std::ranges::max(mesh.Vertices(), {}, &v4f::z).z),
      picture(Column(std::ranges::max(mesh.Vertices(), {}, &v4f::x).x) + 1,
              Row(std::ranges::min(mesh.Vertices(), {}, &v4f::z).z) + 1, paper) {
    DrawGround(mesh);
}

void GroundPicture::DrawGround(const SodMesh& mesh) {
    const std::span<const v4f> vertices = mesh.Vertices();
    for (const SodTriangle& triangle : mesh.Triangles()) {
        const v4f corners[] = {vertices[triangle.vertex[0]], vertices[triangle.vertex[1]],
                               vertices[triangle.vertex[2]]};
        const auto [west, east] = std::ranges::minmax(corners, {}, &v4f::x);
        const auto [south, north] = std::ranges::minmax(corners, {}, &v4f::z);
        for (int y = Row(north.z); y <= Row(south.z); y++)
            for (int x = Column(west.x); x <= Column(east.x); x++) {
                const v4f p{left + f32(x) / scale, 0, top - f32(y) / scale, 0};
                if (mesh.InsideXZ(triangle.vertex[0], triangle.vertex[1], triangle.vertex[2], p))
                    picture.at(x, y) = surfaces[(triangle.surface + 7) / 8];
            }
    }
    for (const SodTriangle& triangle : mesh.Triangles())
        for (int edge = 0; edge < 3; edge++)
            if (triangle.neighbour[edge] == SodTriangle::border)
                DrawLine(
                    std::array{vertices[triangle.vertex[edge]], vertices[triangle.vertex[(edge + 1) % 3]]},
                    black);
}

void GroundPicture::DrawPoint(f32 x, f32 z, Picture::Colour colour) {
    const int column = Column(x), row = Row(z);
    if (u32(column) < u32(picture.width) && u32(row) < u32(picture.height))
        picture.at(column, row) = colour;
}

void GroundPicture::DrawLine(std::span<const v4f> points, Picture::Colour colour, bool closed) {
    for (size_t i = 0; i + !closed < points.size(); i++) {
        const v4f from = points[i], way = points[(i + 1) % points.size()] - from;
        const int steps = int(std::hypot(way.x, way.z) * scale * 2) + 1;
        for (int step = 0; step <= steps; step++)
            DrawPoint(from.x + way.x * f32(step) / f32(steps), from.z + way.z * f32(step) / f32(steps),
                      colour);
    }
}

void GroundPicture::DrawMark(v4f place, f32 size, Picture::Colour colour) {
    for (f32 x = -size / 2; x <= size / 2; x += 0.5f / scale)
        for (f32 z = -size / 2; z <= size / 2; z += 0.5f / scale)
            DrawPoint(place.x + x, place.z + z, colour);
}

}  // namespace corvanta
