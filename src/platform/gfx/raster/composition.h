#pragma once

#include "platform/gfx/raster/painter.h"

namespace platform::raster {

// A small picture that is drawn anew from its first sprite on, and then serves as a texture: the tread of a
// tyre with its dirt, for one wheel after the other. Drawing each into memory would stop the frame's batch
// twice. So its sprites wait here instead, and what they give is kept by their hash (memoisation): most come
// again in the next frame. Drawing memory gets the picture only when somebody else asks for it.
class Composition {
public:
    static constexpr i32 maxSide = 128;  // pixels

    // Whether a sprite with this box leaves nothing of what a small target held.
    static bool startsWith(const Target& target, const Paint& paint, const Box& box);
    static u32 blocksOf(const Target& target, const Paint& paint);  // from the target's page on
    void start(const Target& next, const Paint& paint);

    bool goesOnWith(const Target& next, const Paint& paint) const;
    // `texture` tells the contents of the paint's, which has to stay until the next release.
    void add(const gs::DrawState& state, const Paint& paint, u64 texture, const gs::Vertex* corners);

    // The picture as the texture in force, which stays until the next release. Null: that is another one, or
    // there is no room to keep it.
    const gs::DecodedTexture* asTexture(const gs::DrawState& state);
    void release() { period++; }

    bool covers(u32 firstBlock, u32 count) const;
    void store();  // into drawing memory; nothing waits afterwards

private:
    static constexpr u32 maxLayers = 8, maxResults = 192;

    struct Layer {
        Paint paint;
        gs::Vertex corners[2];
    };
    struct Result {
        u64 period;  // the one after its last use; 0 never used
        gs::DecodedTexture texture;
        gs::TexelPair pairs[gs::TexelPairs::sizeFor(maxSide, maxSide)];
    };

    bool isSameArea(const Target& next, const Paint& paint) const;
    Result* findResult();
    Result* makeResult();
    void drawLayers(Tile& tile) const;
    template <class F>
    void forPixels(const Tile& tile, F&& visit) const;

    Target target;
    i32 width = 0, height = 0;
    u32 blocks = 0;
    u32 layerCount = 0;  // 0: nothing waits
    u64 hash = 0;        // of all that decides about the pixels
    Layer layers[maxLayers] = {};

    u64 period = 0;  // counts releases
    u64 resultHashes[maxResults] = {};
    Result results[maxResults] = {};
};

}  // namespace platform::raster
