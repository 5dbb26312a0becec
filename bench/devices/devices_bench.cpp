#include <benchmark/benchmark.h>

#include "core/memory/memory.h"
#include "devices/hid_manager.h"
#include "devices/keyboard_device.h"
#include "devices/pad_manager.h"
#include "devices/pointer_device.h"
#include "devices/wheels/wheel_manager.h"
#include "platform/testing.h"

namespace {

using namespace corvanta;

void poll(benchmark::State& state, int expectedDevices) {
    for (int frame = 0; frame < 10; ++frame)
        PolledDevice::PollAll();
    if (InputDevice::Count() != expectedDevices)
        state.SkipWithError("not all devices were found");

    const u64 before = Memory::GetAllocationCount();
    for (auto _ : state)
        PolledDevice::PollAll();
    state.counters["allocations"] = f64(Memory::GetAllocationCount() - before);
}

void pollTwoPads(benchmark::State& state) {
    platform::testing::runScript("0 pad1 plug analogue\n");
    const std::unique_ptr<PadManager> pads(new PadManager);
    poll(state, 2);
}
BENCHMARK(pollTwoPads)->Name("a poll with two pads");

void pollAllDevices(benchmark::State& state) {
    platform::testing::runScript(
        "0 pad1 plug analogue\n"
        "0 keyboard plug\n"
        "0 mouse plug\n"
        "0 wheel0 plug 18\n"
        "0 wheel1 plug 18\n");
    const std::unique_ptr<HIDManager> usb(new HIDManager(1, 1));
    const std::unique_ptr<PadManager> pads(new PadManager);
    const std::unique_ptr<WheelManager> wheels(new WheelManager);
    poll(state, 4);
    if (!KeyboardDevice::First() || !PointerDevice::First())
        state.SkipWithError("the keyboard or the mouse was not found");
}
BENCHMARK(pollAllDevices)->Name("a poll with two pads, keyboard, mouse and two wheels");

}  // namespace
