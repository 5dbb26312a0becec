#include "platform/gfx/drawing_queue.h"

#include <algorithm>

#include "platform/gfx/gif.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gfx/raster/workers.h"

namespace platform::drawing {
namespace {

// What the thread that draws is told, one quadword, with the data of a copied piece behind it.
enum class Order : u32 { Copied, Lent, Reset, Finish, Skip };
struct alignas(16) Command {
    Order order;
    u32 path : 4, quadwords : 28;
    const Quadword* data;
};
static_assert(sizeof(Command) == sizeof(Quadword));

// A ring. Places in it are counted from the program's start.
constexpr u32 room = 32768, longestPiece = 4096;  // quadwords
constexpr u32 worthTelling = 2048;                // each time costs both sides a cache miss
alignas(64) constinit Quadword ring[room] = {};
constinit raster::Progress published, taken;

// The chain's side.
constinit u64 written = 0;
constinit bool isOpen = false;

// Returns the quadwords up to the next command.
u32 obey(const Quadword* place) {
    const Command& command = *reinterpret_cast<const Command*>(place);
    switch (command.order) {
        case Order::Copied:
            gs::gifData(command.path, place + 1, command.quadwords, false);
            return 1 + command.quadwords;
        case Order::Lent:
            gs::gifData(command.path, command.data, command.quadwords, true);
            return 1;
        case Order::Reset:
            gs::resetPath(command.path);
            return 1;
        case Order::Finish:
            raster::finishAll();
            return 1;
        default:
            return command.quadwords;
    }
}

void* takePackets(void*) {
    for (u64 place = 0;;) {
        published.await(place + 1, raster::Place::Packets);
        for (const u64 end = published.reached(); place < end;) {
            for (const u64 next = std::min(end, place + worthTelling); place < next;)
                place += obey(ring + place % room);
            taken.reach(place);
        }
    }
}

bool hasThread() {
    static const bool started = raster::startThread(takePackets);
    return started;
}

void waitUntilTaken(u64 place) {
    published.reach(written);
    taken.await(place, raster::Place::Chain);
}

// Room for a command with its data, which don't go round the ring's end.
Quadword* append(Order order, u32 path, u32 quadwords, const Quadword* data, u32 size) {
    const u32 toEnd = room - u32(written % room), skipped = size > toEnd ? toEnd : 0;
    if (written + skipped + size > taken.reached() + room)
        waitUntilTaken(written + skipped + size - room);
    if (skipped) {
        reinterpret_cast<Command&>(ring[written % room]) = {Order::Skip, 0, skipped, nullptr};
        written += skipped;
    }
    Quadword* const place = ring + written % room;
    reinterpret_cast<Command&>(*place) = {order, path, quadwords, data};
    written += size;
    return place + 1;
}

void publishEnough() {
    if (written - published.reached() >= worthTelling)
        published.reach(written);
}

}  // namespace

void open() { isOpen = raster::threadCount() > i32(raster::Place::Packets) && hasThread(); }

void send(u32 path, const Quadword* data, u32 quadwords) {
    if (!isOpen)
        return gs::gifData(path, data, quadwords, false);
    for (u32 done = 0, count; done < quadwords; done += count) {
        count = std::min(quadwords - done, longestPiece);
        std::copy_n(data + done, count, append(Order::Copied, path, count, nullptr, 1 + count));
        publishEnough();
    }
}

void lend(u32 path, const Quadword* data, u32 quadwords) {
    if (!isOpen)
        return gs::gifData(path, data, quadwords, true);
    append(Order::Lent, path, quadwords, data, 1);
    publishEnough();
}

void resetPath(u32 path) {
    if (isOpen)
        append(Order::Reset, path, 0, nullptr, 1);
    else
        gs::resetPath(path);
}

void finish() {
    if (!isOpen)
        return raster::finishAll();
    append(Order::Finish, 0, 0, nullptr, 1);
    waitUntilTaken(written);
    isOpen = false;
}

}  // namespace platform::drawing
