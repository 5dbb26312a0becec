#include "core/text/text_lines.h"

#include <iterator>

#include "core/text/line_lists.h"

namespace corvanta {

bool TextLines::load(StringRef path, bool splitLines) {
    return loadFrom(Input::open(path).get(), splitLines);
}

bool TextLines::loadFrom(Input* stream, bool splitLines) {
    if (!stream)
        return false;
    line_lists::LoadedText text = line_lists::read(*stream);
    entries.clear();
    line_lists::divide(text, splitLines, true, [&](StringRef line) { push_back(line); });
    textBuffer = std::move(text.bytes);
    return true;
}

StringRef TextLines::operator[](int index) const {
    return index >= 0 && index < size() ? *std::next(begin(), index) : StringRef();
}

String TextLines::join(StringRef separator) const { return line_lists::join(entries, separator); }

bool extractElement(TextLines& lines, StringRef tag, TextLines& content, Strings& attributes) {
    content.textBuffer = lines.textBuffer;
    return line_lists::extractElement(lines.entries, tag, content.entries, attributes);
}

TextLines getElement(TextLines& lines, StringRef tag) {
    TextLines content;
    Strings attributes;
    extractElement(lines, tag, content, attributes);
    return content;
}

String elementText(TextLines& lines, StringRef tag) { return getElement(lines, tag).join(StringRef()); }

}  // namespace corvanta
