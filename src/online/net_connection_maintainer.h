#pragma once

#include <atomic>

#include "core/thread.h"

namespace corvanta {

// For as long as it lives, a thread keeps the connection alive while the main thread is busy loading. What
// arrives meanwhile waits for UpdateNetworkData. The main thread may use the module all the while.
class NetConnectionMaintainer final : private Thread {
public:
    NetConnectionMaintainer();
    ~NetConnectionMaintainer() override;  // stops the thread and waits for it

private:
    void Run() override;

    std::atomic<bool> stopRequested = false;
};

}  // namespace corvanta
