#pragma once

namespace corvanta {

// Shadows under people's feet. Not drawn yet.
class FootShadows {
public:
    static void Init() {}
};

}  // namespace corvanta
