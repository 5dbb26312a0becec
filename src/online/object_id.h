#pragma once

#include "platform/types.h"

namespace corvanta {

// Identifies a stream or a shared object; the same in all games of a session. The modes' messages contain it.
struct object_id_t {
    static constexpr u32 noOwner = 0xFFFFFFFF;
    static constexpr u32 session = 0;  // owns the shared objects, which outlive their publishers

    u32 owner = noOwner;  // of a stream: the global id of its publisher
    u32 number = 0;       // of a shared object: the hash of its name

    bool IsValid() const { return owner != noOwner; }
    bool operator==(const object_id_t&) const = default;
};
static_assert(sizeof(object_id_t) == 8);

}  // namespace corvanta
