#pragma once

#include <list>
#include <span>

#include "platform/first_fit.h"
#include "platform/gfx/gs_texture.h"
#include "platform/host_heap.h"

namespace platform::gs {

// Decoded copies of textures, in an arena of their own. When it is full, the least recently used one goes
// first.
class TextureStore {
public:
    struct Copy {
        u64 key = 0;
        u64 batch = 0;           // the last one that used it
        DecodedTexture texture;  // its contents are 0 while it shows nothing
        std::span<TexelPair> texels;
    };

    // A copy with this key. It may be new or have other contents; then the caller must decode it. Copies that
    // waiting primitives use stay as they are.
    Copy& take(u64 key, u64 contents);
    bool resize(Copy& copy, size_t texels);  // false: the copies in use leave no room
    void hold(Copy& copy) { copy.batch = batch; }
    void release() { batch++; }  // no copy is in use any more

    size_t bytes() const { return total; }

private:
    // In bytes. The limit is exceeded only while all other copies are in use.
    static constexpr size_t limit = 48 << 20, arenaSize = size_t(2) << 30;

    using Copies = std::list<Copy, HostAllocator<Copy>>;  // the most recently used one first
    Copies copies;
    HostMap<u64, Copies::iterator> byKey;
    u64 batch = 1;
    size_t total = 0;

    u8* arena = nullptr;
    FirstFit places{0, arenaSize};

    void freeTexels(Copy& copy);
    bool dropOldest();  // false: it is in use
};

}  // namespace platform::gs
