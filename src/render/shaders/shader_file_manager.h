#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Shader data from ".shd" files, shared by name. None load yet.
class ShaderFileManager {
public:
    static void Load(StringRef /*name*/) {}
};

}  // namespace corvanta
