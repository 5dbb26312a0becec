#include "platform/settings.h"

#include <arpa/inet.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <mutex>
#include <ranges>
#include <string_view>

#include "platform/host_heap.h"
#include "platform/kernel/clock_hooks.h"
#include "platform/kernel/scheduler.h"
#include "platform/testing.h"

namespace platform::settings {
namespace {

struct Setting {
    Key key;
    const char* name;  // in the file; the environment has CORVANTA_ and the name in capitals, "." as "_"
    const char* standard;
    const char* choices = nullptr;  // "one|two"; null: any text
    i64 lowest = 0, highest = -1;   // of a number; any text when highest is below lowest
};

constexpr Setting table[] = {
    {Key::Disc, "disc", SAMPLE_DISC},
    {Key::Data, "data", nullptr},  // below the user's data directory
    {Key::Region, "region", "europe", "europe|america|japan"},
    {Key::Language, "language", "", nullptr, 0, 7},
    {Key::Aspect, "aspect", "0", nullptr, 0, 2},
    {Key::Launcher, "launcher", "0,0,0,0,0"},
    {Key::Clock, "clock", "real", "real|stepped"},
    {Key::Video, "video", "window", "window|none|blind"},
    {Key::Window, "window", "2", nullptr, 0, 16},
    {Key::Audio, "audio", "device", "device|none"},
    {Key::Threads, "threads", "0", nullptr, 0, 256},
    {Key::Script, "script", ""},
    {Key::Frames, "frames", ""},
    {Key::FramesEvery, "frames.every", "1", nullptr, 1, 1'000'000},
    {Key::Wav, "wav", ""},
    {Key::GsLog, "gslog", ""},
    {Key::Keyboard, "keyboard", "pad", "pad|pad2|usb"},
    {Key::KeyCross, "key.cross", "X, Space"},
    {Key::KeySquare, "key.square", "Z"},
    {Key::KeyTriangle, "key.triangle", "S, Escape"},
    {Key::KeyCircle, "key.circle", "D"},
    {Key::KeyL1, "key.l1", "A"},
    {Key::KeyR1, "key.r1", "F"},
    {Key::KeyL2, "key.l2", "Q"},
    {Key::KeyR2, "key.r2", "R"},
    {Key::KeyL3, "key.l3", "1"},
    {Key::KeyR3, "key.r3", "2"},
    {Key::KeyUp, "key.up", "Up"},
    {Key::KeyDown, "key.down", "Down"},
    {Key::KeyLeft, "key.left", "Left"},
    {Key::KeyRight, "key.right", "Right"},
    {Key::KeyStart, "key.start", "Return"},
    {Key::KeySelect, "key.select", "Backspace"},
    {Key::Card0, "card0", "in", "in|out"},
    {Key::Card1, "card1", "out", "in|out"},
    {Key::Wheel, "wheel", "auto"},
    {Key::Server, "server", ""},
    {Key::Port, "port", "7001", nullptr, 1, 65535},
    {Key::Listen, "listen", "127.0.0.1"},
    {Key::ServerPassword, "server.password", ""},
    {Key::LogonName, "logon.name", ""},
    {Key::LogonPassword, "logon.password", ""},
    {Key::NetTimeout, "net.timeout", "10", nullptr, 1, 3600},
};
constexpr int count = int(Key::Count);
static_assert(std::ranges::equal(table, std::views::iota(0, count), {},
                                 [](const Setting& row) { return int(row.key); }),
              "The rows stand in the order of Key");

std::mutex loading;
std::atomic<bool> loaded = false;
std::atomic<const char*> values[count];  // what a caller was given stays valid: nothing is freed

// A copy that stays for as long as the program runs, even when another value replaces it.
const char* keep(const char* value) {
    static HostVector<char*>& all = *std::construct_at(HostAllocator<HostVector<char*>>().allocate(1));
    return all.emplace_back(strdup(value));
}

bool isOneOf(std::string_view choices, std::string_view value) {
    while (!choices.empty()) {
        const size_t end = std::min(choices.find('|'), choices.size());
        if (choices.substr(0, end) == value)
            return true;
        choices.remove_prefix(std::min(end + 1, choices.size()));
    }
    return false;
}

bool isFiveWords(const char* value) {
    for (int i = 0; i < 5; i++) {
        char* end;
        if (!std::isdigit(u8(*value)) || std::strtoul(value, &end, 10) > 0xFFFF ||
            *end != (i < 4 ? ',' : '\0'))
            return false;
        value = end + 1;
    }
    return true;
}

bool isAddress(const char* value) {
    in_addr address;
    return inet_pton(AF_INET, value, &address) == 1;
}

bool isAddressOrName(const char* value) {
    const std::string_view name = value;
    if (!name.empty() && name.find_first_not_of("0123456789.") == name.npos)
        return isAddress(value);
    return std::ranges::all_of(name,
                               [](u8 c) { return std::isalnum(c) || c == '-' || c == '.' || c == '_'; });
}

bool accepts(Key key, const char* value) {
    const Setting& setting = table[int(key)];
    if (setting.choices)
        return isOneOf(setting.choices, value);
    if (key == Key::Launcher)
        return isFiveWords(value);
    if (key == Key::Server)
        return isAddressOrName(value);
    if (key == Key::Listen)
        return isAddress(value);
    if (setting.highest < setting.lowest)
        return true;
    char* end;
    const i64 parsed = std::strtoll(value, &end, 10);
    return end != value && !*end && parsed >= setting.lowest && parsed <= setting.highest;
}

// `where` names the file or the environment in the message.
void take(int index, const char* where, const char* name, const char* value) {
    if (index == count)  // prints only the first word: the rest may be a password that lacks its "="
        std::printf("Settings: %s: there is no '%.*s'\n", where, int(std::strcspn(name, " \t")), name);
    else if (!accepts(Key(index), value))
        std::printf("Settings: %s: %s can't be '%s'\n", where, name, value);
    else
        values[index] = keep(value);
}

// A directory of the user, from the desktop's variable or below the home directory.
HostString userPath(const char* variable, const char* below, const char* name) {
    const char* const directory = std::getenv(variable);
    if (directory && *directory)
        return HostString(directory) + name;
    const char* const home = std::getenv("HOME");
    return HostString(home ? home : ".") + below + name;
}

std::string_view trimmed(std::string_view text) {
    while (!text.empty() && std::isspace(u8(text.front())))
        text.remove_prefix(1);
    while (!text.empty() && std::isspace(u8(text.back())))
        text.remove_suffix(1);
    return text;
}

void readFile(const char* path) {
    std::FILE* const file = std::fopen(path, "re");
    if (!file)
        return;
    char* buffer = nullptr;
    size_t capacity = 0;
    while (getline(&buffer, &capacity, file) >= 0) {
        const std::string_view line = trimmed(std::string_view(buffer).substr(0, std::strcspn(buffer, "#")));
        if (line.empty())
            continue;
        const size_t equals = std::min(line.find('='), line.size());
        const HostString name(trimmed(line.substr(0, equals)));
        const HostString value(trimmed(line.substr(std::min(equals + 1, line.size()))));
        int index = 0;
        while (index < count && name != table[index].name)
            index++;
        take(index, path, name.c_str(), value.c_str());
        const bool isPassword = Key(index) == Key::ServerPassword || Key(index) == Key::LogonPassword;
        if (isPassword && std::strchr(buffer, '#'))
            std::printf("Settings: %s: %s ends at the '#', which starts a comment\n", path, name.c_str());
    }
    std::free(buffer);
    std::fclose(file);
}

bool isVariableOf(const Setting& setting, std::string_view variable) {
    const std::string_view name = setting.name;
    return std::equal(name.begin(), name.end(), variable.begin(), variable.end(),
                      [](char a, char b) { return b == (a == '.' ? '_' : std::toupper(a)); });
}

void readEnvironment() {
    constexpr std::string_view prefix = "CORVANTA_";
    for (char** variable = environ; variable && *variable; variable++) {
        const std::string_view text = *variable;
        const size_t equals = text.find('=');
        if (!text.starts_with(prefix) || equals == text.npos)
            continue;
        const HostString name(text.substr(0, equals));
        int index = 0;
        while (index < count && !isVariableOf(table[index], name.c_str() + prefix.size()))
            index++;
        take(index, "environment", name.c_str(), *variable + equals + 1);
    }
}

void read() {
    for (int i = 0; i < count; i++)
        values[i] = table[i].standard;
    values[int(Key::Data)] = keep(userPath("XDG_DATA_HOME", "/.local/share", "/corvanta").c_str());
    readFile((configurationDirectory() + "/platform.conf").c_str());
    readEnvironment();
    loaded.store(true, std::memory_order_release);
}

void load() {
    if (loaded.load(std::memory_order_acquire))
        return;
    const std::lock_guard lock(loading);
    if (!loaded)
        read();
}

}  // namespace

HostString configurationDirectory() { return userPath("XDG_CONFIG_HOME", "/.config", "/corvanta"); }

const char* text(Key key) {
    load();
    // A stepped run needs neither a window nor a sound device.
    const bool isOutput =
        key == Key::Audio || (key == Key::Video && std::strcmp(values[int(key)], "window") == 0);
    if (isOutput && std::strcmp(values[int(Key::Clock)], "stepped") == 0)
        return "none";
    return values[int(key)];
}

i64 number(Key key) { return std::strtoll(text(key), nullptr, 10); }

const char* standard(Key key) { return table[int(key)].standard; }

}  // namespace platform::settings

namespace platform::testing {

static void restartClock() {
    kernel::scheduler::decide();
    clock::restart();
}

void set(settings::Key key, const char* value) {
    settings::load();
    settings::take(int(key), "test", settings::table[int(key)].name, value);
    if (key == settings::Key::Clock)
        restartClock();
}

void readSettings() {
    settings::read();
    restartClock();
}

}  // namespace platform::testing
