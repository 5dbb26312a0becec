#include "models/lod_writer.h"

#include <algorithm>

#include "core/streams/stored_values.h"

namespace corvanta {

namespace {

constexpr i32 version = 6;

void include(v4f& low, v4f& high, const LodFile::Packet& packet) {
    const v4f &a = packet.boundsMin, &b = packet.boundsMax;
    low = {std::min(low.x, a.x), std::min(low.y, a.y), std::min(low.z, a.z), 1};
    high = {std::max(high.x, b.x), std::max(high.y, b.y), std::max(high.z, b.z), 1};
}

}  // namespace

std::string WriteLod(const LodFile& model) {
    constexpr f32 far = 1e30f;
    v4f low{far, far, far, 1}, high{-far, -far, -far, 1};
    for (const LodFile::Level& level : model.levels)
        for (const LodFile::Part& part : level.parts)
            for (const LodFile::Packet& packet : part.packets)
                include(low, high, packet);

    // Vertices are stored as they are: with offset 0 and scale 1.
    std::string file = bytesOf(version, i32(model.levels.size()), low, high, 0.0f, 1.0f);
    for (const LodFile::Level& level : model.levels)
        file += bytesOf(level.distance);

    for (const LodFile::Level& level : model.levels) {
        file += bytesOf(i32(level.parts.size()));
        for (const LodFile::Part& part : level.parts)
            file.append(part.texture.text, part.texture.length + 1);
        for (const LodFile::Part& part : level.parts) {
            file += bytesOf(i32(part.packets.size()), part.flags);
            for (const LodFile::Packet& packet : part.packets) {
                file += bytesOf(i32(packet.data.size()), packet.boundsMin, packet.boundsMax);
                for (const Quadword& quadword : packet.data)
                    file += bytesOf(quadword);
            }
        }
    }
    return file;
}

}  // namespace corvanta
