#include "platform/clock.h"

#include <time.h>

#include <algorithm>
#include <atomic>
#include <mutex>

#include "platform/host_heap.h"
#include "platform/kernel.h"
#include "platform/kernel/clock_hooks.h"
#include "platform/kernel/scheduler.h"
#include "platform/testing.h"

namespace platform::clock {
namespace {

// A vertical blank comes every `length / divisor` microseconds.
struct Timing {
    u64 length, divisor;
    u64 linesPerSecond;
};
constexpr Timing timings[] = {{20'000, 1, 15'625}, {50'050, 3, 15'734}, {50'050, 3, 31'468}};

// Fields and lines counted since the standard was set, on top of those before.
struct Display {
    Standard standard = Standard::Ntsc;
    u64 since = 0;  // microseconds
    u32 fieldsBefore = 0, linesBefore = 0;

    const Timing& timing() const { return timings[int(standard)]; }
    u64 fieldsSince(u64 now) const { return (now - since) * timing().divisor / timing().length; }
    u32 fields(u64 now) const { return fieldsBefore + u32(fieldsSince(now)); }
    u32 lines(u64 now) const {
        return linesBefore + u32((now - since) * timing().linesPerSecond / 1'000'000);
    }
    u64 nextField(u64 now) const {
        return since + ((fieldsSince(now) + 1) * timing().length + timing().divisor - 1) / timing().divisor;
    }
};

std::mutex lock;  // guards the display and the hooks
constinit Display display;
constinit HostVector<void (*)(u32)> fieldHooks;
std::atomic<u64> stepped = 0;

u64 hostMicroseconds() {
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    return u64(time.tv_sec) * 1'000'000 + u64(time.tv_nsec) / 1000;
}

u64 timeNow() {
    if (kernel::scheduler::isOn())
        return stepped;
    static const u64 start = hostMicroseconds();
    return hostMicroseconds() - start;
}

// A time, and the display as it was then.
struct Moment {
    Display shown;
    u64 time;
    u32 fields() const { return shown.fields(time); }
};
Moment now() {
    const std::lock_guard guard(lock);
    return {display, timeNow()};
}

}  // namespace

u64 microseconds() {
    kernel::scheduler::countCall();
    return timeNow();
}

u32 vblankCount() {
    kernel::scheduler::countCall();
    return now().fields();
}

void waitVBlank() {
    const u32 before = now().fields();
    for (Moment moment = now(); moment.fields() == before; moment = now())
        kernel::sleep(moment.shown.nextField(moment.time) - moment.time);
}

u64 untilVBlank() {
    const Moment moment = now();
    return moment.shown.nextField(moment.time) - moment.time;
}

u32 field() { return vblankCount() & 1; }

u32 scanLines() {
    kernel::scheduler::countCall();
    const Moment moment = now();
    return moment.shown.lines(moment.time);
}

void setStandard(Standard standard) {
    const std::lock_guard guard(lock);
    if (standard == display.standard)
        return;
    const u64 time = timeNow();
    display = {standard, time, display.fields(time), display.lines(time)};
}

bool isStepped() { return kernel::scheduler::isOn(); }

void onField(void (*hook)(u32 vblank)) {
    const std::lock_guard guard(lock);
    fieldHooks.push_back(hook);
}

void restart() {
    const std::lock_guard guard(lock);
    stepped = 0;
    display = {.since = timeNow()};
}

u64 steppedTime() { return stepped; }

void advance(u64 limit) {
    const u64 field = now().shown.nextField(stepped);
    stepped = std::min(field, limit);
    if (field > limit)
        return;
    const u32 vblank = now().fields();
    for (size_t i = 0;; i++) {
        std::unique_lock guard(lock);
        if (i == fieldHooks.size())
            return;
        void (*const hook)(u32) = fieldHooks[i];
        guard.unlock();
        hook(vblank);
    }
}

}  // namespace platform::clock

void platform::testing::setScanLines(u32 lines) {
    using namespace clock;
    const std::lock_guard guard(lock);
    display.linesBefore += lines - display.lines(timeNow());
}
