#pragma once

#include <list>

#include "core/text/string.h"

namespace corvanta {

class Input;

// An ordered list of owned texts: the lines of a file, the pieces of a text, arguments.
class Strings {
public:
    Strings() = default;
    Strings(StringRef path, bool splitLines) { load(path, splitLines); }
    Strings(int count, const char* const* items);
    explicit Strings(const char* const* items);  // ends with a null pointer

    bool load(StringRef path, bool splitLines);  // appends; false when the path doesn't open
    bool loadFrom(Input* stream, bool splitLines);

    void push_back(StringRef entry) { entries.emplace_back(entry); }
    void append(StringRef entry) { push_back(entry); }
    void push_front(StringRef entry) { entries.emplace_front(entry); }
    String popFront();              // empty text when there is none
    String& operator[](int index);  // walks the list; a bad index gives an empty text
    bool contains(StringRef entry) const;
    void removeEmpty();
    void clear() { entries.clear(); }

    String concat() const { return join(StringRef()); }
    String join(StringRef separator) const;
    String join(char separator) const { return join(StringRef(&separator, 1)); }

    int size() const { return int(entries.size()); }
    bool empty() const { return entries.empty(); }
    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    friend bool extractElement(Strings&, StringRef, Strings&, Strings&);

    std::list<String> entries;
};

Strings split(StringRef text, StringRef separator);
Strings split(StringRef text, char separator);
Strings splitAny(StringRef text, StringRef separatorChars);

// Cuts the first element "<tag attributes>...</tag>" out of the lines.
bool extractElement(Strings& lines, StringRef tag, Strings& content, Strings& attributes);
Strings getElement(Strings& lines, StringRef tag);  // its content; empty when absent
String elementText(Strings& lines, StringRef tag);  // its content, joined

}  // namespace corvanta
