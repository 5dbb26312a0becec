#include <benchmark/benchmark.h>

#include "core/memory.h"
#include "devices/input_device.h"
#include "devices/pad_manager.h"
#include "platform/testing.h"

namespace {

using namespace corvanta;

void pollTwoPads(benchmark::State& state) {
    platform::testing::runScript("0 pad1 plug analogue\n");
    const std::unique_ptr<PadManager> manager(new PadManager(36));
    for (int frame = 0; frame < 10; ++frame)
        PolledDevice::PollAll();
    if (InputDevice::Count() != 2)
        state.SkipWithError("the pads were not found");

    const u64 before = Memory::GetAllocationCount();
    for (auto _ : state)
        PolledDevice::PollAll();
    state.counters["allocations"] = f64(Memory::GetAllocationCount() - before);
}
BENCHMARK(pollTwoPads)->Name("a poll with two pads");

}  // namespace
