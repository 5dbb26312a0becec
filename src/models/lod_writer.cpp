#include "models/lod_writer.h"

#include <algorithm>

namespace corvanta {

namespace {

constexpr i32 version = 6;

class Bytes {
public:
    template <class T>
    void add(const T& value) {
        addRange(reinterpret_cast<const u8*>(&value), sizeof value);
    }
    void addRange(const void* data, size_t size) {
        const u8* const first = static_cast<const u8*>(data);
        all.insert(all.end(), first, first + size);
    }

    std::vector<u8> all;
};

void include(v4f& low, v4f& high, const LodFile::Packet& packet) {
    const v4f &a = packet.boundsMin, &b = packet.boundsMax;
    low = {std::min(low.x, a.x), std::min(low.y, a.y), std::min(low.z, a.z), 1};
    high = {std::max(high.x, b.x), std::max(high.y, b.y), std::max(high.z, b.z), 1};
}

}  // namespace

std::vector<u8> WriteLod(const LodFile& model) {
    constexpr f32 far = 1e30f;
    v4f low{far, far, far, 1}, high{-far, -far, -far, 1};
    for (const LodFile::Level& level : model.levels)
        for (const LodFile::Part& part : level.parts)
            for (const LodFile::Packet& packet : part.packets)
                include(low, high, packet);

    Bytes file;
    file.add(version);
    file.add(i32(model.levels.size()));
    file.add(low);
    file.add(high);
    file.add(0.0f);  // vertices are stored as they are:
    file.add(1.0f);  // nothing is added, and their scale is 1
    for (const LodFile::Level& level : model.levels)
        file.add(level.distance);

    for (const LodFile::Level& level : model.levels) {
        file.add(i32(level.parts.size()));
        for (const LodFile::Part& part : level.parts)
            file.addRange(part.texture.text, part.texture.length + 1);
        for (const LodFile::Part& part : level.parts) {
            file.add(i32(part.packets.size()));
            file.add(part.flags);
            for (const LodFile::Packet& packet : part.packets) {
                file.add(i32(packet.data.size()));
                file.add(packet.boundsMin);
                file.add(packet.boundsMax);
                file.addRange(packet.data.data(), packet.data.size() * sizeof(Quadword));
            }
        }
    }
    return std::move(file.all);
}

}  // namespace corvanta
