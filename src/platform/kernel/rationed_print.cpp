#include "platform/rationed_print.h"

#include <algorithm>
#include <array>
#include <cstdarg>
#include <cstdio>
#include <mutex>

#include "platform/link.h"

namespace platform {

void printRationed(const char* format, ...) {
    constexpr size_t linesInSecond = 10;
    static std::mutex lock;
    static std::array<u64, linesInSecond> printedAt = {};
    const std::lock_guard held(lock);
    const u64 now = net::realMicroseconds();
    u64& oldest = *std::ranges::min_element(printedAt);
    if (now - oldest < 1'000'000)
        return;
    oldest = now;
    va_list values;
    va_start(values, format);
    std::vprintf(format, values);
    va_end(values);
}

}  // namespace platform
