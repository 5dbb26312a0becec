#pragma once

#include <list>

#include "platform/gfx/gs_texture.h"
#include "platform/host_heap.h"

namespace platform::gs {

// Decoded copies of textures. What was not used longest goes first when they take too much memory.
class TextureStore {
public:
    struct Copy {
        u64 key = 0;
        u64 batch = 0;           // the last one that used it
        DecodedTexture texture;  // its contents are 0 while it shows nothing
        HostVector<TexelPair> texels;
    };

    // A copy with this key, which may be new or show other contents: then it is to be decoded. Copies that
    // waiting primitives use stay as they are.
    Copy& take(u64 key, u64 contents);
    void resize(Copy& copy, size_t texels);
    void hold(Copy& copy) { copy.batch = batch; }
    void release() { batch++; }  // no copy is in use any more

    size_t bytes() const { return total; }

private:
    static constexpr size_t limit = 192 << 20;

    using Copies = std::list<Copy, HostAllocator<Copy>>;  // the one used last first
    Copies copies;
    HostMap<u64, Copies::iterator> byKey;
    u64 batch = 1;
    size_t total = 0;

    static size_t sizeOf(const Copy& copy) {
        return sizeof(Copy) + 64 + copy.texels.capacity() * sizeof(TexelPair);
    }
};

}  // namespace platform::gs
