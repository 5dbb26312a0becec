#pragma once

#include <initializer_list>
#include <memory>
#include <span>
#include <vector>

#include "render/textures/vram_manager.h"

namespace corvanta {

class SpadStream;
class Texture;

// The part of drawing memory through which textures stream. One half fills up while the frame binds textures;
// when it is full its uploads become a segment of the upload list, and the other half takes over. A mark in
// the master chain has the segment sent when the drawing before it is done. Only one thread may use it at a
// time.
class TextureCache {
public:
    TextureCache() { queued.reserve(100); }

    void SetMemory(std::unique_ptr<VramRegion> block);
    bool Fits(const Texture& t) const;  // into either half while that is empty; true without memory

    // These give textures a place; those of a list are in the same half. Null textures are ignored.
    void MakeResident(Texture* t) { MakeResidentList({t}); }
    void MakeResidentToStream(SpadStream& stream, Texture* t) { MakeResidentListToStream(stream, {t}); }
    void MakeResidentList(std::initializer_list<Texture*> textures);
    void MakeResidentListToStream(SpadStream& stream, std::initializer_list<Texture*> textures);
    void Forget(Texture& t);  // drops the texture's upload

    void FlushFrame();  // writes the uploads of the frame's last textures
    void FlushAll();    // writes all uploads in mid-frame; two marks send the two segments

    size_t QueuedTextures() const { return queued.size(); }
    u32 Uploads() const { return uploads; }  // textures uploaded so far

private:
    struct Half {
        u32 base = 0, end = 0;  // bytes in drawing memory
    };

    bool place(std::span<Texture* const> textures);  // true: a half was flushed, and a mark is due
    void flush();

    std::unique_ptr<VramRegion> memory;
    Half halves[2];
    u32 current = 0;
    u32 next = 0;                  // first free byte of the current half
    std::vector<Texture*> queued;  // the textures in the current half
    u32 uploads = 0;
};

}  // namespace corvanta
