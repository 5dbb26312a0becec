#pragma once

#include <deque>
#include <memory>

#include "core/streams/memory_streams.h"
#include "platform/graphics.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"
#include "render/textures/texture_pool.h"
#include "tests/support/chain_fixture.h"

namespace corvanta {

// Draws textures into a target of 512 x 512 pixels at the start of drawing memory.
class TextureTest : public ChainTest {
protected:
    static constexpr u32 targetBytes = 0x100000;

    void SetUp() override {
        ChainTest::SetUp();
        Renderer::uploads.Alloc(12800);
        Renderer::textureManager = new TextureManager;
        textures = Renderer::textureManager;
        giveMemory(platform::gs::memorySize - targetBytes);
        beginFrame();
    }

    void giveMemory(u32 bytes) {
        auto region = std::make_unique<VramRegion>();
        region->start = targetBytes;
        region->size = bytes;
        textures->SetMemory(std::move(region));
    }

    // A file on the test's disc; its bytes stay where they are.
    template <class Bytes>
    void addFile(const char* name, const Bytes& bytes) {
        const std::string& kept = contents.emplace_back(bytes.begin(), bytes.end());
        files.push_back(std::make_unique<InputMemSource>(name, kept.data(), int(kept.size()), "disc"));
    }

    static void beginFrame() {
        EmitSyncMarker();
        GsChunkWriter chunk;
        chunk.Set(gs::FRAME_1, gs::frame(0, 8, gs::CT32));
        chunk.Set(gs::ZBUF_1, gs::zbufMasked);
        chunk.Set(gs::XYOFFSET_1, 0);
        chunk.Set(gs::SCISSOR_1, gs::scissor(0, 511, 0, 511));
        chunk.Set(gs::TEST_1, gs::depthAlways);
        chunk.Set(gs::TEXA, 0x8000000080);
    }

    // Draws the texture in force, one pixel for each texel of the level.
    static void draw(u32 x, u32 y, u32 width, u32 height, u32 level = 0) {
        const auto texel = [&](u32 position) {
            return gs::fixed4(i32(position << level)) + 8 * (1 << level);
        };
        GsChunkWriter chunk;
        chunk.Set(gs::PRIM, gs::prim(gs::sprite, false, true, false, false, false, true, 0));
        chunk.Set(gs::RGBAQ, gs::rgbaq(0x80808080));
        chunk.Set(gs::UV, gs::uv(texel(0), texel(0)));
        chunk.Set(gs::XYZ2, gs::xyz2(gs::fixed4(i32(x)), gs::fixed4(i32(y)), 0));
        chunk.Set(gs::UV, gs::uv(texel(width), texel(height)));
        chunk.Set(gs::XYZ2, gs::xyz2(gs::fixed4(i32(x + width)), gs::fixed4(i32(y + height)), 0));
    }

    static std::vector<u32> pixels(u32 x, u32 y, u32 width, u32 height) {
        std::vector<u32> read(width * height);
        platform::graphics::readImage(0, 8, gs::CT32, x, y, width, height, read.data());
        return read;
    }

    // Texels as they are, at level lodBias / 16.
    static constexpr TextureSettings plain{0, 2, 1, 1, 0, 3};

    TextureManager* textures = nullptr;

private:
    std::deque<std::string> contents;
    std::vector<std::unique_ptr<InputMemSource>> files;
};

}  // namespace corvanta
