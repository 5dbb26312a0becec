#include "world/server_callback_queue.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <span>

namespace corvanta {
namespace {

struct SavedCall {
    f32 due = -1;
    i32 kind = -1;
    i32 target = -1;
    u32 suppressed = 1;
};

struct SavedCalls {
    u32 count = 0;
    SavedCall list[256];
};
static_assert(sizeof(SavedCalls) == 4100);

}  // namespace

void ServerCallbackQueue::Insert(const Call& call) {
    const auto behind = [](f32 due, const Call& other) { return due < other.due; };
    auto place = std::upper_bound(pending.begin(), pending.end(), call.due, behind);
    if (pending.count == pending.list.size()) {
        std::printf("More than %u timed calls are pending: the last one is dropped\n", pending.count);
        if (place == pending.end())
            return;
        pending.count--;
    }
    std::move_backward(place, pending.end(), pending.end() + 1);
    *place = call;
    pending.count++;
}

void ServerCallbackQueue::Suppress(const Callback& callback, const void* target) {
    for (Call& call : pending) {
        if (call.callback == &callback && (!target || call.target == target))
            call.suppressed = 1;
    }
}

void ServerCallbackQueue::RemoveFirst(u32 calls) {
    std::move(pending.begin() + calls, pending.end(), pending.begin());
    pending.count -= calls;
}

// Each call leaves the queue before it runs: it may schedule others or restore the queue itself.
void ServerCallbackQueue::FireDue(f32 now) {
    while (pending.count && pending.list[0].due <= now) {
        const Call call = pending.list[0];
        RemoveFirst(1);
        if (call.suppressed)
            continue;
        const f64 before = GameClock::ExactTime();
        call.callback->Invoke(call.target);
        if (GameClock::ExactTime() < before)
            return;
    }
}

void ServerCallbackQueue::DropDue(f32 now) {
    const auto isLater = [=](const Call& call) { return call.due > now; };
    RemoveFirst(u32(std::find_if(pending.begin(), pending.end(), isLater) - pending.begin()));
}

void ServerCallbackQueue::Capture(void* holder) const { *static_cast<Calls*>(holder) = pending; }
void ServerCallbackQueue::Restore(const void* holder) { pending = *static_cast<const Calls*>(holder); }
void ServerCallbackQueue::Copy(const void* from, void* to) const {
    *static_cast<Calls*>(to) = *static_cast<const Calls*>(from);
}

u32 ServerCallbackQueue::GetSaveSize() const { return sizeof(SavedCalls); }

void ServerCallbackQueue::Save(Output& stream) const {
    SavedCalls saved;
    for (const Call& call : pending) {
        const auto kind = std::ranges::find(kinds, call.callback, &Kind::callback);
        if (kind != kinds.end())
            saved.list[saved.count++] = {call.due, i32(kind - kinds.begin()), kind->indexOf(call.target),
                                         call.suppressed};
    }
    stream.write(&saved, sizeof saved);
}

bool ServerCallbackQueue::Load(Input& stream) {
    SavedCalls saved;
    if (stream.read(&saved, sizeof saved) != sizeof saved || saved.count > std::size(saved.list))
        return false;
    pending.count = 0;
    for (const SavedCall& call : std::span(saved.list, saved.count)) {
        if (u32(call.kind) >= kinds.size() || !std::isfinite(call.due))
            continue;
        const Kind& kind = kinds[u32(call.kind)];
        if (void* const target = kind.targetAt(call.target))
            Insert({call.due, call.suppressed, kind.callback, target});
    }
    return true;
}

}  // namespace corvanta
