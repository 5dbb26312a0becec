#pragma once

#include "command_line.h"
#include "startup.h"
#include "tests/support/booted_iop.h"

namespace corvanta {

// The start of the game up to the archives of its disc, which stay mounted.
inline void mountSampleDisc() {
    [[maybe_unused]] static const bool mounted =
        (bootedIOP(), MountArchives(CommandLine().dataDirectory), true);
}

}  // namespace corvanta
