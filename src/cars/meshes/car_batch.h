#pragma once

#include <span>
#include <vector>

#include "core/maths/matrix.h"

namespace corvanta {

class Texture;

// One packet of one piece, ready to be drawn. Amounts count in 128ths.
struct CarBatchEntry {
    static constexpr f32 fullAmount = 128;

    // The changes to the batch's texture for this piece.
    struct Compose {
        bool operator==(const Compose&) const = default;

        Texture* alloy = nullptr;  // drawn instead of the batch's texture
        u8 dirt = 0, grass = 0, blisters = 0;
        u8 brakeLight = 0;
    };

    const Quadword* packet = nullptr;
    const Matrix* matrix = nullptr;
    u8 alpha = 0, reflection = 0, intensity = 0;
    bool needsClipping = false;
    bool viewerInside = false;
    Compose compose;
};

// All that the cars of one pass draw with one texture and one set of part flags.
class CarBatch {
public:
    CarBatch(Texture* batchTexture, u32 flags, int capacity);

    void Clear() { count = 0; }
    void Add(const CarBatchEntry& entry);  // dropped when the batch is full

    // A blended batch is filled from the back, so its entries are drawn last first.
    std::span<const CarBatchEntry> Entries() const;
    int Capacity() const { return int(entries.size()); }

    Texture* const texture;  // may be null
    const u32 packetFlags;   // as in LodPart
    const bool blended;      // drawn after the others, without depth pass and reflection
    const bool reflective;

private:
    std::vector<CarBatchEntry> entries;
    size_t count = 0;
};

}  // namespace corvanta
