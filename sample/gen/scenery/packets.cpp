#include "sample/gen/scenery/packets.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/mesh_builder.h"
#include "sample/gen/image/prepared_texture.h"

namespace corvanta::samplegen::park {
namespace {

int levelsOf(const Look& look) {
    constexpr int smallestSide = 8;
    const int side = std::min(look.picture.width, look.picture.height);
    return look.sharpTo > 0 ? std::min<int>(landscapeLevels, std::bit_width(u32(side / smallestSide))) : 1;
}

// A prepared texture can't say from which distance its smaller levels are used, so each packet does: the
// vector unit fits the second register of this chunk to the view's lens.
std::string levelChunk(const Look& look) {
    constexpr f32 ordinaryZoom = 0.75f;
    constexpr u32 linear = 1, nearestLevel = 4, betweenLevels = 5, fittingEntry = 4;
    const u32 filter = look.isSoft ? nearestLevel : betweenLevels;
    constexpr u32 registers = 2;
    Quadword chunk[registers + 3] = {};
    chunk[2].half[1] = gs::noRegister;
    chunk[3].half[0] = gs::tex1(false, u32(levelsOf(look) - 1), linear, filter,
                                i32(std::lround(16 * std::log2(look.sharpTo / ordinaryZoom))));
    chunk[3].half[1] = gs::TEX1_1;
    FrameGsChunk(chunk, dma::cnt, registers, fittingEntry);
    return bytesOf(chunk);
}

bool continues(const Face& before, const Face& face) {
    const auto same = [](const Corner& a, const Corner& b) {
        return a.place == b.place && a.uv.x == b.uv.x && a.uv.y == b.uv.y && a.tint == b.tint;
    };
    return same(before.corners[2], face.corners[0]) && same(before.corners[3], face.corners[1]);
}

// Joins faces into strips. Each strip's texture coordinates begin near 0 and stay small, for their precision.
void addStrips(MeshBuilder& mesh, std::span<const Face* const> faces, bool withNormals) {
    constexpr f32 mostRepeats = 4;
    Point origin{};
    const Face* before = nullptr;
    for (const Face* face : faces) {
        const Point reach = face->corners[3].uv;
        const bool begins =
            !before || !continues(*before, *face) ||
            std::max(std::abs(reach.x - origin.x), std::abs(reach.y - origin.y)) > mostRepeats;
        if (begins)
            origin = {std::floor(std::min(face->corners[0].uv.x, reach.x)),
                      std::floor(std::min(face->corners[0].uv.y, reach.y))};
        for (size_t i = begins ? 0 : 2; i < face->corners.size(); i++) {
            const Corner& corner = face->corners[i];
            const auto limited = [](f32 channel) { return std::clamp(channel, 0.0f, 255.0f / 128); };
            mesh.AddVertex(corner.place);
            mesh.AddVertexFlag(i < 2);
            mesh.AddTexCoord(corner.uv.x - origin.x, corner.uv.y - origin.y);
            mesh.AddColourFloats(limited(corner.tint.r), limited(corner.tint.g), limited(corner.tint.b),
                                 corner.tint.a);
            if (withNormals)
                mesh.AddNormal(corner.normal);
        }
        before = face;
    }
}

// Mixes each column with its neighbours. The picture repeats.
Picture smoothedAcross(const Picture& picture) {
    Picture smooth(picture.width, picture.height);
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++) {
            const auto at = [&](int column) {
                return picture.at((column + picture.width) % picture.width, y);
            };
            smooth.at(x, y) = mix(at(x), mix(at(x - 1), at(x + 1), 0.5f), 0.5f);
        }
    return smooth;
}

}  // namespace

std::string textureOf(const Look& look) {
    std::vector<Picture> levels{look.picture};
    while (int(levels.size()) < levelsOf(look))
        levels.push_back(look.isSlanted ? smoothedAcross(halved(levels.back())) : halved(levels.back()));
    // What is too thin leaves no depth, and trees behind it would be drawn over it.
    for (size_t level = 0; level < levels.size() && look.isLeafy(); level++)
        for (Colour& colour : levels[level].pixels)
            colour.a = std::clamp((colour.a - 0.2f) * 2.2f, 0.0f, 1.0f);
    // The horizon is seen through long lenses, which would show the pattern.
    const auto dither = look.list == LL_Distant ? Palette::Dither::None : Palette::Dither::Ordered;
    return preparedTexture(levels, Palette(levels, dither));
}

std::string packetOf(std::span<const Face* const> faces, const Look& look) {
    constexpr size_t quadwordsOfFace = 16;  // at most
    std::vector<Quadword> buffer((faces.size() + 1) * quadwordsOfFace);
    MeshBuilder mesh;
    mesh.Begin(buffer.data(), int(buffer.size() * sizeof(Quadword)));
    mesh.flagged = true;
    mesh.BeginPrimitive(MeshBuilder::TriangleStrip, true, true, true, false, int(faces.size()) * 4);
    addStrips(mesh, faces, look.record.flags & LandscapeDrawRecord::withNormals);
    mesh.EndPrimitive(true, 0);
    mesh.End();
    return (look.sharpTo > 0 ? levelChunk(look) : "")
        .append(reinterpret_cast<const char*>(buffer.data()), size_t(mesh.GetSize()));
}

}  // namespace corvanta::samplegen::park
