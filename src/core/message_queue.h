#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Messages from the screens over a race to the player's states that show these screens. Each is addressed to
// the key of its state. There is one queue, whatever its users call it. Main thread only.
class MessageQueue {
public:
    class Sender {
    public:
        explicit Sender(StringRef) {}

        // Answers how many messages wait now, or 0 when the queue was full.
        int Post(HString id, i32 argument) const;
        bool HasRoomFor(u32 messageCount) const;
    };

    class Receiver {
    public:
        explicit Receiver(StringRef) {}

        // Takes the oldest messages up to the first for this id and answers its argument, or 0 when there is
        // none. A message with argument 0 also ends the search, whatever its id.
        i32 Receive(HString id) const;
        void Flush() const;
    };
};

}  // namespace corvanta
