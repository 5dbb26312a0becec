#pragma once

#include <span>

#include "database/geometry/sod_mesh.h"
#include "tests/support/png_file.h"

namespace corvanta {

// The ground seen from above, north up: its surfaces in their colours, with black borders. Lines and marks
// can be drawn on it.
class GroundPicture {
public:
    GroundPicture(const SodMesh& mesh, f32 pixelsPerMetre);

    void DrawLine(std::span<const v4f> points, Picture::Colour colour, bool closed = false);
    void DrawMark(v4f place, f32 size, Picture::Colour colour);  // a square, metres wide
    bool Write(const std::string& path) const { return writePng(path, picture); }

private:
    int Column(f32 x) const { return int((x - left) * scale); }
    int Row(f32 z) const { return int((top - z) * scale); }
    void DrawGround(const SodMesh& mesh);
    void DrawPoint(f32 x, f32 z, Picture::Colour colour);

    f32 scale;  // pixels for each metre
    f32 left, top;
    Picture picture;
};

}  // namespace corvanta
