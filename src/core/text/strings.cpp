#include "core/text/strings.h"

#include <algorithm>
#include <utility>

#include "core/text/line_lists.h"

namespace corvanta {

Strings::Strings(int count, const char* const* items) : entries(items, items + std::max(count, 0)) {}

Strings::Strings(const char* const* items) {
    for (; *items; ++items)
        push_back(*items);
}

bool Strings::load(StringRef path, bool splitLines) { return loadFrom(Input::open(path).get(), splitLines); }

bool Strings::loadFrom(Input* stream, bool splitLines) {
    if (!stream)
        return false;
    line_lists::divide(line_lists::read(*stream), splitLines, false,
                       [&](StringRef entry) { push_back(entry); });
    return true;
}

String Strings::popFront() {
    if (empty())
        return {};
    String first = std::move(entries.front());
    entries.pop_front();
    return first;
}

String& Strings::operator[](int index) {
    if (index >= 0 && index < size())
        return *std::next(begin(), index);
    static thread_local String none;
    none = StringRef();
    return none;
}

bool Strings::contains(StringRef entry) const { return std::find(begin(), end(), entry) != end(); }

void Strings::removeEmpty() {
    entries.remove_if([](StringRef entry) { return entry.empty(); });
}

String Strings::join(StringRef separator) const { return line_lists::join(entries, separator); }

Strings split(StringRef text, StringRef separator) {
    Strings pieces;
    for (int start = 0; start < text.length;) {
        const int found = text.find(separator, start);
        const int end = found < 0 ? text.length : found;
        pieces.push_back(text.slice(start, end));
        start = end + separator.length;
    }
    return pieces;
}

Strings split(StringRef text, char separator) { return split(text, StringRef(&separator, 1)); }

Strings splitAny(StringRef text, StringRef separatorChars) {
    Strings pieces;
    pieces.push_back(text);
    for (const char separator : separatorChars) {
        Strings finer;
        for (const StringRef piece : pieces) {
            if (piece.empty())
                finer.push_back(piece);
            for (const StringRef part : split(piece, separator))
                finer.push_back(part);
        }
        pieces = std::move(finer);
    }
    return pieces;
}

bool extractElement(Strings& lines, StringRef tag, Strings& content, Strings& attributes) {
    return line_lists::extractElement(lines.entries, tag, content.entries, attributes);
}

Strings getElement(Strings& lines, StringRef tag) {
    Strings content, attributes;
    extractElement(lines, tag, content, attributes);
    return content;
}

String elementText(Strings& lines, StringRef tag) { return getElement(lines, tag).concat(); }

}  // namespace corvanta
