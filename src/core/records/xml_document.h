#pragma once

#include "core/text/strings.h"

namespace corvanta {

// The lines of the data file that was read last.
struct XMLDocument {
    Strings lines;
    String path;

    void Load(StringRef file);  // reads a file once, whether it opens or not, until another is asked for
    void Clear();
};

// Data files are not parsed: an element is found by searching the lines for its tags.
//
// A path names elements from the outside in, "race.laps". "track:ashdene" is the record whose opening tag
// ends with the quoted name, <track name="ashdene">; other opening tags have no attributes. Each element is
// searched for after the opening tag of the one before it, even beyond that element's end. The text is joined
// from its lines without anything between them. False leaves `text` as it was.
bool XMLElement(const XMLDocument& document, String& text, StringRef elementPath);

// The path of a record's element: "track:ashdene", or "cars.engine:v10" for the engine called "cars.v10".
String XMLPath(StringRef typeName, StringRef name);

}  // namespace corvanta
