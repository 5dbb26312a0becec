#include "platform/gfx/texture_store.h"

#include "platform/gfx/contents_hash.h"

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
        total += sizeOf(copies.front());
        byKey.emplace(key, copies.begin());
    } else {
        copies.splice(copies.begin(), copies, found->second);
    }
    copies.front().batch = batch;
    return copies.front();
}

void TextureStore::resize(Copy& copy, size_t texels) {
    total -= sizeOf(copy);
    copy.texels.resize(texels);
    total += sizeOf(copy);
    while (total > limit && copies.back().batch != batch) {
        total -= sizeOf(copies.back());
        byKey.erase(copies.back().key);
        copies.pop_back();
    }
}

}  // namespace platform::gs
