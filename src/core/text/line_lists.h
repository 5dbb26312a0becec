#pragma once

#include <algorithm>
#include <iterator>
#include <list>
#include <memory>
#include <type_traits>

#include "core/streams/input.h"
#include "core/text/strings.h"

// What Strings and TextLines have in common. A line is a String in the first and a StringRef in the second.
namespace corvanta::line_lists {

struct LoadedText {
    std::unique_ptr<char[]> bytes;  // followed by a NUL
    int length;
};

inline LoadedText read(Input& stream) {
    const int size = std::max(stream.remaining(), 0);
    auto bytes = std::make_unique_for_overwrite<char[]>(size_t(size) + 1);
    const int length = std::clamp(stream.read(bytes.get(), size), 0, size);
    bytes[length] = 0;
    return {std::move(bytes), length};
}

// Hands out the texts between NULs and, with splitLines, between line ends. Each gets a NUL of its own.
template <class Add>
void divide(const LoadedText& text, bool splitLines, bool dropIndent, Add add) {
    const auto isLineEnd = [&](char c) { return splitLines && (c == '\r' || c == '\n'); };
    char* const end = text.bytes.get() + text.length;
    char* start = text.bytes.get();
    while (true) {
        char* const stop = std::find_if(start, end, [&](char c) { return c == 0 || isLineEnd(c); });
        add(StringRef(start, int(stop - start)));
        if (stop == end)
            return;
        start = stop + 1;
        if (isLineEnd(*stop)) {
            if (*stop == '\r' && start < end && *start == '\n')
                ++start;
            while (dropIndent && start < end && *start == '\t')
                ++start;
        }
        *stop = 0;
    }
}

template <class Line>
String join(const std::list<Line>& lines, StringRef separator) {
    String text;
    StringRef between;
    for (const StringRef line : lines) {
        text += between;
        text += line;
        between = separator;
    }
    return text;
}

// The position of an element's opening tag in the line; `open` is "<" and the element's name.
inline int findOpening(StringRef line, StringRef open) {
    int at = line.find(open);
    while (at >= 0) {
        const StringRef behind = line.slice(at + open.length, line.length);
        if (behind.startsWith(' ') || behind.startsWith('>'))
            return at;
        at = line.find(open, at + 1);
    }
    return -1;
}

template <class Line>
bool extractElement(std::list<Line>& lines, StringRef tag, std::list<Line>& content, Strings& attributes) {
    content.clear();
    attributes.clear();
    const String open("<", tag);
    const String close("</", tag, ">");

    int start = -1;   // of the element in its first line
    int inside = -1;  // just after the opening tag
    const auto first = std::find_if(lines.begin(), lines.end(), [&](StringRef line) {
        start = findOpening(line, open);
        inside = start < 0 ? 0 : line.findChar('>', start) + 1;
        return inside > 0;
    });
    if (first == lines.end())
        return false;

    auto last = first;
    int end = first->find(close, inside);  // of the content in its last line
    for (int depth = 1; end < 0;) {
        if (++last == lines.end())
            return false;
        const int closing = last->find(close);
        const int nested = findOpening(*last, open);
        if (depth == 1 && closing >= 0 && (nested < 0 || closing < nested))
            end = closing;
        depth += int(nested >= 0) - int(closing >= 0);
    }

    attributes = split(first->slice(start + open.length + 1, inside - 1), ' ');

    if (last == first) {
        content.emplace_back(first->slice(inside, end));
        if (start == 0 && end + close.length == first->length)
            lines.erase(first);
        else if constexpr (std::is_same_v<Line, String>)
            first->erase(start, end + close.length - start);  // a view can't lose its middle, and stays whole
        return true;
    }

    content.splice(content.end(), lines, std::next(first), last);
    if (start == 0 && inside == first->length) {
        lines.erase(first);
    } else {
        content.emplace_front(first->slice(inside, first->length));
        *first = first->slice(0, start);
    }
    if (last->length == close.length) {
        lines.erase(last);
    } else {
        content.emplace_back(last->slice(0, end));
        *last = last->slice(end + close.length, last->length);
    }
    return true;
}

}  // namespace corvanta::line_lists
