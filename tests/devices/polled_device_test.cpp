#include "devices/polled_device.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>

namespace corvanta {
namespace {

struct Recorder : PolledDevice {
    Recorder(char ownMark, std::string& allMarks) : mark(ownMark), marks(allMarks) {}
    void Poll() override {
        marks += mark;
        if (action)
            action();
    }
    String GetName() const override { return "Recorder"; }

    char mark;
    std::string& marks;
    std::function<void()> action;
};

TEST(PolledDevice, RunsInTheOrderOfRegistration) {
    std::string marks;
    Recorder a('a', marks), b('b', marks), c('c', marks);
    const auto poll = [&marks] {
        marks.clear();
        PolledDevice::PollAll();
        return marks;
    };
    EXPECT_EQ(poll(), "abc");
    PolledDevice::Suspend(&a);
    EXPECT_EQ(poll(), "bc");
    PolledDevice::Resume(&a);
    EXPECT_EQ(poll(), "bca");
}

TEST(PolledDevice, MayRemoveOthersAndItselfWhileItRuns) {
    std::string marks;
    Recorder a('a', marks), b('b', marks);
    auto c = std::make_unique<Recorder>('c', marks);
    Recorder d('d', marks);
    b.action = [&] {
        c.reset();
        PolledDevice::Suspend(&b);
    };
    PolledDevice::PollAll();
    EXPECT_EQ(marks, "abd");
}

TEST(DeviceHeap, RefusesWhatItHasNoRoomFor) {
    struct Large : OnDeviceHeap {
        u8 bytes[10'000];
    };
    const std::unique_ptr<Large> first(new Large);
    EXPECT_NE(first, nullptr);
    EXPECT_EQ(new Large, nullptr);
}

}  // namespace
}  // namespace corvanta
