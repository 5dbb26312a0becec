#include "core/text/string_ref.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>

#include "core/text/string.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

constexpr std::array<u32, 256> crcTable = [] {
    std::array<u32, 256> table{};
    for (u32 n = 0; n < 256; ++n) {
        u32 c = n;
        for (int bit = 0; bit < 8; ++bit)
            c = c & 1 ? (c >> 1) ^ 0xEDB88320 : c >> 1;
        table[n] = c;
    }
    return table;
}();

bool sameChar(char a, char b) { return lowerAscii(a) == lowerAscii(b); }

bool sameText(const char* a, const char* b, int count) { return std::equal(a, a + count, b, sameChar); }

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// The value of "#" and eight digits, read up to the first that isn't hexadecimal; 0 for other texts.
u32 explicitHash(StringRef name) {
    if (name.length != 9 || name.text[0] != '#')
        return 0;
    u32 value = 0;
    for (const char c : name.slice(1, 9)) {
        if (isDigit(c))
            value = value * 16 + u32(c - '0');
        else if (c >= 'A' && c <= 'F')
            value = value * 16 + u32(c - 'A' + 10);
        else
            break;
    }
    return value;
}

// A CRC-32 that starts at 0 instead of at all ones.
template <class Fold>
HString hashFolded(StringRef name, Fold fold) {
    if (const u32 value = explicitHash(name))
        return {value};
    u32 crc = 0;
    for (const char c : name)
        crc = crcTable[(crc ^ u8(fold(c))) & 0xFF] ^ (crc >> 8);
    return {~crc};
}

}  // namespace

bool StringRef::operator==(StringRef other) const {
    return length == other.length && sameText(text, other.text, length);
}

bool StringRef::operator<(StringRef other) const {
    return std::lexicographical_compare(begin(), end(), other.begin(), other.end(),
                                        [](char a, char b) { return u8(upperAscii(a)) < u8(upperAscii(b)); });
}

bool StringRef::equalsExact(StringRef other) const {
    return std::equal(begin(), end(), other.begin(), other.end());
}

bool StringRef::startsWith(StringRef prefix) const {
    return prefix.length <= length && sameText(text, prefix.text, prefix.length);
}

bool StringRef::startsWith(char c) const { return length > 0 && sameChar(text[0], c); }

bool StringRef::endsWith(StringRef suffix) const {
    return suffix.length <= length && sameText(end() - suffix.length, suffix.text, suffix.length);
}

bool StringRef::endsWith(char c) const { return length > 0 && sameChar(text[length - 1], c); }

int StringRef::findChar(char c, int start) const {
    for (int at = std::max(start, 0); at < length; ++at)
        if (sameChar(text[at], c))
            return at;
    return -1;
}

int StringRef::find(StringRef needle, int start) const {
    if (needle.empty())
        return -1;
    for (int at = std::max(start, 0); at <= length - needle.length; ++at)
        if (sameText(text + at, needle.text, needle.length))
            return at;
    return -1;
}

int StringRef::findLastChar(char c) const { return findLast(StringRef(&c, 1)); }

int StringRef::findLast(StringRef needle) const {
    if (needle.empty())
        return -1;
    int at = length - needle.length;
    while (at >= 0 && !sameText(text + at, needle.text, needle.length))
        --at;
    return std::max(at, -1);
}

StringRef StringRef::before(StringRef separator) const {
    const int at = find(separator);
    return at < 0 ? StringRef() : slice(0, at);
}

StringRef StringRef::beforeLast(StringRef separator) const {
    const int at = findLast(separator);
    return at < 0 ? StringRef() : slice(0, at);
}

StringRef StringRef::after(StringRef separator) const {
    const int at = find(separator);
    return at < 0 ? StringRef() : slice(at + separator.length, length);
}

StringRef StringRef::afterLast(StringRef separator) const {
    const int at = findLast(separator);
    return at < 0 ? StringRef() : slice(at + separator.length, length);
}

StringRef StringRef::slice(int start, int end) const {
    start = std::clamp(start, 0, length);
    return {text + start, std::clamp(end, start, length) - start};
}

StringRef StringRef::trim() const {
    StringRef rest = *this;
    while (rest.length > 0 && isBlank(rest.text[0])) {
        ++rest.text;
        --rest.length;
    }
    while (rest.length > 0 && isBlank(rest.text[rest.length - 1]))
        --rest.length;
    return rest;
}

StringRef StringRef::unquote() const {
    return length >= 2 && startsWith('"') && endsWith('"') ? slice(1, length - 1) : *this;
}

int StringRef::toInt(int whenEmpty) const {
    if (empty())
        return whenEmpty;
    const char* at = begin();
    while (at < end() && (isBlank(*at) || *at == '\v' || *at == '\f'))
        ++at;
    const bool negative = at < end() && *at == '-';
    if (at < end() && (*at == '-' || *at == '+'))
        ++at;
    constexpr i64 limit = std::numeric_limits<int>::max();
    i64 value = 0;
    for (; at < end() && isDigit(*at); ++at)
        value = std::min(value * 10 + (*at - '0'), limit + 1);
    return int(negative ? -value : std::min(value, limit));
}

float StringRef::toFloat(float whenEmpty) const {
    if (empty())
        return whenEmpty;
    static thread_local String terminated;
    terminated = *this;
    return platform::saturate(float(std::atof(terminated.text)));
}

HString StringRef::hash() const { return hashFolded(*this, lowerAscii); }

HString StringRef::pathHash() const {
    return hashFolded(*this, [](char c) { return c == '\\' ? '/' : lowerAscii(c); });
}

}  // namespace corvanta
