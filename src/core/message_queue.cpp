#include "core/message_queue.h"

namespace corvanta {
namespace {

struct Message {
    HString id;
    i32 argument;
};

constexpr u32 capacity = 32;
Message messages[capacity];  // a ring
u32 next = 0;                // place of the next message
u32 count = 0;

}  // namespace

int MessageQueue::Sender::Post(HString id, i32 argument) const {
    if (count == capacity)
        return 0;
    messages[next] = {id, argument};
    next = (next + 1) % capacity;
    return int(++count);
}

bool MessageQueue::Sender::HasRoomFor(u32 messageCount) const { return count + messageCount <= capacity; }

i32 MessageQueue::Receiver::Receive(HString id) const {
    while (count > 0) {
        const Message& oldest = messages[(next - count--) % capacity];
        if (oldest.argument == 0 || oldest.id == id)
            return oldest.argument;
    }
    return 0;
}

void MessageQueue::Receiver::Flush() const { count = 0; }

}  // namespace corvanta
