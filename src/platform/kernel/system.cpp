#include "platform/system.h"

#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <cstring>

#include "platform/kernel/exit_hooks.h"
#include "platform/settings.h"

namespace platform::system {
namespace {

constexpr int maxHooks = 16;
std::atomic<void (*)()> hooks[maxHooks];
std::atomic<int> hookCount = 0;
std::atomic<pid_t> ending = 0;  // the thread that ends the program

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
    const int index = hookCount.fetch_add(1);
    if (index < maxHooks) {
        hooks[index] = hook;
        return;
    }
    std::printf("System: more than %d devices want to finish at the end\n", maxHooks);
    exit(1);
}

void exit(i32 code) {
    pid_t first = 0;
    if (!ending.compare_exchange_strong(first, gettid()) && first != gettid()) {
        for (;;)  // another thread is at it
            pause();
    }
    // A hook that ends the program itself comes back here: the hooks that are left still run.
    for (int left; (left = hookCount.load()) > 0;) {
        hookCount = left - 1;
        if (void (*const hook)() = left <= maxHooks ? hooks[left - 1].load() : nullptr)
            hook();
    }
    std::fflush(stdout);
    _exit(code);
}

}  // namespace platform::system
