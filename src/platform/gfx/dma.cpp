#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>

#include "platform/gfx/blind.h"
#include "platform/gfx/chain_watch.h"
#include "platform/gfx/drawing_queue.h"
#include "platform/gfx/help_drawing.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gfx/raster/workers.h"
#include "platform/gfx/register_log.h"
#include "platform/gfx/vif1.h"
#include "platform/graphics.h"
#include "platform/memory.h"
#include "platform/system.h"

namespace platform::graphics {
namespace {

constexpr u32 mostTags = 1000000;  // more are a loop
constexpr u32 mostCalls = 2;       // nested
constexpr u32 worthHalving = 200;  // calls of the vector unit's programs

constinit vif1::Run lastRun;
std::atomic<u32> brokenOff = 0;  // chains

[[noreturn]] void stop(const char* reason) {
    std::printf("DMA: %s\n", reason);
    system::exit(1);
}

// Stops the program when two threads draw at the same time. A mark's handler may start a chain inside another
// one.
class DrawingThread {
public:
    DrawingThread() {
        if (all.fetch_add(1) != mine++)
            stop("two threads draw at the same time");
    }
    ~DrawingThread() { mine--, all--; }
    DrawingThread(const DrawingThread&) = delete;
    DrawingThread& operator=(const DrawingThread&) = delete;

private:
    static inline constinit std::atomic<u32> all = 0;
    static inline constinit thread_local u32 mine = 0;
};

const Quadword* quadwordsAt(u32 address, u32 count) {
    return address % 16 ? nullptr : static_cast<const Quadword*>(memory::fromDevice(address, count * 16));
}

using vif1::Fault;

// A place in a chain.
class Cursor {
public:
    explicit Cursor(u32 firstTag) : address(firstTag) {}

    // The address of the next tag; at the end, the one after the last tag's data.
    u32 address;
    bool ended = false;

    const Quadword* tag = nullptr;
    const Quadword* data = nullptr;
    u32 count = 0;  // quadwords

    // Finds the tag at the address and its data.
    Fault read() {
        tag = quadwordsAt(address, 1);
        if (!tag)
            return {"no memory at", address};
        kind = tag->word[0] & 0x70000000;
        count = tag->word[0] & 0xFFFF;
        target = tag->word[1];
        if (kind == 0 || kind == 0x40000000)
            return {"no tag:", tag->word[0]};
        if (kind == dma::call && calls == mostCalls)
            return {"too many calls inside each other, the last to", target};
        const u32 dataAddress = kind == dma::ref ? target : address + 16;
        data = quadwordsAt(dataAddress, count);
        return data ? Fault{} : Fault{"no memory for data at", dataAddress};
    }

    // Moves on to the next tag.
    void advance() {
        const u32 behind = address + 16 + (kind == dma::ref ? 0 : count * 16);
        ended = kind == dma::end || (kind == dma::ret && calls == 0);
        address = kind == dma::next || kind == dma::call ? target : behind;
        if (kind == dma::call)
            returnTo[calls++] = behind;
        if (kind == dma::ret && !ended)
            address = returnTo[--calls];
    }

private:
    u32 kind = 0, target = 0;
    u32 returnTo[mostCalls] = {}, calls = 0;
};

// A frame's packets are scattered over memory and are read once. So a second cursor runs some tags ahead and
// prefetches what it finds.
class Scout {
public:
    explicit Scout(u32 firstTag) : cursor(firstTag) {
        for (u32 i = 0; i < lead; i++)
            step();
    }

    void step() {
        if (cursor.ended || cursor.read())
            return;
        const u32 wanted = blind || drawing::isSilent() ? 0 : std::min(cursor.count, mostQuadwords);
        cursor.advance();
        __builtin_prefetch(quadwordsAt(cursor.address, 1));
        for (u32 i = 0; i < wanted; i += 4)
            __builtin_prefetch(cursor.data + i);
    }

private:
    static constexpr u32 lead = 5;            // tags
    static constexpr u32 mostQuadwords = 64;  // the processor prefetches the rest by itself
    Cursor cursor;
};

// Calls receive(tag, data, quadwords) for each tag of a chain. Afterwards the address is the one after the
// last tag's data or, with a fault, the address of the tag where it happened.
template <class Receive>
Fault followTags(u32& address, Receive&& receive) {
    Cursor cursor(address);
    Scout scout(address);
    for (u32 tags = 0; tags < mostTags; tags++) {
        scout.step();
        if (const Fault fault = cursor.read())
            return fault;
        if (const Fault fault = receive(*cursor.tag, cursor.data, cursor.count))
            return fault;
        if (chain_watch::isOn) {
            chain_watch::note(cursor.tag, 1);
            chain_watch::note(cursor.data, cursor.count);
        }
        cursor.advance();
        address = cursor.address;
        if (cursor.ended)
            return {};
    }
    return {"a loop through", address};
}

// Prints a line when there was a fault.
bool isSound(const Fault& fault, u32 tag) {
    if (!fault)
        return true;
    if (drawing::isSilent())  // another thread prints it
        return false;
    std::printf("DMA: chain broken off at tag 0x%07X: %s 0x%X\n", tag, fault.text, fault.number);
    brokenOff++;
    return false;
}

// Chains are executed while the game writes the next one. When two threads share a chain, each draws one half
// and follows the other half silently. That takes little time, and both then know what the vector unit's
// memory holds.
constinit vif1::Interface interfaces[2];
constinit bool areAlike = false;  // at the end of the last chain

constexpr u32 never = ~0u;
struct Task {
    u32 firstTag = 0;
    bool isQueued = false;
    u32 secondHalf = never;  // begins after this many calls of the vector unit's programs
};
constinit Task task;
constinit raster::Progress begun, halved, drawn;

// Work to do when the present chain is drawn: null for none, `nothingDrawn` when no chain is being drawn.
void nothingDrawn() {}
constinit std::atomic<void (*)()> behindChain = nothingDrawn;
constinit thread_local bool drawsChains = false;

// Executes the chain. Calls beforeSecondHalf() before each tag of the second half.
template <class F>
void takeChain(vif1::Interface& interface, vif1::Run& run, const F& beforeSecondHalf) {
    u32 address = task.firstTag;
    const Fault fault = followTags(address, [&](const Quadword& tag, const Quadword* data, u32 count) {
        if (run.statistics.programCalls >= task.secondHalf && !interface.hasInput())
            beforeSecondHalf();
        run.statistics.tags++;
        run.statistics.calls += (tag.word[0] & 0x70000000) == dma::call;
        run.statistics.quadwords += 1 + count;
        // The upper half of the tag comes before its data.
        if (data == &tag + 1)
            return interface.execute(tag.word + 2, 2 + 4 * count, run);
        const Fault inTag = interface.execute(tag.word + 2, 2, run);
        return inTag ? inTag : interface.execute(data->word, 4 * count, run);
    });
    if (isSound(fault, address))
        return;
    interface.reset();
    drawing::resetPath(1);
    drawing::resetPath(2);
    if (!run.frameEnded)  // or a caller that counts frames would wait for ever
        run.report(vif::frameMark);
}

void drawAtOnce() {
    takeChain(interfaces[0], lastRun, [] {});
    raster::finishAll();
}

void drawFirstHalf() {
    drawing::open(0);
    takeChain(interfaces[0], lastRun, drawing::close);
    drawing::close();
}

void drawSecondHalf() {
    drawing::beSilent();
    vif1::Run run = {lastRun.handler, lastRun.argument, false, {}};
    takeChain(interfaces[1], run, [] { drawing::open(1); });
    drawing::open(1);
    drawing::close();
}

void* takeChains(void*) {
    drawsChains = true;
    for (u64 chain = 1;; chain++) {
        begun.await(chain, raster::Place::Chain);
        if (task.isQueued) {
            drawFirstHalf();
            if (task.secondHalf == never) {
                drawing::open(1);
                drawing::close();
            }
            drawing::finish();
        } else {
            drawAtOnce();
        }
        if (void (*const work)() = behindChain.exchange(nothingDrawn))
            work();
        drawn.reach(chain);
    }
}

void* takeSecondHalves(void*) {
    drawsChains = true;
    for (u64 chain = 1;; chain++) {
        halved.await(chain, raster::Place::SecondHalf);
        drawSecondHalf();
    }
}

void* takePackets(void*) {
    drawsChains = true;
    for (;;)
        drawing::drawQueues();
}

// Whether there are enough drawing threads to fill this place. Starts its thread the first time.
template <raster::Place place, void* (*work)(void*)>
bool hasThread() {
    if (raster::threadCount() <= i32(place))
        return false;
    static const bool started = raster::startThread(work);
    return started;
}

}  // namespace

void startVif1Chain(u32 firstTag, MarkHandler handler, void* argument) {
    const DrawingThread alone;
    finishDrawing();
    readBlindSetting();
    const u32 calls = lastRun.statistics.programCalls;  // most frames are like the one before
    lastRun = {handler, argument, false, {}};
    task = {firstTag};
    if (blind || register_log::isOn() || chain_watch::isOn ||
        !hasThread<raster::Place::Chain, takeChains>()) {
        areAlike = false;
        drawAtOnce();
        return;
    }
    task.isQueued = hasThread<raster::Place::Packets, takePackets>();
    const bool isHalved =
        task.isQueued && calls >= worthHalving && hasThread<raster::Place::SecondHalf, takeSecondHalves>();
    if (isHalved) {
        task.secondHalf = calls / 2;
        if (!areAlike)
            interfaces[1] = interfaces[0];
        halved.reach(halved.reached() + 1);
    }
    areAlike = isHalved;
    behindChain = nullptr;
    begun.reach(begun.reached() + 1);
}

bool runVif1Chain(u32 firstTag, MarkHandler handler, void* argument) {
    const u32 before = brokenOff;
    startVif1Chain(firstTag, handler, argument);
    finishDrawing();
    return brokenOff == before;
}

void awaitChain() {
    if (drawsChains)
        return;
    const u64 last = begun.reached();
    if (drawn.reached() < last)
        drawn.await(last, raster::Place::Caller);
    if (chain_watch::isOn)
        chain_watch::check();
}

void helpDrawing(u64 microseconds) {
    const u64 last = begun.reached();
    if (drawn.reached() < last)
        drawn.await(last, raster::Place::Caller, i64(microseconds) * 1000);
}

void finishDrawing() {
    awaitChain();
    raster::finishAll();
}

void whenDrawn(void (*work)()) {
    void (*none)() = nullptr;
    if (behindChain.compare_exchange_strong(none, work))
        return;
    finishDrawing();
    work();
}

u32 runGifChain(u32 firstTag) {
    lastRun.statistics.segments++;
    u32 address = firstTag;
    const Fault fault = followTags(address, [](const Quadword&, const Quadword* data, u32 count) -> Fault {
        drawing::lend(3, data, count);
        return {};
    });
    if (isSound(fault, address))
        return address;
    drawing::resetPath(3);
    return 0;
}

void sendGif(const void* packet, u32 quadwords) {
    const DrawingThread alone;
    finishDrawing();
    drawing::send(3, static_cast<const Quadword*>(packet), quadwords);
}

void copyFromScratchpad(u32 mainAddress, u32 scratchOffset, u32 quadwords) {
    constexpr u32 scratchpadSize = 16384;
    void* const to = memory::fromDevice(mainAddress, quadwords * 16);
    if (!to || scratchOffset > scratchpadSize || quadwords > (scratchpadSize - scratchOffset) / 16)
        stop("a copy from the scratchpad runs over an end");
    std::memcpy(to, memory::scratchpad() + scratchOffset, quadwords * 16);
}

bool sendVif0Chain(u32 firstTag) {
    u32 address = firstTag;
    const Fault fault =
        followTags(address, [](const Quadword&, const Quadword*, u32) -> Fault { return {}; });
    return isSound(fault, address);
}

}  // namespace platform::graphics

platform::testing::ChainStatistics platform::testing::chainStatistics() {
    graphics::finishDrawing();
    return graphics::lastRun.statistics;
}

platform::u32 platform::testing::chainsBrokenOff() {
    graphics::finishDrawing();
    return graphics::brokenOff;
}

platform::Vu1& platform::testing::vu1() {
    graphics::awaitChain();
    graphics::areAlike = false;
    return graphics::interfaces[0].unit;
}
