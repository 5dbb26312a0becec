#include "platform/gfx/drawing_queue.h"

#include <algorithm>

#include "platform/gfx/gif.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gfx/raster/workers.h"

namespace platform::drawing {
namespace {

// A command to the thread that draws: one quadword, followed by the data of a copied piece or by a report.
enum class Order : u32 { Copied, Lent, Reset, Report, Close, Skip };
struct alignas(16) Command {
    Order order;
    u32 path : 4, number : 28;  // number: quadwords, or the mark
    const Quadword* data;
};
static_assert(sizeof(Command) == sizeof(Quadword));
struct alignas(16) Report {
    graphics::MarkHandler handler;
    void* argument;
};
static_assert(sizeof(Report) == sizeof(Quadword));

constexpr u32 room = 65536, longestPiece = 4096;  // quadwords
constexpr u32 worthTelling = 2048;                // quadwords; each time costs both sides a cache miss

// A ring buffer. Places in it are counted from the program's start.
class Queue {
public:
    constexpr explicit Queue(raster::Place itsSender) : sender(itsSender) {}

    // Makes room for a command and its data, which never wrap around the ring's end. Returns the place of the
    // data.
    Quadword* append(Order order, u32 path, u32 number, const Quadword* data, u32 size) {
        const u32 toEnd = room - u32(written % room), skipped = size > toEnd ? toEnd : 0;
        if (written + skipped + size > taken.reached() + room) {
            published.reach(written);
            taken.await(written + skipped + size - room, sender);
        }
        if (skipped) {
            reinterpret_cast<Command&>(ring[written % room]) = {Order::Skip, 0, skipped, nullptr};
            written += skipped;
        }
        Quadword* const place = ring + written % room;
        reinterpret_cast<Command&>(*place) = {order, path, number, data};
        written += size;
        return place + 1;
    }
    void publishEnough() {
        if (written - published.reached() >= worthTelling)
            published.reach(written);
    }
    void close() {
        append(Order::Close, 0, 0, nullptr, 1);
        published.reach(written);
    }

    void obeyUntilClosed() {
        for (bool isOpen = true; isOpen;) {
            published.await(done + 1, raster::Place::Packets);
            for (const u64 end = published.reached(); done < end;) {
                for (const u64 next = std::min(end, done + worthTelling); done < next;) {
                    const Quadword* const place = ring + done % room;
                    isOpen = reinterpret_cast<const Command*>(place)->order != Order::Close;
                    done += obey(place);
                }
                taken.reach(done);
            }
        }
    }

private:
    // Returns the quadwords up to the next command.
    static u32 obey(const Quadword* place) {
        const Command& command = *reinterpret_cast<const Command*>(place);
        switch (command.order) {
            case Order::Copied:
                gs::gifData(command.path, place + 1, command.number, false);
                return 1 + command.number;
            case Order::Lent:
                gs::gifData(command.path, command.data, command.number, true);
                return 1;
            case Order::Reset:
                gs::resetPath(command.path);
                return 1;
            case Order::Report: {
                const Report& report = *reinterpret_cast<const Report*>(place + 1);
                report.handler(report.argument, command.number);
                return 2;
            }
            case Order::Close:
                return 1;
            default:
                return command.number;
        }
    }

    alignas(64) Quadword ring[room] = {};
    raster::Progress published, taken;
    alignas(64) u64 written = 0;
    const raster::Place sender;
    alignas(64) u64 done = 0;
};
constinit Queue queues[] = {Queue(raster::Place::Chain), Queue(raster::Place::SecondHalf)};
constinit u64 chains = 0;
constinit raster::Progress drawnChains;

constinit thread_local Queue* own = nullptr;  // null: what the thread sends is drawn at once
constinit thread_local bool silent = false;

}  // namespace

void open(u32 queue) {
    own = &queues[queue];
    silent = false;
}

void close() {
    if (!silent)
        own->close();
    silent = true;
}

void beSilent() { silent = true; }
bool isSilent() { return silent; }

void finish() {
    drawnChains.await(++chains, raster::Place::Chain);
    own = nullptr;
    silent = false;
}

void drawQueues() {
    for (Queue& queue : queues)
        queue.obeyUntilClosed();
    raster::finishAll();
    drawnChains.reach(drawnChains.reached() + 1);
}

void send(u32 path, const Quadword* data, u32 quadwords) {
    if (silent)
        return;
    if (!own)
        return gs::gifData(path, data, quadwords, false);
    for (u32 done = 0, count; done < quadwords; done += count) {
        count = std::min(quadwords - done, longestPiece);
        std::copy_n(data + done, count, own->append(Order::Copied, path, count, nullptr, 1 + count));
        own->publishEnough();
    }
}

void lend(u32 path, const Quadword* data, u32 quadwords) {
    if (silent)
        return;
    if (!own)
        return gs::gifData(path, data, quadwords, true);
    own->append(Order::Lent, path, quadwords, data, 1);
    own->publishEnough();
}

void resetPath(u32 path) {
    if (silent)
        return;
    if (!own)
        return gs::resetPath(path);
    own->append(Order::Reset, path, 0, nullptr, 1);
}

void report(graphics::MarkHandler handler, void* argument, u32 mark) {
    if (silent || !handler)
        return;
    if (!own)
        return handler(argument, mark);
    *reinterpret_cast<Report*>(own->append(Order::Report, 0, mark, nullptr, 2)) = {handler, argument};
}

}  // namespace platform::drawing
