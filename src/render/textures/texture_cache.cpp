#include "render/textures/texture_cache.h"

#include <algorithm>
#include <atomic>
#include <cassert>

#include "render/packets/master_chain.h"
#include "render/renderer.h"
#include "render/textures/texture.h"

namespace corvanta {

namespace {

using gs::blockBytes, gs::pageBytes;

constexpr u32 roundUp(u32 address, u32 unit) { return (address + unit - 1) / unit * unit; }

u32 startFor(const Texture& t, u32 address) {
    return t.desc.pageAligned ? roundUp(address, pageBytes) : address;
}
u32 endFor(const Texture& t, u32 address) { return startFor(t, address) + t.SizeInBlocks() * blockBytes; }

class OneThread {
public:
    OneThread() {
        [[maybe_unused]] const bool taken = busy.exchange(true);
        assert(!taken && "two threads use the texture cache");
    }
    ~OneThread() { busy = false; }
    OneThread(const OneThread&) = delete;
    OneThread& operator=(const OneThread&) = delete;

private:
    static inline constinit std::atomic<bool> busy = false;
};

}  // namespace

void TextureCache::SetMemory(std::unique_ptr<VramRegion> block) {
    memory = std::move(block);
    const u32 size = memory->size / 2;
    for (u32 i = 0; i < 2; i++) {
        const u32 start = memory->start + i * size;
        halves[i].base = roundUp(start, blockBytes);
        halves[i].end = (start + size) / blockBytes * blockBytes;
    }
    next = halves[current].base;
}

bool TextureCache::Fits(const Texture& t) const {
    const auto fitsInto = [&](const Half& half) { return endFor(t, half.base) <= half.end; };
    return !memory || std::all_of(halves, halves + 2, fitsInto);
}

bool TextureCache::place(std::span<Texture* const> textures) {
    const OneThread guard;
    const auto isWaiting = [](const Texture* t) { return t && t->gsAddress == Texture::notResident; };
    u32 end = next;
    for (const Texture* t : textures)
        if (isWaiting(t))
            end = endFor(*t, end);
    const bool full = end > halves[current].end;
    if (full)
        flush();

    for (Texture* t : textures) {
        if (!isWaiting(t) || endFor(*t, next) > halves[current].end)
            continue;
        t->gsAddress = startFor(*t, next);
        next = endFor(*t, next);
        t->Relocate();
        queued.push_back(t);
    }
    return full;
}

void TextureCache::MakeResidentList(std::initializer_list<Texture*> textures) {
    if (place(textures))
        EmitSyncMarker();
}

void TextureCache::MakeResidentListToStream(SpadStream& stream, std::initializer_list<Texture*> textures) {
    if (place(textures))
        EmitSyncMarkerToStream(stream);
}

void TextureCache::Forget(Texture& t) {
    if (std::erase(queued, &t))
        t.gsAddress = Texture::notResident;
}

// Ends the current half's segment and goes on in the other half.
void TextureCache::flush() {
    for (Texture* t : queued) {
        t->WriteUpload(Renderer::uploads);
        t->gsAddress = Texture::notResident;
    }
    uploads += u32(queued.size());
    queued.clear();
    Renderer::uploads.EndSegment();
    current ^= 1;
    next = halves[current].base;
}

void TextureCache::FlushFrame() {
    const OneThread guard;
    flush();
}

void TextureCache::FlushAll() {
    const OneThread guard;
    flush();
    Renderer::uploads.EndSegment();
}

}  // namespace corvanta
