#include "render/textures/vram_manager.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace corvanta {

namespace {

struct FreeRegion {
    u32 start, size;  // bytes
    PixelStorageMode kind;

    u32 end() const { return start + size; }
    bool contains(const FreeRegion& other) const { return start <= other.start && other.end() <= end(); }
};

std::vector<FreeRegion> regions;

// Whether a region is only part of its 32-bit words: the colour bits of a freed 24-bit buffer, or the unused
// bits above such a buffer's colours (a hole).
bool isPartOfWords(PixelStorageMode kind) { return kind == VRAM_PSMCT24 || kind >= VRAM_PSMT8H; }

bool accepts(PixelStorageMode kind, PixelFormat format) {
    switch (kind) {
        case VRAM_PSMCT24:
            return format == VRAM_PFCB24 || format == VRAM_PFZB24;
        case VRAM_PSMT8H:
            return format == VRAM_PFCB8 || format == VRAM_PFCB4;
        case VRAM_PSMT4HL:
        case VRAM_PSMT4HH:
            return format == VRAM_PFCB4;
        default:
            return true;
    }
}

u32 bytesNeeded(u32 pixels, PixelFormat format, PixelStorageMode kind) {
    static constexpr u8 halfBytes[] = {8, 8, 4, 4, 2, 1, 8, 8, 4, 4};
    return isPartOfWords(kind) ? 4 * pixels : pixels * halfBytes[format] / 2;
}

PixelStorageMode kindOfBlock(PixelFormat format, PixelStorageMode memory) {
    static constexpr PixelStorageMode kinds[] = {VRAM_PSMCT32, VRAM_PSMCT24, VRAM_PSMCT16, VRAM_PSMCT16S,
                                                 VRAM_PSMT8,   VRAM_PSMT4,   VRAM_PSMZ32,  VRAM_PSMZ24,
                                                 VRAM_PSMZ16,  VRAM_PSMZ16S};
    if (memory < VRAM_PSMT8H)
        return kinds[format];
    return memory == VRAM_PSMT8H && format == VRAM_PFCB4 ? VRAM_PSMT4HH : memory;
}

// Takes the region's first bytes for a block. Bits of its words that the block leaves free become a hole.
std::unique_ptr<VramRegion> split(size_t index, PixelFormat format, u32 bytes) {
    const FreeRegion from = regions[index];
    regions[index].start += bytes;
    regions[index].size -= bytes;

    auto block = std::make_unique<VramRegion>();
    block->start = from.start;
    block->size = bytes;
    block->kind = kindOfBlock(format, from.kind);
    if (from.kind == VRAM_PSMCT32 && (format == VRAM_PFCB24 || format == VRAM_PFZB24))
        regions.push_back({from.start, bytes, VRAM_PSMT8H});
    if (from.kind == VRAM_PSMT8H && format == VRAM_PFCB4)
        regions.push_back({from.start, bytes, VRAM_PSMT4HL});
    return block;
}

bool mergeNeighbours() {
    for (FreeRegion& a : regions)
        for (FreeRegion& b : regions)
            if (a.kind == b.kind && a.end() == b.start) {
                a.size += b.size;
                b.size = 0;
                return true;
            }
    return false;
}

// The kind that two free parts of the same words form together, if they do.
std::optional<PixelStorageMode> join(PixelStorageMode a, PixelStorageMode b) {
    const auto [low, high] = std::minmax(a, b);
    if (low == VRAM_PSMCT24 && high == VRAM_PSMT8H)
        return VRAM_PSMCT32;
    if (low == VRAM_PSMT4HL && high == VRAM_PSMT4HH)
        return VRAM_PSMT8H;
    return std::nullopt;
}

bool mergeOverlays() {
    for (FreeRegion& outer : regions)
        for (FreeRegion& inner : regions) {
            const std::optional<PixelStorageMode> both = join(outer.kind, inner.kind);
            if (!both || !outer.contains(inner))
                continue;
            const FreeRegion behind{inner.end(), outer.end() - inner.end(), outer.kind};
            outer.size = inner.start - outer.start;
            inner.kind = *both;
            regions.push_back(behind);
            return true;
        }
    return false;
}

void cleanUp() {
    do
        std::erase_if(regions, [](const FreeRegion& region) { return region.size == 0; });
    while (mergeNeighbours() || mergeOverlays());
}

}  // namespace

u32 GsFormat(PixelStorageMode kind) {
    using namespace platform::gs;
    static constexpr u8 codes[] = {CT32, Z32, CT24, Z24, CT16, Z16, CT16S, Z16S, T8, T4, T8H, T4HL, T4HH};
    return codes[kind];
}

void VramManager::Reset() { regions = {{0, platform::gs::memorySize, VRAM_PSMCT32}}; }

std::unique_ptr<VramRegion> VramManager::Allocate(u32 width, u32 height, PixelFormat format) {
    // Holes over buffers first, then what freed 24-bit buffers have left, and plain memory last.
    std::stable_sort(regions.begin(), regions.end(),
                     [](const FreeRegion& a, const FreeRegion& b) { return a.kind > b.kind; });
    for (size_t i = 0; i < regions.size(); i++) {
        const u32 bytes = bytesNeeded(width * height, format, regions[i].kind);
        if (!accepts(regions[i].kind, format) || regions[i].size < bytes)
            continue;
        std::unique_ptr<VramRegion> block = split(i, format, bytes);
        block->width = width;
        block->height = height;
        cleanUp();
        return block;
    }
    return nullptr;
}

void VramManager::Free(std::unique_ptr<VramRegion> block) {
    if (!block)
        return;
    const PixelStorageMode kind = block->kind == VRAM_PSMZ24   ? VRAM_PSMCT24
                                  : isPartOfWords(block->kind) ? block->kind
                                                               : VRAM_PSMCT32;
    regions.push_back({block->start, block->size, kind});
    cleanUp();
}

std::unique_ptr<VramRegion> VramManager::TakeLargest() {
    const auto sizeForColours = [](const FreeRegion& region) {
        return accepts(region.kind, VRAM_PFCB32) ? region.size : 0;
    };
    const auto largest = std::max_element(
        regions.begin(), regions.end(),
        [&](const FreeRegion& a, const FreeRegion& b) { return sizeForColours(a) < sizeForColours(b); });
    if (largest == regions.end() || sizeForColours(*largest) == 0)
        return nullptr;
    std::unique_ptr<VramRegion> block = split(size_t(largest - regions.begin()), VRAM_PFCB32, largest->size);
    cleanUp();
    return block;
}

}  // namespace corvanta
