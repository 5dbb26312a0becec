#pragma once

namespace platform {

// For lines that others can cause: beyond ten in a second they are dropped, or a stranger could fill the
// console.
[[gnu::format(printf, 1, 2)]] void printRationed(const char* format, ...);

}  // namespace platform
