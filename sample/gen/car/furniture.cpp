#include "sample/gen/car/furniture.h"

#include <cmath>
#include <filesystem>

#include "sample/gen/car/model_files.h"
#include "sample/gen/car/solids.h"
#include "sample/gen/common/lettering.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {
namespace {

// The signs share one picture, four in a row.
constexpr int signsInRow = 4;
constexpr f32 signSide = textureSide / signsInRow;

Chart chartOf(size_t sign) {
    return {signSide * f32(sign % signsInRow), signSide * f32(sign / signsInRow), signSide, signSide};
}

// The colour at a place of the sign, 0 to 1 from its upper left corner.
Colour paint(const Row& row, const Lettering& sign, f32 x, f32 y) {
    const Colour paper = parseColour(row["paper"]), ink = parseColour(row["ink"]);
    if (row["sign"].empty())  // a band round the middle
        return y > 0.35f && y < 0.6f ? ink : paper;

    constexpr f32 margin = 0.12f;
    const f32 aspect = f32(row.number("width") / row.number("height"));
    const f32 scale =
        std::max(sign.width() / (aspect * (1 - 2 * margin)), Glyph::capitalHeight / (1 - 4 * margin));
    const f32 across = (x - 0.5f) * aspect * scale + sign.width() / 2;
    const f32 up = (0.5f - y) * scale + Glyph::capitalHeight / 2;
    return sign.covers(across, up) ? ink : paper;
}

Picture drawSigns(const Table& furniture) {
    const Glyphs glyphs = readGlyphs();
    std::vector<Lettering> signs;
    for (const Row& row : furniture)
        signs.emplace_back(glyphs, row["sign"], 1.8f);
    return drawPicture(512, 256, [&](f32 x, f32 y) {
        const int column = int(x * signsInRow), line = int(y * signsInRow);
        const size_t sign = size_t(line * signsInRow + column);
        if (sign >= signs.size())
            return Colour{};
        return paint(furniture[sign], signs[sign], x * signsInRow - f32(column), y * signsInRow - f32(line));
    });
}

// Boards and round things stand around their own middle. Their signs read from left to right for an onlooker,
// and from the top down.

Mesh makeBoard(v4f half, const Chart& chart) {
    Mesh mesh;
    const auto face = [&](const Chart& look, v4f middle, v4f right, v4f down) {
        const Skin skin = [=](f32 u, f32 v) { return middle + right * (2 * u - 1) + down * (2 * v - 1); };
        mesh.add(Material::Livery, look, skin, {0, 1}, {0, 1});
    };
    const Chart edge{chart.x, chart.y, 8, 8};
    const v4f x{half.x, 0, 0, 0}, y{0, half.y, 0, 0}, z{0, 0, half.z, 0}, origin{0, 0, 0, 1};
    face(chart, origin + z, -x, -y);
    face(chart, origin - z, x, -y);
    face(edge, origin + x, z, -y);
    face(edge, origin - x, -z, -y);
    face(edge, origin + y, z, x);
    face(edge, origin - y, x, z);
    return mesh;
}

Mesh makeRound(v4f half, f32 topShare, const Chart& chart, int corners) {
    Mesh mesh;
    const auto around = [half](f32 u, f32 share, f32 y) {
        constexpr f32 turn = 2 * pi;
        return at(-std::sin(u * turn) * half.x * share, y, std::cos(u * turn) * half.z * share);
    };
    const Skin side = [&](f32 u, f32 v) {
        return around(u, topShare + (1 - topShare) * v, half.y * (1 - 2 * v));
    };
    const Skin lid = [&](f32 u, f32 v) { return around(u, topShare * v, half.y); };
    mesh.add(Material::Livery, chart, side, steps(corners), {0, 1});
    mesh.add(Material::Livery, {chart.x, chart.y, 8, 8}, lid, steps(corners), {0, 1});
    return mesh;
}

}  // namespace

void writeFurniture(const std::string& made) {
    std::filesystem::remove_all(made + "/furniture/breakables.wad");  // also what the table no longer names
    const Table kinds = readTables("tables/furniture.txt").at("furniture");
    for (size_t i = 0; i < kinds.size(); i++) {
        const Row& row = kinds[i];
        const std::string name = "furn_" + row["kind"];
        const v4f half{f32(row.number("width")) / 2, f32(row.number("height")) / 2,
                       f32(row.number("depth")) / 2, 0};
        std::vector<Locator> corners;
        for (const f32 y : {half.y, -half.y})
            for (const f32 z : {half.z, -half.z})
                for (const f32 x : {half.x, -half.x})
                    corners.push_back({name + std::to_string(corners.size() + 1), {x, y, z, 1}});

        const auto make = [&](int roundCorners) {
            return row.has("top") ? makeRound(half, f32(row.number("top")), chartOf(i), roundCorners)
                                  : makeBoard(half, chartOf(i));
        };
        ModelFiles(make(12), make(6), {{Material::Livery, {"furniture/signs.mip"}}})
            .write(made + "/furniture/breakables.wad/breakables." + name, corners);
    }
    writeTexture(made + "/furniture/signs.mip", drawSigns(kinds));
}

}  // namespace corvanta::samplegen
