#include "core/records/value_types.h"

#include <algorithm>

namespace corvanta {

bool ReadValue(bool& value, StringRef text) {
    struct Word {
        const char* text;
        bool value;
    };
    static constexpr Word words[] = {{"true", true},   {"on", true},   {"yes", true}, {"1", true},
                                     {"false", false}, {"off", false}, {"no", false}, {"0", false}};
    const auto word = std::ranges::find_if(words, [&](const Word& known) { return text == known.text; });
    if (word == std::end(words))
        return false;
    value = word->value;
    return true;
}

bool ReadValue(i32& value, StringRef text) {
    value = text.toInt(0);
    return true;
}

bool ReadValue(u32& value, StringRef text) {
    value = u32(text.toInt(0));
    return true;
}

bool ReadValue(u8& value, StringRef text) {
    value = u8(text.toInt(0));
    return true;
}

bool ReadValue(f32& value, StringRef text) {
    value = text.toFloat(0);
    return true;
}

bool ReadValue(v4f& value, StringRef text) {
    const StringRef y = text.after(","), z = y.after(","), w = z.after(",");
    if (w.empty())
        return false;
    value = {text.before(",").toFloat(0), y.before(",").toFloat(0), z.before(",").toFloat(0), w.toFloat(0)};
    return true;
}

bool ReadValue(String& value, StringRef text) {
    value = text;
    return true;
}

bool ReadValue(Strings& value, StringRef text) {
    value = splitAny(text, "\r\t\n ");
    value.removeEmpty();
    return true;
}

bool ReadValue(std::vector<v4f>& value, StringRef text) {
    value.clear();
    for (const StringRef item : split(text, ':')) {
        if (v4f vector; ReadValue(vector, item))
            value.push_back(vector);
    }
    return true;
}

}  // namespace corvanta
