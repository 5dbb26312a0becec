#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// A few characters that are formatted as by printf and need no heap: for texts that change from frame to
// frame.
class ShortText {
public:
    ShortText() = default;
    [[gnu::format(printf, 2, 3)]] explicit ShortText(const char* format, ...);  // cut at 47 characters

    operator StringRef() const { return text; }

    char text[48] = "";
};

}  // namespace corvanta
