#include "platform/cards.h"

#include <unistd.h>

#include <algorithm>
#include <mutex>
#include <optional>
#include <utility>

#include "platform/clock.h"
#include "platform/host/script.h"
#include "platform/iop/card.h"
#include "platform/kernel/exit_hooks.h"
#include "platform/settings.h"
#include "platform/testing.h"

namespace platform::cards {
namespace {

struct Handle {
    Card* card = nullptr;  // null while it is free
    CardFile file;
};

struct Slots {
    Slots() {
        for (i32 port = 0; port < ports; ++port) {
            if (std::string_view(settings::text(port ? settings::Key::Card1 : settings::Key::Card0)) == "in")
                cards[port].insert(port);
        }
    }

    std::mutex lock;
    Card cards[ports];
    Handle handles[16];
    std::optional<i32> result;  // of the request in flight
    i32 requestsUntilPull = 0;  // for tests
};

// The player may close the window while a game is being saved: the save gets up to two seconds to finish.
// With the stepped clock its thread has stopped by now.
void finishJobs(Slots& all) {
    constexpr i32 mostTries = 200, pause = 10'000;  // microseconds
    const auto isInJob = [&] {
        const std::scoped_lock guard(all.lock);
        return std::ranges::any_of(all.cards, &Card::isInJob);
    };
    for (i32 tries = 0; isInJob() && !clock::isStepped() && tries < mostTries; ++tries)
        usleep(pause);
}

Slots& slots() {
    static Slots all;
    [[maybe_unused]] static const bool finishesAtExit = (system::atExit([] { finishJobs(all); }), true);
    return all;
}

// A request is carried out at once; its result waits for `sync`.
bool request(auto carryOut) {
    script::update();
    Slots& all = slots();
    const std::scoped_lock guard(all.lock);
    if (all.result)
        return false;
    if (all.requestsUntilPull > 0 && --all.requestsUntilPull == 0)
        all.cards[0].pull();
    all.result = carryOut(all);
    return all.result.has_value();
}

bool askCard(i32 port, i32 slot, auto operation, auto... arguments) {
    return port >= 0 && port < ports && slot == 0 &&
           request([&](Slots& all) { return (all.cards[port].*operation)(arguments...); });
}

bool askFile(i32 handle, auto operation) {
    return request([&](Slots& all) -> std::optional<i32> {
        if (handle < 0 || handle >= std::ssize(all.handles) || !all.handles[handle].card)
            return {};
        return operation(all.handles[handle]);
    });
}

auto withCard(i32 port, auto operation) {
    Slots& all = slots();
    const std::scoped_lock guard(all.lock);
    return operation(all.cards[port]);
}

enum CardVerb : i32 { pullVerb, insertVerb, unformatVerb, fillVerb };

void actOnCard(const script::Action& action) {
    const auto [port, verb, clusters, unused] = action.value;
    withCard(port, [&](Card& card) {
        if (verb == pullVerb)
            card.pull();
        else if (verb == insertVerb)
            card.insert(port);
        else if (verb == unformatVerb)
            card.unformat();
        else
            card.leaveFree(clusters);
    });
}

template <i32 port>
bool readCardAction(script::Words& words, u32 field, script::Actions& actions) {
    i32 verb = 0, clusters = 0;
    if (!words.oneOf({"pull", "insert", "unformat", "fill"}, verb) ||
        (verb == fillVerb && !words.number(0, CardDirectory::capacity, clusters)))
        return false;
    actions.push_back({field, actOnCard, {port, verb, clusters}});
    return true;
}

[[gnu::constructor]] void registerCards() {
    script::registerDevice("card0", readCardAction<0>);
    script::registerDevice("card1", readCardAction<1>);
}

}  // namespace

bool info(i32 port, i32 slot, i32* type, i32* freeClusters, i32* formatted) {
    return askCard(port, slot, &Card::info, type, freeClusters, formatted);
}

bool format(i32 port, i32 slot) { return askCard(port, slot, &Card::format); }

bool unformat(i32 port, i32 slot) { return askCard(port, slot, &Card::unformat); }

bool list(i32 port, i32 slot, const char* pattern, i32 page, i32 maximum, Entry* to) {
    const std::string_view all = pattern ? pattern : "";
    return (all == "*" || all == "/*") && page >= 0 && maximum > 0 && to &&
           askCard(port, slot, &Card::list, all == "/*", page, maximum, to);
}

bool changeDirectory(i32 port, i32 slot, const char* name) {
    return name && askCard(port, slot, &Card::changeDirectory, name);
}

bool makeDirectory(i32 port, i32 slot, const char* name) {
    return name && askCard(port, slot, &Card::makeDirectory, name);
}

bool remove(i32 port, i32 slot, const char* name) { return name && askCard(port, slot, &Card::remove, name); }

bool freeEntries(i32 port, i32 slot, const char* directory) {
    return directory && askCard(port, slot, &Card::freeEntries, directory);
}

bool open(i32 port, i32 slot, const char* name, i32 mode) {
    const bool isMode = mode == forReading || mode == forWriting || mode == forUpdate || mode == forCreating;
    if (port < 0 || port >= ports || slot != 0 || !name || !isMode)
        return false;
    return request([&](Slots& all) -> i32 {
        Handle* const handle = std::ranges::find(all.handles, nullptr, &Handle::card);
        if (handle == std::end(all.handles))
            return noHandle;
        if (const i32 trouble = all.cards[port].open(name, mode, handle->file))
            return trouble;
        handle->card = &all.cards[port];
        return i32(handle - all.handles);
    });
}

bool seek(i32 handle, i32 offset, i32 mode) {
    return mode >= fromHere && mode <= fromEnd &&
           askFile(handle, [&](Handle& open) { return open.card->seek(open.file, offset, mode); });
}

bool read(i32 handle, void* to, i32 bytes) {
    return to && bytes >= 0 &&
           askFile(handle, [&](Handle& open) { return open.card->read(open.file, to, bytes); });
}

bool write(i32 handle, const void* from, i32 bytes) {
    return from && bytes >= 0 &&
           askFile(handle, [&](Handle& open) { return open.card->write(open.file, from, bytes); });
}

bool close(i32 handle) {
    return askFile(handle, [](Handle& open) { return std::exchange(open.card, nullptr)->close(open.file); });
}

bool sync(Wait, i32* result) {
    Slots& all = slots();
    const std::scoped_lock guard(all.lock);
    if (result)
        *result = all.result.value_or(refused);
    all.result.reset();
    return true;
}

bool beginJob(i32 port) {
    return port >= 0 && port < ports && withCard(port, [](Card& card) { return card.beginJob(); });
}

bool endJob(i32 port, bool keep) {
    return port >= 0 && port < ports && withCard(port, [&](Card& card) { return card.endJob(keep); });
}

}  // namespace platform::cards

namespace platform::testing {

void pullCardAfter(i32 requests) {
    cards::Slots& all = cards::slots();
    const std::scoped_lock guard(all.lock);
    all.requestsUntilPull = requests;
}

}  // namespace platform::testing
