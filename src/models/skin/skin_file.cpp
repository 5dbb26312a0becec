#include "models/skin/skin_file.h"

#include <cstdio>

namespace corvanta {

bool ReadSkinFile(StringRef path, const std::function<void(ValueReader&)>& read) {
    return ReadSkinFile(path, Input::open(path).get(), read);
}

bool ReadSkinFile(StringRef path, Input* opened, const std::function<void(ValueReader&)>& read) {
    if (opened) {
        ValueReader file(*opened);
        read(file);
        if (!file.damaged)
            return true;
    }
    std::printf("%.*s is %s\n", path.length, path.text, opened ? "damaged" : "missing");
    return false;
}

String ReadName(ValueReader& file) {
    String name;
    while (const char c = file.get<char>())
        name += c;
    return name;
}

}  // namespace corvanta
