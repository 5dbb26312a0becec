#pragma once

#include "platform/gfx/raster/painter.h"

namespace platform::raster {

// A small picture that is drawn from scratch and then used as a texture: the tread of a tyre with its dirt,
// for one wheel after another. Drawing each picture into memory would interrupt the frame's batch twice. So
// its sprites wait here instead, and the result is kept by its hash (memoisation): most pictures come again
// in the next frame. Drawing memory gets the picture only when something else needs it there.
class Composition {
public:
    static constexpr i32 maxSide = 128;  // pixels

    // Whether a sprite with this box replaces all that a small target held.
    static bool startsWith(const Target& target, const Paint& paint, const Box& box);
    static u32 blocksOf(const Target& target, const Paint& paint);  // starting at the target's page
    void start(const Target& next, const Paint& paint);

    bool goesOnWith(const Target& next, const Paint& paint) const;
    // `texture` is the hash of the contents of the paint's texture, which must stay until the next release.
    void add(const gs::DrawState& state, const Paint& paint, u64 texture, const gs::Vertex* corners);

    // The picture as a texture, which stays until the next release. Null when `state` selects another
    // texture, or there is no room to keep the picture.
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
        u64 period;  // the period after its last use; 0: never used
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
    u64 hash = 0;        // of all that decides the pixels
    Layer layers[maxLayers] = {};

    u64 period = 0;  // counts releases
    u64 resultHashes[maxResults] = {};
    Result results[maxResults] = {};
};

}  // namespace platform::raster
