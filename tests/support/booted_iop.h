#pragma once

#include "core/iop/iop.h"

namespace corvanta {

// The I/O processor with its channels open.
inline IOP& bootedIOP() {
    [[maybe_unused]] static const bool booted = (g_IOP.boot(), true);
    return g_IOP;
}

}  // namespace corvanta
