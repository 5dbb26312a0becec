#include <gtest/gtest.h>

#include "database/sod_mesh.h"
#include "sample/gen/circuit.h"
#include "startup.h"
#include "tests/booted_iop.h"
#include "tests/png_file.h"
#include "tests/results.h"

// The ground of the sample disc's circuit, as cars meet it.
namespace corvanta {
namespace {

using samplegen::Circuit;
using samplegen::Place;

class CircuitGround : public ::testing::Test {
protected:
    CircuitGround() {
        bootedIOP();
        MountArchives({});
        mesh.Load("tracks/ashdene/ash");
    }

    const Circuit circuit{SAMPLE_TABLES "/circuit.txt"};
    SodMesh mesh;
};

// Left among the results, to be looked at.
TEST_F(CircuitGround, IsDrawnFromAbove) {
    constexpr f32 metresPerPixel = 0.8f;
    v4f least = mesh.Vertices()[0], most = least;
    for (const v4f& vertex : mesh.Vertices()) {
        least = {std::min(least.x, vertex.x), 0, std::min(least.z, vertex.z)};
        most = {std::max(most.x, vertex.x), 0, std::max(most.z, vertex.z)};
    }
    Picture picture(int((most.x - least.x) / metresPerPixel) + 1,
                    int((most.z - least.z) / metresPerPixel) + 1, {232, 228, 216});
    constexpr Picture::Colour colours[] = {{0, 0, 0},
                                           {96, 100, 104},
                                           {224, 32, 48},
                                           {111, 160, 80},
                                           {216, 192, 128}};  // none, tarmac, kerb, ...
    for (const SodTriangle& triangle : mesh.Triangles()) {
        const v4f a = mesh.Vertices()[triangle.vertex[0]], b = mesh.Vertices()[triangle.vertex[1]],
                  c = mesh.Vertices()[triangle.vertex[2]];
        Picture::Colour colour = colours[(triangle.surface + 7) / 8];
        if (triangle.shade < 255)
            colour = {u8(colour.red / 2), u8(colour.green / 2), u8(colour.blue / 2)};
        const auto column = [&](f32 x) { return (x - least.x) / metresPerPixel; };
        const auto row = [&](f32 z) { return (most.z - z) / metresPerPixel; };
        for (int y = int(row(std::max({a.z, b.z, c.z}))); y <= int(row(std::min({a.z, b.z, c.z}))); y++)
            for (int x = int(column(std::min({a.x, b.x, c.x}))); x <= int(column(std::max({a.x, b.x, c.x})));
                 x++) {
                const v4f p = {least.x + f32(x) * metresPerPixel, 0, most.z - f32(y) * metresPerPixel, 0};
                if (mesh.InsideXZ(triangle.vertex[0], triangle.vertex[1], triangle.vertex[2], p))
                    picture.at(x, y) = colour;
            }
    }
    EXPECT_TRUE(writePng(resultPath("circuit_ground.png"), picture));
}

}  // namespace
}  // namespace corvanta
