#pragma once

namespace platform {

// For lines that strangers can cause over the network: beyond ten a second they are dropped, so that nobody
// can flood the console.
[[gnu::format(printf, 1, 2)]] void printRationed(const char* format, ...);

}  // namespace platform
