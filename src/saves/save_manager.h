#pragma once

namespace corvanta {

// The player's saves. There are none yet.
class SaveManager {
public:
    static bool isProfileLoaded() { return false; }
};

}  // namespace corvanta
