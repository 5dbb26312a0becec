#pragma once

#include <functional>

#include "core/maths/easing.h"
#include "sample/gen/people/rig.h"

namespace corvanta::samplegen::people {

// Where something is at each time of a timeline.
using Place = std::function<Matrix(f32 seconds)>;

Place fixedAt(const Matrix& where);
Place carriedBy(Place carrier, const Matrix& offset);

// Eases from each place to the next, all of which may be moving themselves. The first and the last hold.
struct PlaceKey {
    f32 time;
    Place place;
};
Place moving(std::vector<PlaceKey> keys);

Matrix blend(const Matrix& from, const Matrix& to, f32 share);

// The two keys round a time, and how far it has eased from the first to the second.
template <class Key>
struct KeySpan {
    KeySpan(const std::vector<Key>& keys, f32 time) : from(&keys.front()), to(from) {
        while (to != &keys.back() && to->time <= time)
            from = to++;
        if (time >= to->time)
            from = to;
        linear = from == to ? 0 : (time - from->time) / (to->time - from->time);
        eased = smoothStep(linear);
    }

    const Key *from, *to;
    f32 linear, eased;
};

}  // namespace corvanta::samplegen::people
