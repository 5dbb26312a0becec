#pragma once

#include "core/text/string.h"
#include "devices/device_heap.h"

namespace corvanta {

// A driver that runs once for each displayed frame.
class PolledDevice : public OnDeviceHeap {
public:
    PolledDevice();
    virtual ~PolledDevice();
    PolledDevice(const PolledDevice&) = delete;
    PolledDevice& operator=(const PolledDevice&) = delete;

    virtual void Poll() = 0;
    virtual String GetName() const = 0;

    static void PollAll();
    static void Suspend(PolledDevice* device);
    static void Resume(PolledDevice* device);  // polled last from now on
};

}  // namespace corvanta
