#pragma once

#include <list>
#include <memory>

#include "core/text/strings.h"

namespace corvanta {

// The lines of a large file as views of one buffer. Copies and extracted elements share the buffer.
class TextLines {
public:
    TextLines() = default;
    TextLines(StringRef path, bool splitLines) { load(path, splitLines); }

    // Replaces the lines. Tabs at the start of every line but the first are dropped.
    bool load(StringRef path, bool splitLines);  // false when the path doesn't open
    bool loadFrom(Input* stream, bool splitLines);

    void push_back(StringRef line) { entries.push_back(line); }  // the viewed text must outlive the list
    void push_front(StringRef line) { entries.push_front(line); }
    StringRef operator[](int index) const;  // walks the list; a bad index gives the null view
    String join(StringRef separator) const;

    int size() const { return int(entries.size()); }
    bool empty() const { return entries.empty(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    friend bool extractElement(TextLines&, StringRef, TextLines&, Strings&);

    std::shared_ptr<const char[]> textBuffer;
    std::list<StringRef> entries;
};

// Like their namesakes for Strings, but a line that holds the whole element and other text stays as it is.
bool extractElement(TextLines& lines, StringRef tag, TextLines& content, Strings& attributes);
TextLines getElement(TextLines& lines, StringRef tag);
String elementText(TextLines& lines, StringRef tag);

}  // namespace corvanta
