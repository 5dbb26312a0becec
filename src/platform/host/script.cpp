#include "platform/host/script.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <mutex>

#include "platform/clock.h"
#include "platform/kernel/clock_hooks.h"
#include "platform/settings.h"
#include "platform/system.h"
#include "platform/testing.h"

namespace platform::script {
namespace {

constexpr std::string_view blanks = " \t\r";

struct Device {
    std::string_view name;
    Reader read;
};

bool readQuit(Words&, u32 field, Actions& actions) {
    actions.push_back({field, [](const Action&) { system::exit(0); }});
    return true;
}

HostVector<Device>& devices() {
    static HostVector<Device> all{{"quit", readQuit}};
    return all;
}

std::mutex lock;
constinit Actions actions;  // sorted by field
size_t done = 0;            // actions that have run
bool loaded = false;

bool readLine(std::string_view line, u32 start, i32& field, Actions& into) {
    Words words(line);
    if (words.atEnd() || line.starts_with('#'))  // a comment
        return true;
    if (!words.number(field, INT32_MAX, field))  // fields must ascend
        return false;
    const auto device = std::ranges::find(devices(), words.next(), &Device::name);
    return device != devices().end() && device->read(words, start + u32(field), into) && words.atEnd();
}

// Adds all the lines to those that wait, or names the first bad one and adds none.
bool add(std::string_view text, u32 start, const char* name) {
    Actions added;
    i32 field = 0;
    for (i32 number = 1; !text.empty(); ++number) {
        const size_t end = std::min(text.find('\n'), text.size());
        const std::string_view line = text.substr(0, end);
        if (!readLine(line, start, field, added)) {
            std::printf("Script: %s, line %d can't be read: '%.*s'\n", name, number, int(line.size()),
                        line.data());
            return false;
        }
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    actions.insert(actions.end(), added.begin(), added.end());
    std::stable_sort(actions.begin() + ptrdiff_t(done), actions.end(),
                     [](const Action& a, const Action& b) { return a.field < b.field; });
    return true;
}

bool readFile(const char* path, HostString& text) {
    std::FILE* const file = std::fopen(path, "re");
    if (!file)
        return false;
    char part[4096];
    while (const size_t size = std::fread(part, 1, sizeof(part), file))
        text.append(part, size);
    const bool complete = !std::ferror(file);
    std::fclose(file);
    return complete;
}

void load() {
    loaded = true;
    const char* const path = settings::text(settings::Key::Script);
    if (!*path)
        return;
    HostString text;
    if (!readFile(path, text))
        std::printf("Script: %s can't be read\n", path);
    else if (add(text, 0, path))
        return;
    system::exit(1);
}

void runUntil(u32 field) {
    const std::scoped_lock guard(lock);
    if (!loaded)
        load();
    while (done < actions.size() && actions[done].field <= field) {
        const Action& action = actions[done++];
        action.run(action);
    }
}

template <class Number>
bool parseNumber(std::string_view word, Number lowest, Number highest, Number& value) {
    const char* const wordEnd = word.data() + word.size();
    Number parsed = 0;
    const auto [end, error] = std::from_chars(word.data(), wordEnd, parsed);
    if (error != std::errc() || end != wordEnd || !(parsed >= lowest && parsed <= highest))
        return false;
    value = parsed;
    return true;
}

// With the stepped clock each field runs the script; with the host's clock, devices do so by calling
// `update`.
[[gnu::constructor]] void followSteppedClock() { clock::onField(runUntil); }

}  // namespace

std::string_view Words::next() {
    rest.remove_prefix(std::min(rest.find_first_not_of(blanks), rest.size()));
    const std::string_view word = rest.substr(0, rest.find_first_of(blanks));
    rest.remove_prefix(word.size());
    return word;
}

bool Words::number(i32 lowest, i32 highest, i32& value) {
    return parseNumber(next(), lowest, highest, value);
}

bool Words::number(f32 lowest, f32 highest, f32& value) {
    return parseNumber(next(), lowest, highest, value);
}

bool Words::quoted(std::string_view& text) {
    const size_t start = rest.find('"'), end = rest.find('"', start + 1);
    if (start == rest.npos || end == rest.npos || start != rest.find_first_not_of(blanks))
        return false;
    text = rest.substr(start + 1, end - start - 1);
    rest.remove_prefix(end + 1);
    return true;
}

bool Words::oneOf(std::initializer_list<const char*> names, i32& index) {
    const auto found = std::ranges::find(names, next());
    index = i32(found - names.begin());
    return found != names.end();
}

void registerDevice(const char* name, Reader reader) { devices().push_back({name, reader}); }

void update() { runUntil(clock::vblankCount()); }

}  // namespace platform::script

bool platform::testing::runScript(std::string_view text) {
    script::update();
    const u32 now = clock::vblankCount();
    const std::scoped_lock guard(script::lock);
    return script::add(text, now, "test");
}
