#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

struct HUDOptions;

// What a player drives with, and how.
struct ControllerEntry {
    HString device;
    u32 kind = 0;  // as controllerKind numbers it
    u32 configuration = 0;
    u32 automaticGears = 1;
    u32 active = 0;  // 1 when there is such a player
    u32 forceFeedback = 1;
    u32 vibration = 0;
    u32 sensitivity = 1;
    const HUDOptions* hudOptions = nullptr;
};

}  // namespace corvanta
