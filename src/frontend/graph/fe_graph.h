#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Screens and the ways between them.
class FEGraph {
public:
    void gotoNode(StringRef) {}
};

}  // namespace corvanta
