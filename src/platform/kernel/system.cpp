#include "platform/system.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <mutex>
#include <string_view>
#include <tuple>

#include "platform/host_heap.h"
#include "platform/iop/host_paths.h"
#include "platform/kernel/exit_hooks.h"
#include "platform/kernel/scheduler.h"
#include "platform/settings.h"

namespace platform::system {
namespace {

std::mutex lock;
constinit HostVector<void (*)()> hooks;
std::atomic<pid_t> ending = 0;  // the thread that ends the program

// The console gets each line at once, even when it is a file or a pipe: a crash loses none. Static objects
// print, too, so this runs before their constructors.
[[gnu::constructor(101)]] void writeLineByLine() { std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); }

// A save that hits the file size limit fails as on a full disk, and the game goes on.
[[gnu::constructor]] void outliveFileLimits() { std::signal(SIGXFSZ, SIG_IGN); }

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

bool isLanguageSet() { return *settings::text(settings::Key::Language); }

// The language of the machine's locale, such as "fr_CA.UTF-8"; English for one that the console doesn't know.
i32 languageOfMachine() {
    constexpr std::string_view names[] = {"ja", "en", "fr", "es", "de", "it", "nl", "pt"};
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* const locale = std::getenv(variable); locale && *locale) {
            const std::string_view name(locale, std::strcspn(locale, "_.@"));
            const auto found = std::ranges::find(names, name);
            return found == std::end(names) ? 1 : i32(found - names);
        }
    return 1;
}

HostString keptLanguagePath() { return HostString(settings::text(settings::Key::Data)) + "/language"; }

}  // namespace

LauncherArguments launcherArguments() {
    unsigned value[5] = {};
    std::sscanf(settings::text(settings::Key::Launcher), "%u,%u,%u,%u,%u", &value[0], &value[1], &value[2],
                &value[3], &value[4]);
    return {u16(value[0]), u16(value[1]), u16(value[2]), u16(value[3]), u16(value[4])};
}

i32 language() {
    return isLanguageSet() ? i32(settings::number(settings::Key::Language)) : languageOfMachine();
}

void keepLanguage(i32 number) {
    const HostString path = keptLanguagePath();
    paths::makeDirectories(path);
    if (std::FILE* const file = std::fopen(path.c_str(), "we")) {
        std::fprintf(file, "%d\n", number);
        std::fclose(file);
    } else {
        std::printf("The language can't be kept in %s\n", path.c_str());
    }
}

i32 keptLanguage() {
    i32 number = -1;
    if (std::FILE* const file = isLanguageSet() ? nullptr : std::fopen(keptLanguagePath().c_str(), "re")) {
        std::ignore = std::fscanf(file, "%d", &number);  // nothing changes when there is no number
        std::fclose(file);
    }
    return number;
}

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
        for (;;)  // another thread is ending the program
            pause();
    }
    kernel::scheduler::stop();
    while (auto* const hook = takeLatestHook())  // a hook that calls exit leaves the rest to that call
        hook();
    std::fflush(stdout);
    _exit(code);
}

}  // namespace platform::system
