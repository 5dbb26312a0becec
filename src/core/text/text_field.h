#pragma once

#include <algorithm>
#include <span>

#include "core/text/string_ref.h"

// Texts inside stored records: arrays of characters that hold a NUL.
namespace corvanta {

// Cuts the text to what fits; the bytes behind it are zeros.
inline void setTextField(std::span<char> field, StringRef text) {
    const auto end = std::copy_n(text.text, std::min(size_t(text.length), field.size() - 1), field.begin());
    std::fill(end, field.end(), '\0');
}

// All of a field that doesn't end.
inline StringRef textOfField(std::span<const char> field) {
    return {field.data(), int(std::ranges::find(field, '\0') - field.begin())};
}

// For a field from outside: it ends, and spaces stand in the place of control characters, of which Latin-1
// has a second set from 0x80 on.
inline void makePrintable(std::span<char> field) {
    field.back() = '\0';
    std::ranges::replace_if(
        field, [](u8 code) { return code != 0 && ((code & 0x7F) < ' ' || code == 0x7F); }, ' ');
}

inline bool textFieldEnds(std::span<const char> field) {
    return std::ranges::find(field, '\0') != field.end();
}

// A field with the operations of a text.
template <int size>
class TextField {
public:
    TextField() = default;
    TextField(StringRef text) { setTextField(characters, text); }
    TextField(const char* text) : TextField(StringRef(text)) {}

    operator StringRef() const { return view(); }
    StringRef view() const { return textOfField(characters); }
    HString hash() const { return view().hash(); }
    bool is(StringRef other) const { return view() == other; }
    bool empty() const { return characters[0] == '\0'; }
    bool ends() const { return textFieldEnds(characters); }  // a loaded one may not

private:
    char characters[size] = {};
};

}  // namespace corvanta
