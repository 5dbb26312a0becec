#pragma once

#include "platform/host_heap.h"
#include "platform/types.h"

namespace platform {

// Scales pictures of 4 bytes a pixel and mixes neighbours (bilinear), byte by byte.
class Scaler {
public:
    struct Size {
        i32 width, height;
        bool operator==(const Size&) const = default;
    };
    // `pitch` is the distance between the target's lines, in pixels.
    void scale(const u32* picture, Size size, u32* target, Size targetSize, i32 pitch);

private:
    // A place between two neighbours: the number of the first, and the share of the second.
    struct Place {
        i32 first, share;
        Place(i32 target, i32 targetLength, i32 length);
    };

    void widen(const u32* line, u32* wide) const;

    Size from{}, to{};
    HostVector<Place> columns;
    HostVector<u32> lines[2];  // of the picture, as wide as the target
};

}  // namespace platform
