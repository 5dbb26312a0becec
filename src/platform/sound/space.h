#pragma once

#include "platform/sound/id_table.h"
#include "platform/sound/voice.h"

namespace platform::sound {

// Emitters and listeners: how loud, from which side and with what Doppler shift a place is heard.
class Space {
public:
    struct Vector {
        f32 x = 0, y = 0, z = 0;
    };
    struct Placement {
        Vector position = {}, velocity = {};
        f32 minDistance = 0;  // at full level up to here
        f32 maxDistance = 0;  // silent beyond this
    };
    struct Emitter {
        Placement committed, pending;
        Hearing hearing = {.gain = {}};
    };
    struct Listener {
        Vector position, velocity, right = {1, 0, 0};
        bool enabled = false;
    };

    void update();  // before a block is mixed
    Hearing hearingOf(i32 emitter) const;

    IdTable<Emitter, 64> emitters;
    IdTable<Listener, 4> listeners;
};

}  // namespace platform::sound
