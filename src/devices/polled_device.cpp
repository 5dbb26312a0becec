#include "devices/polled_device.h"

#include <algorithm>
#include <vector>

namespace corvanta {

namespace {

std::vector<PolledDevice*>& polled() {
    static std::vector<PolledDevice*> all;
    return all;
}

}  // namespace

PolledDevice::PolledDevice() { Resume(this); }
PolledDevice::~PolledDevice() { Suspend(this); }

void PolledDevice::PollAll() {
    // A device may add and remove others, or itself, while it runs. The copy keeps its storage.
    static std::vector<PolledDevice*> round;
    round = polled();
    for (PolledDevice* device : round) {
        if (std::ranges::find(polled(), device) != polled().end())
            device->Poll();
    }
}

void PolledDevice::Suspend(PolledDevice* device) { std::erase(polled(), device); }
void PolledDevice::Resume(PolledDevice* device) { polled().push_back(device); }

}  // namespace corvanta
