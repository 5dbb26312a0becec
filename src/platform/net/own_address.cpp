#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include "platform/link.h"

namespace platform::net {

HostString ownAddress() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0)
        return {};
    char text[INET_ADDRSTRLEN] = "";
    for (const ifaddrs* one = first; one && !text[0]; one = one->ifa_next) {
        const bool isUsable = one->ifa_flags & IFF_UP && !(one->ifa_flags & IFF_LOOPBACK);
        if (isUsable && one->ifa_addr && one->ifa_addr->sa_family == AF_INET)
            inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(one->ifa_addr)->sin_addr, text,
                      sizeof text);
    }
    freeifaddrs(first);
    return text;
}

}  // namespace platform::net
