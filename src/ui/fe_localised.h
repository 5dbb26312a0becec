#pragma once

namespace corvanta {

// The game's texts in the player's language. None load yet.
class FELocalised {
public:
    static void setActiveLanguage(int) {}  // a language that isn't loaded changes nothing
};

}  // namespace corvanta
