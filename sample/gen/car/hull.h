#pragma once

#include <vector>

#include "core/maths/vector.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {

// A body along z, made of rounded cross-sections with a smooth skin between them. It is the right half;
// the left one mirrors it.
class Hull {
public:
    explicit Hull(const Table& crossSections);

    // v runs round the section, from the middle of the bottom (0) over the outside to the middle of the
    // top (1). The lower corner lies between the first two of these places, the upper between the others.
    static constexpr f32 places[] = {0.18f, 0.36f, 0.58f, 0.8f};
    v4f point(f32 z, f32 v) const;

    f32 placeAt(f32 z, f32 x) const;  // the v on top at this distance from the middle

private:
    enum { Inner, Outer, Bottom, Top, UpperCorner, LowerCorner, Foot, Count };
    struct Section {
        f32 z;
        f32 value[Count];
    };
    Section at(f32 z) const;

    std::vector<Section> sections;  // z falls
};

}  // namespace corvanta::samplegen
