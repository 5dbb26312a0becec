#include "core/text/string.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <utility>

#include "core/memory/memory.h"

namespace corvanta {
namespace {

constexpr int leastStorage = 16;  // of a text that grows; copies are sized exactly

// Returns the end of the copied text. Source and target may overlap.
char* put(char* to, StringRef from) {
    if (from.length > 0)
        std::memmove(to, from.text, size_t(from.length));
    return to + from.length;
}

template <class Value>
void print(String& to, const char* format, int precision, Value value) {
    to.resize(leastStorage);
    const int count = std::snprintf(to.data(), size_t(to.length) + 1, format, precision, value);
    const bool complete = count <= to.length;
    to.resize(count + 1);
    if (!complete)
        std::snprintf(to.data(), size_t(count) + 1, format, precision, value);
}

}  // namespace

String::String(StringRef source) : String(source, {}, {}) {}

String::String(String&& other) noexcept : String() { *this = std::move(other); }

String::String(StringRef a, StringRef b, StringRef c, StringRef d, StringRef e) : String() {
    const int total = a.length + b.length + c.length + d.length + e.length;
    if (total == 0)
        return;
    moveTo(total + 1);
    put(put(put(put(put(data(), a), b), c), d), e);
    setLength(total);
}

String::~String() {
    if (capacity > 0)
        Memory::StringFree(data());
}

String& String::operator=(StringRef source) {
    splice(0, length, source);
    return *this;
}

String& String::operator=(String&& other) noexcept {
    if (this == &other)
        return *this;
    if (capacity > 0)
        Memory::StringFree(data());
    static_cast<StringRef&>(*this) = std::exchange(static_cast<StringRef&>(other), StringRef("", 0));
    capacity = std::exchange(other.capacity, 0);
    return *this;
}

String& String::operator+=(StringRef more) {
    splice(length, 0, more);
    return *this;
}

String& String::operator+=(char c) { return *this += StringRef(&c, 1); }

void String::reserve(int characters) {
    if (characters >= capacity)
        moveTo(std::max(characters + 1, leastStorage));
}

void String::resize(int bytes) {
    const int characters = std::max(bytes, 1) - 1;
    reserve(characters);
    if (characters > length)
        std::memset(data() + length, 0, size_t(characters - length));
    setLength(characters);
}

void String::erase(int position, int count) {
    position = std::clamp(position, 0, length);
    splice(position, std::clamp(count, 0, length - position), {});
}

void String::insert(int position, StringRef more) { splice(std::clamp(position, 0, length), 0, more); }

void String::removeChar(char c) {
    if (length > 0)
        setLength(int(std::remove(data(), data() + length, c) - text));
}

void String::removeAll(StringRef needle) {
    int found = find(needle);
    if (found < 0)
        return;
    const String wanted = needle;  // the needle may be a view of this text
    while (found >= 0) {
        erase(found, wanted.length);
        found = find(wanted, found - wanted.length + 1);
    }
}

void String::replaceChar(char from, char to) {
    replaceCharExact(lowerAscii(from), to);
    replaceCharExact(upperAscii(from), to);
}

void String::replaceCharExact(char from, char to) { std::replace(data(), data() + length, from, to); }

void String::replaceAll(StringRef from, StringRef to) {
    int found = find(from);
    if (found < 0)
        return;
    String result;
    result.reserve(length);
    int start = 0;
    for (; found >= 0; found = find(from, start)) {
        result += slice(start, found);
        result += to;
        start = found + from.length;
    }
    result += slice(start, length);
    *this = std::move(result);
}

void String::replaceLast(StringRef from, StringRef to) {
    const int found = findLast(from);
    if (found >= 0)
        splice(found, from.length, to);
}

void String::makeLower() { std::transform(begin(), end(), data(), lowerAscii); }

void String::makeUpper() { std::transform(begin(), end(), data(), upperAscii); }

void String::setDec(int value, int minDigits) { print(*this, "%.*d", std::max(minDigits, 1), value); }

void String::setDecUnsigned(unsigned value, int minDigits) {
    print(*this, "%.*u", std::max(minDigits, 1), value);
}

// Replaces some characters. The replacement may be a view of this text.
void String::splice(int position, int count, StringRef replacement) {
    if (count == 0 && replacement.empty())
        return;
    const StringRef front = slice(0, position);
    const StringRef back = slice(position + count, length);
    const int newLength = front.length + replacement.length + back.length;

    const bool own = replacement.text >= text && replacement.text < text + capacity;
    if (newLength < capacity && (back.empty() || !own)) {
        put(data() + position + replacement.length, back);
        put(data() + position, replacement);
        setLength(newLength);
        return;
    }

    String result;
    result.moveTo(newLength < capacity ? capacity
                                       : std::max({newLength + 1, capacity + capacity / 2, leastStorage}));
    put(put(put(result.data(), front), replacement), back);
    result.setLength(newLength);
    *this = std::move(result);
}

void String::setLength(int characters) {
    length = characters;
    data()[length] = 0;
}

void String::moveTo(int bytes) {
    char* const storage = static_cast<char*>(Memory::StringAlloc(bytes));
    put(storage, *this);
    if (capacity > 0)
        Memory::StringFree(data());
    text = storage;
    capacity = bytes;
    setLength(length);
}

String dec(int value, int minDigits) {
    String result;
    result.setDec(value, minDigits);
    return result;
}

String dec(unsigned value, int minDigits) {
    String result;
    result.setDecUnsigned(value, minDigits);
    return result;
}

String dec(float value, int decimals) {
    String result;
    print(result, "%.*f", std::max(decimals, 0), double(value));
    return result;
}

String hex(int value, int minDigits) {
    String result;
    print(result, "%.*X", std::clamp(minDigits, 1, 8), unsigned(value));
    return result;
}

String hash2String(unsigned value) { return String("#", hex(int(value), 8)); }

HString hashStrings(StringRef a, StringRef b, StringRef c, StringRef d) { return String(a, b, c, d).hash(); }

String lowerCase(StringRef text) {
    String result = text;
    result.makeLower();
    return result;
}

void String::makeUpperLatin1() {
    replaceAll("\xDF", "SS");  // sharp s
    for (const char small : StringRef("\xE1\xE9\xED\xF3\xFA\xE4\xF6\xFC\xE8\xF1"))
        replaceCharExact(small, char(small - 0x20));
    makeUpper();
}

String toUpperLatin1(StringRef text) {
    String result = text;
    result.makeUpperLatin1();
    return result;
}

int printToConsole(const char* format, ...) {
    char buffer[1024];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(buffer, sizeof buffer, format, arguments);
    va_end(arguments);
    return std::printf("%s", buffer);
}

}  // namespace corvanta
