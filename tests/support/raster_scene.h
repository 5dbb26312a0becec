#pragma once

#include <algorithm>
#include <cstring>

#include "platform/gfx/gs_memory.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gs_values.h"

// Drawing registers in plain numbers, and a way to look at what was drawn.
namespace platform::testing {

struct Scene {
    gs::DrawState state;

    // A target of 64 x width64 pixels with a depth buffer behind it, both cleared.
    explicit Scene(u32 format = gs::CT32, u32 width64 = 8, u32 depthFormat = gs::Z32, u32 colour = 0,
                   u32 depth = 0)
        : pixelFormat(format), zFormat(depthFormat), width(width64) {
        raster::finish();
        state.context.frame = gs::frame(0, width64, format);
        state.context.zbuf = gs::zbuf(depthPage, depthFormat);
        state.context.scissor = gs::scissor(0, i32(width64 * 64) - 1, 0, 511);
        state.context.test = gs::depthAlways;
        state.colclamp = 1;
        fill(format, 0, colour);
        fill(depthFormat, depthPage * 32, depth);
        changed();
    }

    void changed() {
        static u32 numbers = 0;
        state.number = ++numbers;
    }
    void setPrim(u32 flags) { state.prim = flags, changed(); }
    void setTest(u64 test) { state.context.test = test, changed(); }
    void setAlpha(u64 alpha) { state.context.alpha = alpha, changed(); }
    void setMask(u32 mask) { state.context.frame = u64(mask) << 32 | u32(state.context.frame), changed(); }

    // Levels of a square texture of format CT32, one behind the other behind the depth buffer.
    void setTexture(u32 sizeLog2, const u32* texels, u32 levels = 1) {
        u32 block = texturePage * 32, blocks[7] = {}, widths[7] = {};
        raster::beforeChange(block, 16384 - block);
        for (u32 i = 0; i < levels; i++) {
            const u32 size = 1u << sizeLog2 >> i, width64 = std::max(size / 64, 1u);
            blocks[i] = block;
            widths[i] = width64;
            for (u32 y = 0; y < size; y++)
                for (u32 x = 0; x < size; x++)
                    std::memcpy(gs::memory() + gs::pixelPlace(gs::CT32, block, width64, x, y) / 2, texels++,
                                4);
            block += std::max(size * size / 64, 32u);
        }
        gs::stampDrawn(texturePage * 32, block - texturePage * 32);
        const auto place = [&](int i) { return u64(blocks[i]) | u64(widths[i]) << 14; };
        state.context.tex0 = gs::tex0(blocks[0], widths[0], gs::CT32, sizeLog2, sizeLog2, 0);
        state.context.tex1 = (levels - 1) << 2;
        state.context.miptbp1 = place(1) | place(2) << 20 | place(3) << 40;
        state.context.miptbp2 = place(4) | place(5) << 20 | place(6) << 40;
        changed();
    }

    u32 pixel(u32 x, u32 y) const { return read(pixelFormat, 0, x, y); }
    u32 depth(u32 x, u32 y) const { return read(zFormat, depthPage * 32, x, y); }

    void rectangle(i32 left, i32 top, i32 right, i32 bottom, u32 colour, u32 z = 0) const {
        const gs::Vertex corners[2] = {vertex(left * 16, top * 16, colour, z),
                                       vertex(right * 16, bottom * 16, colour, z)};
        raster::draw(state, raster::Primitive::Sprite, corners);
    }

    static gs::Vertex vertex(i32 x, i32 y, u32 colour, u32 z = 0) {
        gs::Vertex v = {};
        v.x = u16(x);
        v.y = u16(y);
        v.z = z;
        v.r = u8(colour), v.g = u8(colour >> 8), v.b = u8(colour >> 16), v.a = u8(colour >> 24);
        v.q = 1;
        return v;
    }

private:
    static constexpr u32 depthPage = 128, texturePage = 256;
    u32 pixelFormat, zFormat, width;

    static u32 bytes(u32 format) { return (format & 15) == 2 || (format & 15) == 10 ? 2 : 4; }
    u32 read(u32 format, u32 block, u32 x, u32 y) const {
        raster::finish();
        u32 value = 0;
        std::memcpy(&value, gs::memory() + gs::pixelPlace(format, block, width, x, y) / 2, bytes(format));
        return value;
    }
    void fill(u32 format, u32 block, u32 value) const {
        for (u32 y = 0; y < 512; y++)
            for (u32 x = 0; x < width * 64; x++)
                std::memcpy(gs::memory() + gs::pixelPlace(format, block, width, x, y) / 2, &value,
                            bytes(format));
    }
};

}  // namespace platform::testing
