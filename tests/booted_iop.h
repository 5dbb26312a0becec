#pragma once

#include "core/iop.h"

namespace corvanta {

// The I/O processor with its channels open.
inline IOP& bootedIOP() {
    static const bool booted = (g_IOP.boot(), true);
    (void)booted;
    return g_IOP;
}

}  // namespace corvanta
