#include "render/textures/image_texture.h"

#include <algorithm>
#include <cstring>

#include "core/streams/stored_values.h"
#include "platform/graphics.h"
#include "platform/gs_values.h"
#include "platform/memory.h"
#include "render/packets/upload_list.h"
#include "render/textures/mip_file.h"

namespace corvanta {

namespace dma = platform::dma;
namespace gif = platform::gif;
namespace gs = platform::gs;

namespace {

// The header of a ".pct" file. The transfers of the levels and of the colour table follow, each with its
// data.
#pragma pack(push, 1)
struct PreparedHeader {
    TextureDesc desc;
    u16 blockOffset[9];
    u8 levelBpp[7];
    u64 bitbltbuf[9];
    u32 quadwords[9];  // of each transfer

    int transfers() const { return desc.maxLevel + 1 + (desc.bpp <= 8); }
};
#pragma pack(pop)
static_assert(sizeof(PreparedHeader) == 141);

// Whether the packets of a transfer send its data and nothing else.
bool isSound(const Quadword* head, u32 quadwords) {
    const u64 tag = head[3].half[0];
    return head[0].half[1] == gs::TRXPOS && head[1].half[1] == gs::TRXREG && head[2].half[1] == gs::TRXDIR &&
           gif::Tag::loops.of(tag) == quadwords && gif::Tag::format.of(tag) >= 2;
}

void setRegister(Quadword& pair, u32 number, u64 value) {
    pair.half[0] = value;
    pair.half[1] = number;
}

}  // namespace

ImageTexture::ImageTexture(const TextureDesc& description, const TextureSettings& sampling,
                           const TextureData& picture, UploadCallback uploadCallback, void* argument)
    : Texture(description, sampling), data(picture), callback(uploadCallback), callbackArgument(argument) {
    makeTransfers(false);
}

int ImageTexture::PrepareUpload() {
    if (!data.level[0])
        return 8;
    makeTransfers(true);
    data = {};
    return 1;
}

void ImageTexture::makeTransfers(bool copyData) {
    transfers.clear();
    packets.clear();
    if (!data.level[0])
        return;
    if (copyData)
        packets.reserve(SizeInBlocks() * 16 + (desc.maxLevel + 2) * headQuadwords);
    for (int i = 0; i <= desc.maxLevel; i++) {
        const u32 bpp = data.levelBpp[i] ? data.levelBpp[i] : desc.bpp;
        const PictureSize sent = GetTransferSize(desc.width >> i, desc.height >> i, desc.bpp, int(bpp));
        addTransfers(blockOffset[i], bpp, u32(sent.width), u32(sent.height), data.level[i], copyData);
    }
    if (!data.clut)
        return;
    const bool large = desc.bpp == 8;
    addTransfers(blockOffset[desc.maxLevel + 1], desc.clutBpp, large ? 16 : 8, large ? 16 : 2, data.clut,
                 copyData);
}

// Adds one transfer, or several one below the other when the data is longer than a tag can count.
void ImageTexture::addTransfers(u32 block, u32 bpp, u32 width, u32 height, const void* from, bool copyData) {
    const u32 format = PsmForBpp(bpp), rowBits = width * bpp;
    const u32 mostRows = gif::maxImageQuadwords * 128 / rowBits & ~31u;  // whole quadwords
    for (u32 y = 0; y < height; y += mostRows) {
        const u32 rows = std::min(mostRows, height - y), bytes = rowBits * rows / 8;
        const u8* const source = static_cast<const u8*>(from) + y * rowBits / 8;
        const u32 head = u32(packets.size()), quadwords = (bytes + 15) / 16;
        transfers.push_back({gs::bitbltbuf(block, gs::bufferWidth64(format, width), format), head, quadwords,
                             copyData ? nullptr : source});

        packets.resize(head + headQuadwords + (copyData ? quadwords : 0));
        setRegister(packets[head], gs::TRXPOS, gs::trxpos(0, y));
        setRegister(packets[head + 1], gs::TRXREG, gs::trxreg(width, rows));
        setRegister(packets[head + 2], gs::TRXDIR, 0);
        packets[head + 3].half[0] = gif::imageTag(quadwords);
        packets[head + 3].half[1] = 0;
        if (copyData) {
            std::memcpy(packets.data() + head + headQuadwords, source, bytes);
            nameData(transfers.back());
        }
    }
}

void ImageTexture::nameData(const Transfer& transfer) {
    Quadword* const tag = &packets[transfer.head + headQuadwords - 1];
    tag->half[1] = platform::graphics::pictureName(tag + 1, transfer.quadwords);
}

std::unique_ptr<ImageTexture> ImageTexture::ReadPrepared(Input& stream) {
    PreparedHeader header;
    if (stream.read(&header, sizeof header) != sizeof header)
        return nullptr;
    const TextureDesc& desc = header.desc;
    if (desc.maxLevel > 6 || desc.width < 1 || desc.width > 1024 || desc.height < 1 || desc.height > 1024)
        return nullptr;
    const u32 count = u32(header.transfers());
    const u32 quadwords = 16 * header.blockOffset[desc.maxLevel + 2] + headQuadwords * count;
    if (u32(stream.remaining()) / 16 < quadwords)
        return nullptr;

    auto texture = std::make_unique<ImageTexture>(desc, TextureSettings(), TextureData());
    std::vector<Quadword>& packets = texture->packets;
    packets.resize(quadwords);
    if (stream.read(packets.data(), int(quadwords * 16)) != int(quadwords * 16))
        return nullptr;
    for (u32 i = 0, next = 0; i < count; i++) {
        const u32 length = header.quadwords[i];
        if (length < headQuadwords || length > quadwords - next ||
            !isSound(&packets[next], length - headQuadwords))
            return nullptr;
        texture->transfers.push_back({header.bitbltbuf[i], next, length - headQuadwords, nullptr});
        texture->nameData(texture->transfers.back());
        next += length;
    }
    std::copy_n(header.blockOffset, 9, texture->blockOffset);
    return texture;
}

std::string ImageTexture::WritePrepared() const {
    PreparedHeader header{};
    header.desc = desc;
    std::memcpy(header.blockOffset, blockOffset, sizeof blockOffset);
    std::vector<Quadword> sent = packets;
    for (size_t i = 0; i < transfers.size(); i++) {
        sent[transfers[i].head + headQuadwords - 1].half[1] = 0;  // names aren't part of the file
        header.bitbltbuf[i] = transfers[i].bitbltbuf;
        header.quadwords[i] = headQuadwords + transfers[i].quadwords;
        if (i <= desc.maxLevel)
            header.levelBpp[i] = gs::BitBltBuf::format.of(transfers[i].bitbltbuf) == gs::CT32 ? 32 : desc.bpp;
    }
    std::string file = bytesOf(header);
    file.append(reinterpret_cast<const char*>(sent.data()), sent.size() * sizeof(Quadword));
    file.resize(sizeof header + (16 * SizeInBlocks() + headQuadwords * transfers.size()) * sizeof(Quadword));
    return file;
}

void ImageTexture::WriteUpload(UploadList& to) const {
    if (callback) {
        callback(*this, to, callbackArgument);
        return;
    }
    const u64 place = gs::bitbltbuf(gsAddress / 256, 0, 0);
    for (const Transfer& transfer : transfers) {
        const u32 head = platform::memory::toDevice(&packets[transfer.head]);
        Quadword* const packet = to.Append(transfer.callersData ? 5 : 4);
        packet[0] = dma::tag(dma::cnt | 2);
        packet[1].half[0] = gif::registersTag(4, false);
        packet[1].half[1] = gif::addressAndData;
        setRegister(packet[2], gs::BITBLTBUF, place + transfer.bitbltbuf);
        packet[3] = dma::tag(dma::ref | headQuadwords, head);
        if (transfer.callersData)
            packet[4] =
                dma::tag(dma::ref | transfer.quadwords, platform::memory::toDevice(transfer.callersData));
        else
            packet[3].word[0] += transfer.quadwords;
    }
}

}  // namespace corvanta
