#pragma once

#include <algorithm>
#include <cstdio>
#include <optional>
#include <span>
#include <vector>

#include "core/text/strings.h"

// Reads the files of graphs and screens.

namespace corvanta {

// The content of a file's outermost element. Empty, with a line on the console, when the file is missing.
inline Strings readDefinition(StringRef path, StringRef tag) {
    Strings lines;
    if (!lines.load(path, true))
        std::printf("%.*s is missing\n", path.length, path.text);
    return getElement(lines, tag);
}

// Takes a list out of the lines, and returns the contents of its items.
inline std::vector<Strings> takeList(Strings& lines, StringRef listTag, StringRef itemTag) {
    Strings list = getElement(lines, listTag), content, attributes;
    std::vector<Strings> items;
    while (extractElement(list, itemTag, content, attributes))
        items.push_back(content);
    return items;
}

inline String takeText(Strings& lines, StringRef tag) { return elementText(lines, tag).trim(); }

inline void reportUnknown(StringRef where, const char* what, StringRef name) {
    std::printf("%.*s: there is no %s \"%.*s\"\n", where.length, where.text, what, name.length, name.text);
}

// The index of a name among those that a file may use. Any other name is reported, and gives nothing.
inline std::optional<size_t> findKnownName(std::span<const StringRef> names, StringRef name, StringRef file,
                                           const char* what) {
    if (const auto found = std::ranges::find(names, name); found != names.end())
        return size_t(found - names.begin());
    reportUnknown(file, what, name);
    return {};
}

}  // namespace corvanta
