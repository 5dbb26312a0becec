#pragma once

#include <algorithm>
#include <span>

#include "core/text/string_ref.h"

// Texts inside stored records: arrays of characters that hold a NUL.
namespace corvanta {

// Cuts the text to what fits; the rest of the field is zeros.
inline void setTextField(std::span<char> field, StringRef text) {
    const auto end = std::copy_n(text.text, std::min(size_t(text.length), field.size() - 1), field.begin());
    std::fill(end, field.end(), '\0');
}

// The text up to the NUL, or the whole field when there is none.
inline StringRef textOfField(std::span<const char> field) {
    return {field.data(), int(std::ranges::find(field, '\0') - field.begin())};
}

// For a field from outside: ends it with a NUL and turns control characters into spaces. Latin-1 has a second
// set of them, starting at 0x80.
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
