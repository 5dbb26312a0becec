#include "saves/card/icon_sys.h"

#include <algorithm>
#include <cstdio>

#include "core/text/text_field.h"

namespace corvanta {

IconSys::IconSys(StringRef asciiTitle, int lineBreak, StringRef iconFile, int opacity)
    : titleLineBreak(u16(lineBreak)), backgroundOpacity(u32(opacity)) {
    convertTitleToSjis(asciiTitle, title);
    for (auto& name : iconFiles)
        setTextField(name, iconFile);
}

u16 asciiToSjis(char c) {
    constexpr std::string_view marks = R"( !"#$%&'()*+,-./:;<=>?@[\]^_`{|}~)";
    constexpr u8 trailBytes[] = {0x40, 0x49, 0x68, 0x94, 0x90, 0x93, 0x95, 0x66, 0x69, 0x6A, 0x96,
                                 0x7B, 0x43, 0x7C, 0x44, 0x5E, 0x46, 0x47, 0x71, 0x81, 0x72, 0x48,
                                 0x97, 0x6D, 0x8F, 0x6E, 0x4F, 0x51, 0x65, 0x6F, 0x62, 0x70, 0x50};
    static_assert(marks.size() == std::size(trailBytes));

    if (c >= '0' && c <= '9')
        return u16(0x824F + (c - '0'));
    if (c >= 'A' && c <= 'Z')
        return u16(0x8260 + (c - 'A'));
    if (c >= 'a' && c <= 'z')
        return u16(0x8281 + (c - 'a'));
    if (const size_t mark = marks.find(c); mark != marks.npos)
        return 0x8100 | trailBytes[mark];
    std::printf("bad ASCII code 0x%x\n", u8(c));
    return 0;
}

void convertTitleToSjis(StringRef ascii, std::span<u8> out) {
    std::ranges::fill(out, 0);
    for (size_t i = 0; i < std::min(size_t(ascii.length), out.size() / 2 - 1); ++i) {
        const u16 code = asciiToSjis(ascii.text[i]);
        if (code == 0)
            return;
        out[2 * i] = u8(code >> 8);
        out[2 * i + 1] = u8(code);
    }
}

}  // namespace corvanta
