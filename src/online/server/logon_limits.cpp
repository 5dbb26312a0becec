#include "online/server/logon_limits.h"

#include <algorithm>

namespace corvanta {

size_t LogonLimits::Recent::count(u32 address, u64 now) {
    while (!deeds.empty() && now - deeds.front().time >= span)
        deeds.pop_front();
    return std::ranges::count(deeds, address, &Deed::address);
}

void LogonLimits::noteWrongPassword(u32 address, u64 now) {
    wrongPasswords.add(address, now);
    if (wrongPasswords.count(address, now) >= maxWrongPasswords)
        waits.add(address, now);
}

}  // namespace corvanta
