#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Messages from the screens over a race to the states that show them. A message is addressed to the key of
// such a state. There is one queue, whatever name it is asked for by. Main thread only.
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
        // none. A message with argument 0, for whomever it is, also ends the search.
        i32 Receive(HString id) const;
        void Flush() const;
    };
};

}  // namespace corvanta
