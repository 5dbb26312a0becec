#include "sample/gen/car/model_files.h"

#include <algorithm>
#include <set>

#include "render/packets/mesh_builder.h"
#include "sample/gen/car/strips.h"
#include "sample/gen/common/elements.h"
#include "sample/gen/common/files.h"

namespace corvanta::samplegen {
namespace {

constexpr size_t verticesOfChunk = 54;  // that the vector unit takes at once
constexpr size_t chunksOfPacket = 4;    // small enough to be left out alone when it isn't in view
constexpr f32 levelDistances[] = {10, 25, 45};

using Strips = std::vector<std::vector<Vertex>>;

f32 middleOf(const std::vector<Vertex>& strip) {
    f32 sum = 0;
    for (const Vertex& vertex : strip)
        sum += vertex.position.z;
    return sum / f32(strip.size());
}

// All parts are blended, the opaque ones too: so a car can fade, and its reflection is added to its paint.
LodFile::Packet makePacket(Strips::const_iterator begin, Strips::const_iterator end,
                           const MaterialFile& material) {
    std::vector<Quadword> buffer(2048);
    MeshBuilder builder;
    builder.flagged = true;  // several strips lie in a chunk
    builder.Begin(buffer.data(), int(buffer.size() * sizeof(Quadword)));

    Box bounds(begin->front().position);
    size_t inChunk = 0;
    for (auto strip = begin; strip != end; ++strip) {
        if (inChunk + strip->size() > verticesOfChunk) {
            builder.EndPrimitive(true, 0);
            inChunk = 0;
        }
        if (inChunk == 0)
            builder.BeginPrimitive(MeshBuilder::TriangleStrip, true, true, true, false, verticesOfChunk);
        inChunk += strip->size();
        for (size_t i = 0; i < strip->size(); i++) {
            const Vertex& vertex = (*strip)[i];
            bounds.include(vertex.position);
            builder.AddVertex(vertex.position);
            builder.AddNormal(vertex.normal);
            builder.AddTexCoord(vertex.s, vertex.t);
            builder.AddColourFloats(vertex.light, vertex.light, vertex.light, material.opacity);
            builder.AddVertexFlag(i < 2);
        }
    }
    builder.EndPrimitive(true, 0);
    builder.End();
    return {bounds.low,
            bounds.high,
            {buffer.begin(), buffer.begin() + long(builder.GetSize() / sizeof(Quadword))}};
}

// Packets are slices of the mesh from front to back.
std::vector<LodFile::Packet> makePackets(const std::vector<Triangle>& triangles,
                                         const MaterialFile& material) {
    Strips strips = makeStrips(triangles, verticesOfChunk);
    std::stable_sort(strips.begin(), strips.end(),
                     [](const auto& a, const auto& b) { return middleOf(a) > middleOf(b); });
    std::vector<LodFile::Packet> packets;
    for (auto begin = strips.cbegin(); begin != strips.cend();) {
        size_t count = 0;
        auto end = begin;
        while (end != strips.cend() && count + end->size() <= chunksOfPacket * verticesOfChunk)
            count += (end++)->size();
        packets.push_back(makePacket(begin, end, material));
        begin = end;
    }
    return packets;
}

// Adds a line to shapeLines for each packet that belongs to a named shape.
LodFile::Level makeLevel(const Mesh& mesh, const Materials& materials, f32 distance,
                         std::string* shapeLines) {
    LodFile::Level level{distance, {}};
    for (const auto& [material, file] : materials) {
        LodFile::Part part{file.texture.c_str(), file.flags, {}};
        for (const Piece& piece : mesh.pieces) {
            if (piece.material != material)
                continue;
            for (LodFile::Packet& packet : makePackets(piece.triangles, file)) {
                if (shapeLines && !piece.shape.empty())
                    *shapeLines += piece.shape + " 0 " + std::to_string(level.parts.size()) + ' ' +
                                   std::to_string(part.packets.size()) + " 0 0 0\n";
                part.packets.push_back(std::move(packet));
            }
        }
        if (!part.packets.empty())
            level.parts.push_back(std::move(part));
    }
    return level;
}

std::string toText(const v4f& place) {
    return numberText(place.x) + ',' + numberText(place.y) + ',' + numberText(place.z);
}

}  // namespace

ModelFiles::ModelFiles(const Mesh& fine, const Mesh& coarse, const Materials& materials) {
    model.levels.push_back(makeLevel(fine, materials, levelDistances[0], &shapes));
    model.levels.push_back(makeLevel(coarse, materials, levelDistances[1], nullptr));
    model.levels.push_back(model.levels.back());
    model.levels.back().distance = levelDistances[2];

    LodFile::Packet& first = model.levels[0].parts[0].packets[0];
    Box bounds(first.boundsMin);
    bounds.include(first.boundsMax);
    for (const v4f& place : fine.reach)
        bounds.include(place);
    first.boundsMin = bounds.low;
    first.boundsMax = bounds.high;
}

void ModelFiles::replaceTexture(const std::string& old, const std::string& texture) {
    for (LodFile::Level& level : model.levels)
        for (LodFile::Part& part : level.parts)
            if (part.texture == old.c_str())
                part.texture = texture.c_str();
}

void ModelFiles::write(const std::string& path, const std::vector<Locator>& locators,
                       const std::vector<std::string>& otherTextures) const {
    std::string textures, places = "<locators>\n";
    std::set<std::string> named(otherTextures.begin(), otherTextures.end());
    for (const LodFile::Level& level : model.levels)
        for (const LodFile::Part& part : level.parts)
            named.insert(part.texture.text);
    for (const std::string& texture : named)
        textures += texture + '\n';
    for (const Locator& locator : locators)
        places += "<loc>" + locator.name + '|' + toText(locator.place) + "</loc>\n";

    writeFile(path + ".lod", WriteLod(model));
    writeFile(path + ".txt", textures);
    writeFile(path + ".pkt", shapes + '\n');  // archives have no empty members
    writeFile(path + ".loc", places + "</locators>\n");
}

void writePositions(const std::string& path, const std::vector<Locator>& parts) {
    std::string meshes;
    for (const Locator& part : parts)
        meshes += enclose("mesh", "<name>" + part.name + "</name>\n<pos>" + toText(part.place) + "</pos>\n");
    writeFile(path + ".pos", enclose("positions", meshes));
}

}  // namespace corvanta::samplegen
