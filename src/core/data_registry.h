#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Data blocks published under hashed names. A subscriber's slot always points at the current block, or at
// zeros of the block's size while nothing is published. Readers may use pointers to const. Main thread only.
class DataRegistry {
public:
    static void Publish(HString key, void* data, u32 size);  // withdraw before publishing again
    static void Withdraw(HString key);

    template <class T>
    static void Subscribe(HString key, T** slot, u32 size = sizeof(T)) {
        SubscribeSlot(key, (void**)slot, size);
    }
    template <class T>
    static void Unsubscribe(HString key, T** slot) {
        UnsubscribeSlot(key, (void**)slot);
    }

    static void Report();  // prints the pending and the published entries

private:
    static void SubscribeSlot(HString key, void** slot, u32 size);
    static void UnsubscribeSlot(HString key, void** slot);
};

}  // namespace corvanta
