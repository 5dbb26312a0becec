#include "core/iop/iop_command_channel.h"

#include <algorithm>

namespace corvanta {

IOPCommandChannel::IOPCommandChannel(int channelNumber) : Thread(Priority::Level6), number(channelNumber) {
    name = "I/O channel";
    platform::iop::setReceiveHandler(number, receive, this);
    Start();
}

void IOPCommandChannel::queue(const IOPCommand& command, IOPReplyHandler handler, intptr_t argument) {
    while (!append(command, handler, argument))
        flush();  // other threads have filled the packet and not sent it yet
    if (queued == maxRecords)
        flush();
}

bool IOPCommandChannel::append(const IOPCommand& command, IOPReplyHandler handler, intptr_t argument) {
    const ScopedLock lock(queueLock);
    if (queued == maxRecords)
        return false;

    Batch& batch = batches[filling];
    batch.packet.record[queued] = command;
    batch.waiting[queued] = {handler, argument};
    if (command.type == IOPCommand::CopyToIop)
        platform::iop::copyToIop(command.word[0], command.word[1], command.word[2]);
    ++queued;
    return true;
}

void IOPCommandChannel::flush() {
    if (queued == 0)
        return;
    inFlight.Wait();  // before the queue's lock: records can be queued while a packet is under way
    sent = takeBatch();
    if (sent)
        platform::iop::send(number, sent->packet);
    else
        inFlight.Signal();  // another thread has sent it meanwhile
}

IOPCommandChannel::Batch* IOPCommandChannel::takeBatch() {
    const ScopedLock lock(queueLock);
    if (queued == 0)
        return nullptr;
    Batch* const batch = &batches[filling];
    batch->packet.count = queued;
    filling = 1 - filling;
    queued = 0;
    return batch;
}

// Runs as the I/O processor's interrupt: copies and signals. A reply that nobody waits for, such as the one
// to each frame's sounds, doesn't wake the thread.
void IOPCommandChannel::receive(void* channel, const platform::iop::Packet& packet) {
    IOPCommandChannel& self = *static_cast<IOPCommandChannel*>(channel);
    const auto isAwaited = [](const auto& reply) { return reply.handler != nullptr; };
    if (std::none_of(self.sent->waiting, self.sent->waiting + packet.count, isAwaited))
        return self.inFlight.SignalFromInterrupt();
    self.reply = packet;
    self.replied.SignalFromInterrupt();
}

void IOPCommandChannel::Run() {
    for (;;) {
        replied.Wait();
        for (u32 i = 0; i < reply.count; ++i)
            if (const auto& [handler, argument] = sent->waiting[i]; handler)
                handler(reply.record[i], argument);
        inFlight.Signal();
    }
}

}  // namespace corvanta
