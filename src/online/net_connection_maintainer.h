#pragma once

#include "online/network_system.h"

namespace corvanta {

// Stands round the loading of a game, when nobody pumps. The link's own thread keeps the connection alive and
// queues what arrives, so all that is left is not to hold back what the others may be waiting for.
class NetConnectionMaintainer {
public:
    NetConnectionMaintainer() { GASBufferFlush(); }
    ~NetConnectionMaintainer() { GASBufferFlush(); }
};

}  // namespace corvanta
