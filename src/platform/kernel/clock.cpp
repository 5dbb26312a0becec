#include "platform/clock.h"

#include <time.h>

#include <mutex>

#include "platform/kernel.h"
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

std::mutex lock;
constinit Display display;

u64 hostMicroseconds() {
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    return u64(time.tv_sec) * 1'000'000 + u64(time.tv_nsec) / 1000;
}

// The time and the display as they are together.
Display now(u64& time) {
    const std::lock_guard guard(lock);
    time = microseconds();
    return display;
}

}  // namespace

u64 microseconds() {
    static const u64 start = hostMicroseconds();
    return hostMicroseconds() - start;
}

u32 vblankCount() {
    u64 time;
    return now(time).fields(time);
}

void waitVBlank() {
    u64 time;
    const u32 before = now(time).fields(time);
    for (Display shown = now(time); shown.fields(time) == before; shown = now(time))
        kernel::sleep(shown.nextField(time) - time);
}

u32 field() { return vblankCount() & 1; }

u32 scanLines() {
    u64 time;
    return now(time).lines(time);
}

void setStandard(Standard standard) {
    const std::lock_guard guard(lock);
    if (standard == display.standard)
        return;
    const u64 time = microseconds();
    display = {standard, time, display.fields(time), display.lines(time)};
}

}  // namespace platform::clock

void platform::testing::setScanLines(u32 lines) {
    using namespace clock;
    const std::lock_guard guard(lock);
    display.linesBefore += lines - display.lines(microseconds());
}
