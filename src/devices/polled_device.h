#pragma once

#include "core/string.h"

namespace corvanta {

// The drivers' private heap of 16 KB.
class DeviceHeap {
public:
    static void* Alloc(u32 size);  // null when full
    static void Free(void* block);
};

// A driver that runs once for each displayed frame.
class PolledDevice {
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

    static void* operator new(size_t size);
    static void operator delete(void* device);
};

}  // namespace corvanta
