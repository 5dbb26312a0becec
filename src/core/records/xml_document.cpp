#include "core/records/xml_document.h"

#include <utility>

namespace corvanta {
namespace {

struct Tags {
    String open, close;
};

Tags tagsOf(StringRef component) {
    const int colon = component.findChar(':');
    if (colon < 0)
        return {String("<", component, ">"), String("</", component, ">")};
    return {String("\"", component.slice(colon + 1, component.length), "\">"),
            String("</", component.slice(0, colon), ">")};
}

}  // namespace

void XMLDocument::Load(StringRef file) {
    if (file == path)
        return;
    lines.clear();
    lines.load(file, true);
    path = file;
}

void XMLDocument::Clear() {
    lines.clear();
    path = StringRef();
}

bool XMLElement(const XMLDocument& document, String& text, StringRef elementPath) {
    auto line = document.lines.begin();
    const auto end = document.lines.end();
    int start = 0;  // of the element's text in its first line
    Tags tags;
    for (const StringRef component : split(elementPath, '.')) {
        tags = tagsOf(component);
        int at = -1;
        while (line != end && (at = line->find(tags.open)) < 0)
            ++line;
        start = at + tags.open.length;
    }

    String content;
    for (; line != end; ++line, start = 0) {
        const int close = line->find(tags.close, start);
        content += line->slice(start, close < 0 ? line->length : close);
        if (close >= 0) {
            text = std::move(content);
            return true;
        }
    }
    return false;
}

String XMLPath(StringRef typeName, StringRef name) {
    const int behindDot = name.findLastChar('.') + 1;
    return String(name.slice(0, behindDot), typeName, ":", name.slice(behindDot, name.length));
}

}  // namespace corvanta
