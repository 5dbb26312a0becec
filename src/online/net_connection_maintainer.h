#pragma once

#include "online/network_system.h"

namespace corvanta {

// Exists while a game is loading, when nobody calls UpdateNetworkData. The link's own thread keeps the
// connection alive and queues what arrives, so all that is left to do is to send what the other games may be
// waiting for.
class NetConnectionMaintainer {
public:
    NetConnectionMaintainer() { GASBufferFlush(); }
    ~NetConnectionMaintainer() { GASBufferFlush(); }
};

}  // namespace corvanta
