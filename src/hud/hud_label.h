#pragma once

#include <algorithm>
#include <string_view>

#include "core/text/string_ref.h"

namespace corvanta {

// All words that stand beside the instruments' values. Each language has to have them, and they have to fit.
inline constexpr std::string_view hudLabels[] = {
    "PING",     "DAMAGE",     "PENALTY",   "BIAS",   "TC",
    "POSITION", "CURRENT",    "FASTEST",   "TARGET", "SESSION TIME REMAINING",
    "TOP 5",    "WORLD BEST", "CUMULATIVE"};

// One of them. Another word doesn't compile.
class HUDLabel {
public:
    consteval HUDLabel(const char* label) : key(label) {
        if (std::ranges::count(hudLabels, std::string_view(label)) != 1)
            throw "it belongs in the list above";
    }

    StringRef Text() const;  // in the player's language

private:
    const char* key;
};

}  // namespace corvanta
