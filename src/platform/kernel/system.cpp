#include "platform/system.h"

#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <cstring>
#include <mutex>

#include "platform/host_heap.h"
#include "platform/kernel/exit_hooks.h"
#include "platform/kernel/scheduler.h"
#include "platform/settings.h"

namespace platform::system {
namespace {

std::mutex lock;
constinit HostVector<void (*)()> hooks;
std::atomic<pid_t> ending = 0;  // the thread that ends the program

// Also in a file or a pipe the console has each line at once: a crash keeps none back. Static objects print,
// too, so this comes before them.
[[gnu::constructor(101)]] void writeLineByLine() { std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); }

// Null when none is left.
auto takeLatestHook() {
    const std::lock_guard guard(lock);
    void (*hook)() = nullptr;
    if (!hooks.empty()) {
        hook = hooks.back();
        hooks.pop_back();
    }
    return hook;
}

}  // namespace

LauncherArguments launcherArguments() {
    unsigned value[5] = {};
    std::sscanf(settings::text(settings::Key::Launcher), "%u,%u,%u,%u,%u", &value[0], &value[1], &value[2],
                &value[3], &value[4]);
    return {u16(value[0]), u16(value[1]), u16(value[2]), u16(value[3]), u16(value[4])};
}

i32 language() { return i32(settings::number(settings::Key::Language)); }

i32 aspect() { return i32(settings::number(settings::Key::Aspect)); }

const char* bootPath() {
    const char* const region = settings::text(settings::Key::Region);
    if (std::strcmp(region, "america") == 0)
        return "cdrom0:\\TQVB";
    if (std::strcmp(region, "japan") == 0)
        return "cdrom0:\\PLMQ";
    return "cdrom0:\\KRTA";
}

void atExit(void (*hook)()) {
    const std::lock_guard guard(lock);
    hooks.push_back(hook);
}

void exit(i32 code) {
    pid_t first = 0;
    if (!ending.compare_exchange_strong(first, gettid()) && first != gettid()) {
        for (;;)  // another thread is at it
            pause();
    }
    kernel::scheduler::stop();
    while (auto* const hook = takeLatestHook())  // one that calls exit itself leaves the rest to that call
        hook();
    std::fflush(stdout);
    _exit(code);
}

}  // namespace platform::system
