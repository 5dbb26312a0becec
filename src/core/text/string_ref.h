#pragma once

#include <compare>
#include <functional>
#include <string_view>

#include "platform/types.h"

namespace corvanta {

// The 32-bit hash by which files, records, data blocks and devices are named.
struct HString {
    u32 value = 0;
    auto operator<=>(const HString&) const = default;
};
constexpr HString noName{0xFFFFFFFF};  // of the empty text

constexpr bool isBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
constexpr char lowerAscii(char c) { return c >= 'A' && c <= 'Z' ? char(c + ('a' - 'A')) : c; }
constexpr char upperAscii(char c) { return c >= 'a' && c <= 'z' ? char(c - ('a' - 'A')) : c; }

// A view of text, passed by value; the characters need no NUL after them. All comparisons and searches ignore
// ASCII case unless their name says "exact".
class StringRef {
public:
    const char* text = nullptr;
    int length = 0;

    constexpr StringRef() = default;
    constexpr StringRef(const char* characters, int count) : text(characters), length(count) {}
    constexpr StringRef(const char* cString) : text(cString), length(strlen(cString)) {}

    // 0 for null
    static constexpr int strlen(const char* cString) {
        return cString ? int(std::char_traits<char>::length(cString)) : 0;
    }

    const char* begin() const { return text; }
    const char* end() const { return text + length; }
    bool empty() const { return length == 0; }
    constexpr operator std::string_view() const { return {text, size_t(length)}; }

    bool operator==(StringRef other) const;
    bool operator<(StringRef other) const;
    bool equalsExact(StringRef other) const;
    bool startsWith(StringRef prefix) const;
    bool startsWith(char c) const;
    bool endsWith(StringRef suffix) const;
    bool endsWith(char c) const;

    // Positions; -1 when there is none. An empty needle is never found.
    int findChar(char c, int start = 0) const;
    int find(StringRef needle, int start = 0) const;
    int findLastChar(char c) const;
    int findLast(StringRef needle) const;

    // The text around a separator; the null view when it doesn't occur.
    StringRef before(StringRef separator) const;
    StringRef beforeLast(StringRef separator) const;
    StringRef after(StringRef separator) const;
    StringRef afterLast(StringRef separator) const;

    StringRef slice(int start, int end) const;  // the characters from start to before end
    StringRef trim() const;                     // without tabs, line ends and spaces at both ends
    StringRef unquote() const;                  // without one pair of surrounding double quotes

    int toInt(int whenEmpty) const;  // limited to 32 bits
    float toFloat(float whenEmpty) const;

    // Data files store these hashes. The hash of "#" and eight upper-case hexadecimal digits is their value.
    HString hash() const;
    HString pathHash() const;  // a backslash counts as a slash
};

}  // namespace corvanta

template <>
struct std::hash<corvanta::HString> {
    size_t operator()(corvanta::HString name) const { return name.value; }
};
