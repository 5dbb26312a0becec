#pragma once

#include <algorithm>
#include <string_view>

#include "core/text/string_ref.h"

namespace corvanta {

// All labels of the instruments. Each language must have them, and they must fit.
inline constexpr std::string_view hudLabels[] = {
    "PING",     "DAMAGE",     "PENALTY",   "BIAS",   "TC",
    "POSITION", "CURRENT",    "FASTEST",   "TARGET", "SESSION TIME REMAINING",
    "TOP 5",    "WORLD BEST", "CUMULATIVE"};

// One of the labels above. Any other word doesn't compile.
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
