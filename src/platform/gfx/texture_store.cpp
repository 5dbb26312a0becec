#include "platform/gfx/texture_store.h"

#include "platform/gfx/contents_hash.h"
#include "platform/kernel/address_space.h"

namespace platform::gs {

TextureStore::Copy& TextureStore::take(u64 key, u64 contents) {
    auto found = byKey.find(key);
    while (found != byKey.end() && found->second->texture.contents != contents &&
           found->second->batch == batch) {
        key = mix(key, 1);
        found = byKey.find(key);
    }
    if (found == byKey.end()) {
        copies.emplace_front().key = key;
        byKey.emplace(key, copies.begin());
    } else {
        copies.splice(copies.begin(), copies, found->second);
    }
    copies.front().batch = batch;
    return copies.front();
}

bool TextureStore::resize(Copy& copy, size_t texels) {
    if (copy.texels.size() == texels)
        return true;
    if (!arena)
        arena = memory::reserveAddresses(arenaSize);
    freeTexels(copy);
    const size_t size = texels * sizeof(TexelPair);
    while (total + size > limit && dropOldest()) {
    }
    std::optional<size_t> start = places.take(size);
    while (start && *start + size > limit && dropOldest()) {
        places.release(*start);
        start = places.take(size);
    }
    if (!start)
        return false;
    copy.texels = {reinterpret_cast<TexelPair*>(arena + *start), texels};
    total += size;
    return true;
}

void TextureStore::freeTexels(Copy& copy) {
    if (copy.texels.empty())
        return;
    places.release(size_t(reinterpret_cast<u8*>(copy.texels.data()) - arena));
    total -= copy.texels.size_bytes();
    copy.texels = {};
    copy.texture.contents = 0;
}

bool TextureStore::dropOldest() {
    Copy& oldest = copies.back();
    if (oldest.batch == batch)
        return false;
    freeTexels(oldest);
    byKey.erase(oldest.key);
    copies.pop_back();
    return true;
}

}  // namespace platform::gs
