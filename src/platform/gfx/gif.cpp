#include "platform/gfx/gif.h"

#include <algorithm>
#include <bit>

#include "platform/gfx/gs_memory.h"
#include "platform/gfx/gs_registers.h"
#include "platform/gfx/register_log.h"
#include "platform/gfx/vertex_queue.h"

namespace platform::gs {
namespace {

enum class Content : u8 { Packed, Values, Picture };

struct Path {
    u32 missing = 0;  // quadwords, or values of 64 bits, until the next tag
    Content content = Content::Packed;
    u32 place = 0;  // in the list of descriptors
    u32 descriptors = 1;
    u64 list = 0;
    f32 q = 1;  // of the last texture coordinate, for the next colour

    u32 nextDescriptor() {
        const u32 descriptor = list >> 4 * place & 15;
        place = place + 1 == descriptors ? 0 : place + 1;
        return descriptor;
    }
};
constinit Path paths[4];

void takeTag(u32 number, const Quadword& tag) {
    Path& path = paths[number];
    const u64 fields = tag.half[0];
    const u32 loops = gif::Tag::loops.of(fields), format = gif::Tag::format.of(fields);
    const u32 registers = gif::Tag::registers.of(fields);
    path.content = format == 0 ? Content::Packed : format == 1 ? Content::Values : Content::Picture;
    path.descriptors = registers ? registers : 16;
    path.list = tag.half[1];
    path.place = 0;
    path.q = 1;
    path.missing = path.content == Content::Picture ? loops : loops * path.descriptors;
    if (path.content == Content::Packed && gif::Tag::hasPrim.of(fields))
        writeRegister(number, PRIM, gif::Tag::prim.of(fields));
}

void writePacked(u32 number, const Quadword& data) {
    Path& path = paths[number];
    const auto [x, y, z, w] = data.word;
    const u32 descriptor = path.nextDescriptor();
    const bool completes = !(w >> 15 & 1);
    switch (descriptor) {
        case PRIM:
            return writeRegister(number, PRIM, x & 0x7FF);
        case RGBAQ:
            return writeRegister(number, RGBAQ,
                                 (x & 255) | (y & 255) << 8 | (z & 255) << 16 | (w & 255) << 24 |
                                     u64(std::bit_cast<u32>(path.q)) << 32);
        case ST:
            path.q = data.real[2];
            return writeRegister(number, ST, data.half[0]);
        case UV:
            return writeRegister(number, UV, (x & 0x3FFF) | (y & 0x3FFF) << 16);
        case XYZF2:
            return writeRegister(
                number, completes ? XYZF2 : XYZF3,
                (x & 0xFFFF) | y << 16 | u64(z >> 4 & 0xFFFFFF) << 32 | u64(w >> 4 & 255) << 56);
        case XYZ2:
            return writeRegister(number, completes ? XYZ2 : XYZ3, (x & 0xFFFF) | y << 16 | u64(z) << 32);
        case gif::addressAndData:
            return writeRegister(number, z & 255, data.half[0]);
        case 15:
            return;
        default:
            writeRegister(number, descriptor, data.half[0]);
    }
}

// The functions for the three forms of data take what belongs to the present tag, and return the number of
// quadwords taken.

u32 takePacked(u32 number, const Quadword* data, u32 quadwords) {
    Path& path = paths[number];
    const u32 count = std::min(path.missing, quadwords);
    path.missing -= count;
    u32 done = 0;
    // Nearly all vertices come this way.
    if (path.descriptors == 3 && (path.list & 0xFFF) == packedVertex && path.place == 0 && count >= 3 &&
        !register_log::isOn()) {
        enterPackedVertices(data, count / 3);
        done = count / 3 * 3;
    }
    for (; done < count; done++)
        writePacked(number, data[done]);
    return count;
}

u32 takeValues(u32 number, const Quadword* data, u32 quadwords) {
    Path& path = paths[number];
    const u32 count = std::min((path.missing + 1) / 2, quadwords);
    for (u32 i = 0; i < count; i++) {
        for (u32 half = 0; half < 2 && path.missing; half++, path.missing--) {
            const u32 descriptor = path.nextDescriptor();
            if (descriptor < gif::addressAndData)
                writeRegister(number, descriptor, data[i].half[half]);
        }
    }
    return count;
}

u32 takePicture(u32 number, const Quadword* data, u32 quadwords, bool lent) {
    Path& path = paths[number];
    const u32 count = std::min(path.missing, quadwords);
    path.missing -= count;
    transferData(data, count * 16, lent ? path.list : 0);
    path.list = 0;  // the name only holds for data taken from its start
    return count;
}

}  // namespace

void gifData(u32 number, const Quadword* data, u32 quadwords, bool lent) {
    const Path& path = paths[number];
    for (u32 done = 0; done < quadwords;) {
        if (path.missing == 0)
            takeTag(number, data[done++]);
        else if (path.content == Content::Packed)
            done += takePacked(number, data + done, quadwords - done);
        else if (path.content == Content::Values)
            done += takeValues(number, data + done, quadwords - done);
        else
            done += takePicture(number, data + done, quadwords - done, lent);
    }
}

u32 tagQuadwords(const Quadword& tag) {
    const u64 fields = tag.half[0];
    const u32 loops = gif::Tag::loops.of(fields), format = gif::Tag::format.of(fields);
    const u32 registers = gif::Tag::registers.of(fields), values = loops * (registers ? registers : 16);
    return format == 0 ? values : format == 1 ? (values + 1) / 2 : loops;
}

void resetPath(u32 path) { paths[path] = {}; }

}  // namespace platform::gs
