#pragma once

#include "audio/sound_ids.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {

// The place in the effects bank of a sound in the table "effects".
inline int effectNumber(const Row& effect) {
#define NUMBER(number, name)      \
    if (effect["sound"] == #name) \
        return number;
    SOUND_EFFECTS(NUMBER)
#undef NUMBER
    effect.fail("src/audio/sound_ids.h has no sound " + effect["sound"]);
}

}  // namespace corvanta::samplegen
