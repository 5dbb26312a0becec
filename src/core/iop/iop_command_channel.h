#pragma once

#include <atomic>

#include "core/iop/iop.h"
#include "core/thread.h"

namespace corvanta {

// Collects records into packets of six and hands every reply to its record's handler, in order.
// One packet is under way at a time while the next one fills.
class IOPCommandChannel final : public Thread {
public:
    explicit IOPCommandChannel(int channelNumber);

    void queue(const IOPCommand& command, IOPReplyHandler handler, intptr_t argument);
    void flush();
    void Run() override;  // calls the handlers

private:
    static constexpr int maxRecords = 6;

    struct Batch {
        platform::iop::Packet packet = {};
        struct {
            IOPReplyHandler handler;
            intptr_t argument;
        } waiting[maxRecords] = {};
    };

    bool append(const IOPCommand& command, IOPReplyHandler handler, intptr_t argument);  // false when full
    Batch* takeBatch();                                                                  // null when empty
    static void receive(void* channel, const platform::iop::Packet& packet);

    const int number;
    Batch batches[2];
    int filling = 0;              // index of the batch that takes new records
    std::atomic<int> queued = 0;  // records in that batch
    Semaphore queueLock{Semaphore::Type::Mutex};

    const Batch* sent = nullptr;
    platform::iop::Packet reply = {};
    Semaphore inFlight{Semaphore::Type::Mutex};  // held from a send until its replies are handled
    Semaphore replied{Semaphore::Type::Signal};
};

}  // namespace corvanta
