#pragma once

#include <cstddef>
#include <span>

#include "core/text/string_ref.h"

namespace corvanta {

// The file "icon.sys": how the console's browser shows a save directory.
struct IconSys {
    IconSys(StringRef asciiTitle, int lineBreak, StringRef iconFile, int opacity);

    char magic[4] = {'P', 'S', '2', 'D'};
    u16 reservedA = 0;
    u16 titleLineBreak = 0;  // in bytes of the title
    u32 reservedB = 0;
    u32 backgroundOpacity = 0;
    u32 backgroundColours[4][4] = {};
    f32 lightDirections[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    f32 lightColours[3][4] = {{0.5f, 0.5f, 0.5f, 0}, {0.5f, 0.5f, 0.5f, 0}, {0.5f, 0.5f, 0.5f, 0}};
    f32 ambientColour[4] = {0.5f, 0.5f, 0.5f, 0};
    u8 title[68] = {};           // Shift-JIS
    char iconFiles[3][64] = {};  // while listed, copied, deleted
    u8 reservedC[512] = {};
};
static_assert(sizeof(IconSys) == 964 && offsetof(IconSys, title) == 192 &&
              offsetof(IconSys, iconFiles) == 260);

u16 asciiToSjis(char c);  // its full-width form; 0, with a line on the console, for what isn't printable

// Lead byte first, and two zeros at the end. The title is cut to what fits.
void convertTitleToSjis(StringRef ascii, std::span<u8> out);

}  // namespace corvanta
