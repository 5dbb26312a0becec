#pragma once

#include "platform/packets.h"

namespace corvanta {

class SpadStream;
class UploadList;

// Stored unchanged in prepared texture files.
struct TextureDesc {
    u8 sizeLog2 = 0;      // of the width in bits 0-3, of the height in bits 4-7
    u8 bpp = 0;           // 4, 8, 16, 24 or 32
    u8 maxLevel : 5 = 0;  // levels minus one
    u8 empty : 1 = 0;     // made without image data
    u8 translucent : 1 = 0;
    u8 pageAligned : 1 = 0;  // can be drawn into
    u8 clutBpp = 0;
    u16 height = 0, width = 0;  // texels
};
static_assert(sizeof(TextureDesc) == 8);

struct TextureSettings {
    u32 magFilter = 1;  // 0 nearest, 1 linear
    u32 minFilter = 1;  // 0 to 5
    u32 function = 0;   // 0 modulate, 1 decal, 2 highlight, 3 highlight 2
    u32 lodMethod = 0;
    i32 lodBias = 0;
    u32 wrap = 3;  // bit 0 repeats in u, bit 1 in v
};

// A picture in main memory that is copied into drawing memory while it is needed.
class Texture {
public:
    static constexpr u32 notResident = 0xFFFFFFFF;

    Texture(const TextureDesc& description, const TextureSettings& sampling);
    virtual ~Texture();  // leaves the texture cache
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    virtual bool IsRenderTarget() const = 0;
    virtual int PrepareUpload() = 0;
    virtual void WriteUpload(UploadList&) const {}  // the packets that copy it to gsAddress

    // Makes it resident and sets its registers. A null texture is ignored.
    static void Bind(Texture* t);
    static void BindToStream(Texture* t, SpadStream& stream);

    void BuildRegisters() { WriteRegisters(registers, 0); }
    void WriteRegisters(Quadword* to, u32 context) const;  // the packet of its registers, for context 0 or 1
    void UpdateRegisters();                                // after a change of settings
    void Relocate();                                       // after a change of gsAddress

    // Whether the texture can be drawn into at its present place. It must begin on a page, or else drawing
    // would paint over others.
    bool IsDrawable() const;
    u64 Frame() const;             // the register that draws into it
    u64 Tex0(u32 function) const;  // the register that draws with it

    u32 SizeInBlocks() const { return blockOffset[desc.maxLevel + 2]; }  // with levels and colour table

    alignas(16) Quadword registers[8] = {};  // the packet that Bind copies
    TextureDesc desc;
    TextureSettings settings;
    u16 blockOffset[9] = {};      // of each level, of the colour table, and the whole size, in blocks
    u32 gsAddress = notResident;  // bytes
    u32 flags = 0;                // the cars' drawing modes

private:
    void computeBlockOffsets();
    u32 firstBlock() const;
    u64 miptbp(int firstLevel) const;
};

// A drawing target at a fixed place in drawing memory, seen as a texture.
class RenderTexture : public Texture {
public:
    RenderTexture(const TextureDesc& description, u32 address, const TextureSettings& sampling);

    bool IsRenderTarget() const override { return true; }
    int PrepareUpload() override { return 0; }
};

u32 PsmForBpp(u32 bits);

}  // namespace corvanta
