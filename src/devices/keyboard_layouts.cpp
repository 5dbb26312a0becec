#include "devices/keyboard_layouts.h"

#include <algorithm>
#include <array>

namespace corvanta {

namespace {

using platform::hid::KeyMapEntry;

// The keys whose characters differ between countries, in the order of a European keyboard. The last one,
// beside Enter, has two codes.
constexpr u8 printedKeys[] = {
    53,  30, 31, 32, 33, 34, 35, 36, 37, 38, 39, 45, 46,  //
    20,  26, 8,  21, 23, 28, 24, 12, 18, 19, 47, 48,      //
    4,   22, 7,  9,  10, 11, 13, 14, 15, 51, 52,          //
    100, 29, 27, 6,  25, 5,  17, 16, 54, 55, 56,          //
    50,
};
constexpr u8 secondCode = 49;

// The characters of these keys; a blank stands for none.
struct Characters {
    const char16_t *plain, *shifted, *altGr;
};

constexpr Characters american = {
    u"`1234567890-="
    u"qwertyuiop[]"
    u"asdfghjkl;'"
    u"\\zxcvbnm,./"
    u"\\",
    u"~!@#$%^&*()_+"
    u"QWERTYUIOP{}"
    u"ASDFGHJKL:\""
    u"|ZXCVBNM<>?"
    u"|",
    u"             "
    u"            "
    u"           "
    u"           "
    u" ",
};
constexpr Characters british = {
    u"`1234567890-="
    u"qwertyuiop[]"
    u"asdfghjkl;'"
    u"\\zxcvbnm,./"
    u"#",
    u"¬!\"£$%^&*()_+"
    u"QWERTYUIOP{}"
    u"ASDFGHJKL:@"
    u"|ZXCVBNM<>?"
    u"~",
    u"¦            "
    u"  é   úíó   "
    u"á          "
    u"           "
    u" ",
};
constexpr Characters french = {
    u"²&é\"'(-è_çà)="
    u"azertyuiop^$"
    u"qsdfghjklmù"
    u"<wxcvbn,;:!"
    u"*",
    u" 1234567890°+"
    u"AZERTYUIOP¨£"
    u"QSDFGHJKLM%"
    u">WXCVBN?./§"
    u"µ",
    u"  ~#{[|`\\^@]}"
    u"           ¤"
    u"           "
    u"           "
    u" ",
};
constexpr Characters german = {
    u"^1234567890ß´"
    u"qwertzuiopü+"
    u"asdfghjklöä"
    u"<yxcvbnm,.-"
    u"#",
    u"°!\"§$%&/()=?`"
    u"QWERTZUIOPÜ*"
    u"ASDFGHJKLÖÄ"
    u">YXCVBNM;:_"
    u"'",
    u"  ²³   {[]}\\ "
    u"@          ~"
    u"           "
    u"|      µ   "
    u" ",
};

// Keys that give the same character in every layout.
struct FixedKey {
    u8 usage;
    char character;
};
constexpr FixedKey controlKeys[] = {{40, '\n'}, {41, 27}, {42, '\b'}, {43, '\t'}, {44, ' '}};
constexpr FixedKey rareKeypadKeys[] = {{103, '='}, {133, ','}, {134, '='}, {182, '('}, {183, ')'}};
constexpr FixedKey keypadKeys[] = {{84, '/'}, {85, '*'}, {86, '-'}, {87, '+'}, {88, '\n'}, {89, '1'},
                                   {90, '2'}, {91, '3'}, {92, '4'}, {93, '5'}, {94, '6'},  {95, '7'},
                                   {96, '8'}, {97, '9'}, {98, '0'}, {99, '.'}};

constexpr bool isSmallLetter(u16 c) {
    return (c >= 'a' && c <= 'z') || (c >= u'à' && c <= u'þ' && c != u'÷');
}
constexpr u16 capital(u16 c) { return u16(c - ('a' - 'A')); }

class Layout {
public:
    constexpr Layout(const Characters& characters, int rareKeys) {
        for (size_t i = 0; i < std::size(printedKeys); ++i)
            addPrinted(printedKeys[i], characters, i);
        addPrinted(secondCode, characters, std::size(printedKeys) - 1);
        for (const FixedKey& key : controlKeys)
            add(KeyMapEntry::Symbol, key);
        for (int i = 0; i < rareKeys; ++i)
            add(KeyMapEntry::Keypad, rareKeypadKeys[i]);
        for (const FixedKey& key : keypadKeys)
            add(KeyMapEntry::Keypad, key);
    }
    constexpr operator std::span<const KeyMapEntry>() const { return {rows, size_t(count)}; }

private:
    constexpr void addPrinted(u8 usage, const Characters& characters, size_t place) {
        const auto at = [place](const char16_t* all) { return u16(all[place] == u' ' ? 0 : all[place]); };
        const u16 plain = at(characters.plain), shifted = at(characters.shifted),
                  altGr = at(characters.altGr);
        const bool letter = isSmallLetter(plain) && shifted == capital(plain);
        rows[count++] = {letter ? KeyMapEntry::Letter : KeyMapEntry::Symbol, usage, plain, shifted, altGr,
                         isSmallLetter(altGr) ? capital(altGr) : u16(0)};
    }
    constexpr void add(KeyMapEntry::Kind kind, const FixedKey& key) {
        const u16 character = u16(key.character);
        rows[count++] = {kind, key.usage, character, character, character, character};
    }

    KeyMapEntry rows[75] = {};
    int count = 0;
};

constexpr Layout layouts[] = {{american, 3}, {french, 5},   {german, 4},  {american, 3},
                              {american, 3}, {american, 4}, {british, 3}, {american, 5}};

}  // namespace

std::span<const KeyMapEntry> getKeyboardLayoutTable(int index) {
    if (index < 0 || index >= int(std::size(layouts)))
        return {};
    return layouts[index];
}

}  // namespace corvanta
