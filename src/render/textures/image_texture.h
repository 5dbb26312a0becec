#pragma once

#include <memory>
#include <string>
#include <vector>

#include "render/textures/texture.h"

namespace corvanta {

class Input;

// Where the data of a texture is, in the form in which it is sent.
struct TextureData {
    const void* level[7] = {};  // the largest first; all null for a texture that is only drawn into
    const void* clut = nullptr;
    u8 levelBpp[7] = {};  // bits per pixel in which a level is sent; 0 for the texture's own
};

// A texture with a picture. Its data is sent from where the caller keeps it, until PrepareUpload makes a
// copy.
class ImageTexture : public Texture {
public:
    // Writes packets that copy the texture to its gsAddress.
    using UploadCallback = void (*)(const ImageTexture& t, UploadList& to, void* argument);

    ImageTexture(const TextureDesc& description, const TextureSettings& sampling, const TextureData& picture,
                 UploadCallback uploadCallback = nullptr, void* argument = nullptr);

    // Reads a ".pct" file, which holds a picture with everything that its upload needs. Null when it is
    // damaged.
    static std::unique_ptr<ImageTexture> ReadPrepared(Input& stream);
    // Returns the bytes of a ".pct" file. Call it after PrepareUpload; a level can have at most 512 KB.
    std::string WritePrepared() const;

    bool IsRenderTarget() const override { return false; }
    int PrepareUpload() override;  // 1, or 8 without data
    void WriteUpload(UploadList& to) const override;

private:
    // Part of a level, or the colour table. Three registers and a tag precede the data.
    struct Transfer {
        u64 bitbltbuf;            // relative to the texture's own address
        u32 head;                 // index in packets
        u32 quadwords;            // of data
        const void* callersData;  // null: the data follows the head
    };
    static constexpr u32 headQuadwords = 4;

    void makeTransfers(bool copyData);
    void addTransfers(u32 block, u32 bpp, u32 width, u32 height, const void* from, bool copyData);
    void nameData(const Transfer& transfer);  // lets the platform recognise the data

    TextureData data;
    std::vector<Transfer> transfers;
    std::vector<Quadword> packets;
    UploadCallback callback;
    void* callbackArgument;
};

}  // namespace corvanta
