#include "platform/display.h"

#include <gtest/gtest.h>

#include <atomic>

#include "platform/graphics.h"
#include "platform/testing.h"
#include "tests/support/drawing_transfer.h"
#include "tests/support/packets.h"
#include "tests/support/raster_scene.h"

namespace platform {
namespace {

using namespace display;

// A buffer on page 5 whose pixels tell their place: red the column, green the row.
constexpr u32 shownPage = 5, shownWidth = 256, shownHeight = 64;
constexpr u32 pixelAt(u32 x, u32 y) { return x | y << 8; }

void showWith(void (*change)(Readout&)) {
    Readout readout = defaultReadout(shownWidth, shownHeight, gs::CT32);
    for (u64* const buffer : {&readout.dispfb1, &readout.dispfb2})
        bufferPage.set(*buffer, shownPage);
    readout.bgcolor = 0x102030;
    change(readout);
    show(readout);
}

TEST(Display, ShowsWhatItsCircuitsRead) {
    std::vector<u32> pixels;
    for (u32 i = 0; i < shownWidth * shownHeight; i++)
        pixels.push_back(0x80000000 | pixelAt(i % shownWidth, i / shownWidth));
    testing::upload({gs::CT32, shownPage * 32, shownWidth / 64, 0, 0, shownWidth, shownHeight},
                    pixels.data());
    const struct {
        const char* name;
        void (*change)(Readout&);
        u32 first, last;  // pixels of the picture's corners
    } cases[] = {
        {"as it is", [](Readout&) {}, pixelAt(0, 0), pixelAt(255, 63)},
        {"a part of the buffer",
         [](Readout& r) {
             bufferX.set(r.dispfb2, 3);
             bufferY.set(r.dispfb2, 5);
             screenHeight.set(r.display2, 10 - 1);
             screenWidth.set(r.display2, 50 * 10 - 1);
         },
         pixelAt(3, 5), pixelAt(52, 14)},
        {"the first circuit alone",
         [](Readout& r) {
             r.pmode = 1;
             bufferX.set(r.dispfb1, 1);
             screenWidth.set(r.display1, 100 * 10 - 1);
         },
         pixelAt(1, 0), pixelAt(100, 63)},
        {"a fifth of the first and the rest of the second, whose last row is missing",
         [](Readout& r) {
             r.pmode = 3 | 51 << 8;
             bufferX.set(r.dispfb2, 10);
             screenHeight.set(r.display2, shownHeight - 2);
             screenWidth.set(r.display1, 100 * 10 - 1);
             screenWidth.set(r.display2, 100 * 10 - 1);
         },
         pixelAt(8, 0), pixelAt(99, 63)},
        {"no circuit", [](Readout& r) { r.pmode = 0; }, 0x102030, 0x102030},
        {"a buffer over the end of memory", [](Readout& r) { bufferPage.set(r.dispfb2, 509); }, 0x102030,
         0x102030},
    };
    for (const auto& c : cases) {
        showWith(c.change);
        const testing::Frame shown = testing::frame();
        EXPECT_EQ(shown.at(0, 0), c.first) << c.name;
        EXPECT_EQ(shown.at(shown.width - 1, shown.height - 1), c.last) << c.name;
    }
}

TEST(Display, ShowsWhatStillWaitedToBeDrawn) {
    const testing::Scene scene;
    scene.rectangle(0, 0, 512, 512, 0x563412);
    show(defaultReadout(512, 512, gs::CT32));
    EXPECT_EQ(testing::frame().at(511, 511), 0x563412u);
}

// The game goes on meanwhile, in each frame.
TEST(Display, ShowsWhatIsBeingDrawnAsSoonAsItIsReady) {
    testing::drawThreads(2);
    static std::atomic<bool> isAwaited;
    static std::atomic<i32> taken;
    static u32 colour;
    taken = 0;
    testing::onPicture([] { taken++; });
    testing::PacketMemory chain;
    chain.add(dma::tag(dma::end, 0, vif::mark(1), vif::nop | vif::interrupt));
    testing::Scene scene;
    for (i32 frame = 0; frame < 3; frame++) {
        isAwaited = false;
        colour = 0x563412 + u32(frame);
        graphics::startVif1Chain(
            chain.address(),
            [](void* drawn, u32) {
                isAwaited.wait(false);
                static_cast<testing::Scene*>(drawn)->rectangle(0, 0, 512, 512, colour);
            },
            &scene);
        show(defaultReadout(512, 512, gs::CT32));
        EXPECT_EQ(taken, frame);
        isAwaited = true;
        isAwaited.notify_all();
        EXPECT_EQ(testing::frame().at(511, 511), colour);
        EXPECT_EQ(taken, frame + 1);
    }
    testing::onPicture(nullptr);
}

TEST(Display, WidensTheColoursOf16BitBuffers) {
    const std::vector<u16> pixels(256 * 64, 0x8000 | 3 << 10 | 2 << 5 | 31);
    testing::upload({gs::CT16, 0, 4, 0, 0, 256, 64}, pixels.data());
    show(defaultReadout(256, 64, gs::CT16));
    EXPECT_EQ(testing::frame().pixels, std::vector<u32>(256 * 64, 3 << 19 | 2 << 11 | 31 << 3));
}

}  // namespace
}  // namespace platform
