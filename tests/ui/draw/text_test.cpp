#include <gtest/gtest.h>

#include "database/game_config.h"
#include "render/renderer.h"
#include "render/textures/mip_file.h"
#include "tests/support/console.h"
#include "tests/support/flat_drawing.h"
#include "tests/support/text_files.h"
#include "ui/draw/text_printer.h"
#include "ui/draw/time_texts.h"
#include "ui/widgets/pen.h"

namespace corvanta {
namespace {

// A page has 4 bits per texel, or 8 and a palette in which two groups of eight in each 32 are exchanged.
u32 colourOfTexel(const MipFile& page, int x, int y) {
    const int place = y * page.width + x;
    if (page.bpp == 4)
        return page.palette[page.level[0][place / 2] >> (place % 2 * 4) & 15];
    const int index = page.level[0][place];
    return page.palette[(index & ~0x18) | (index & 8) << 1 | (index & 16) >> 1];
}

TEST(Text, ComesOutWithThePixelsOfItsFontsPage) {
    startFlatDrawing();
    for (const char* name : {"HUD/Fonts/Small", "HUD/Fonts/Med1", "HUD/Fonts/Med2", "HUD/Fonts/LargeNumbers",
                             "Fonts/tv2004_frb", "Fonts/tvc_classic"}) {
        const SharedFont font(name);
        const MipFile page(String(name, ".mip"), false);
        const StringRef text = "W g 8 \xC9 /";
        const FlatDrawing drawn([&] { TextPrinter{font, 40, 100}.draw(text); }, 0xFF000000);

        int wrong = 0, inked = 0;
        f32 pen = 40 - font->findGlyph('W')->bearing;
        for (const u8 code : text) {
            const FontGlyph& glyph = *font->findGlyph(code);
            for (int y = 0; y < int(glyph.height); y++)
                for (int x = 0; x < int(glyph.width); x++) {
                    const u32 texel = colourOfTexel(page, glyph.uLeft / 16 + x, glyph.vTop / 16 + y);
                    const int expected = int((texel & 255) * (texel >> 24) / 128);
                    wrong += std::abs(int(drawn.picture.at(u32(pen + glyph.bearing) + x, 100 + y) & 255) -
                                      expected) > 8;
                    inked += expected > 128;
                }
            pen += glyph.advance;
        }
        EXPECT_GT(inked, 40) << name;
        EXPECT_EQ(wrong, 0) << name;
    }
}

TEST(Text, IsAlignedByItsInk) {
    startFlatDrawing();
    const SharedFont font("HUD/Fonts/Med1");
    const FlatDrawing drawn([&] {
        TextPrinter{font, 300, 50, 0, Align::Right, VerticalAlign::Bottom}.draw("\x01right");
        TextPrinter{font, 300, 50, 0, Align::Centre, VerticalAlign::Centre, 1, 0.5f}.draw("middle");
        TextPrinter{font}.draw(std::string(300, 'i').c_str());
    });
    ASSERT_EQ(drawn.lines.size(), 3u);
    EXPECT_EQ(drawn.lines[0].place.right, 300);
    EXPECT_EQ(drawn.lines[0].place.bottom, 50);
    EXPECT_NEAR(drawn.lines[1].place.left + drawn.lines[1].place.right, 600, 1);
    EXPECT_EQ(drawn.lines[1].place.top, 46);
    EXPECT_EQ(drawn.lines[2].text.size(), 200u);
}

TEST(Fonts, ReadBothFormsOfALine) {
    const TextFiles files{{"a.font",
                           "<font>\n<char><code>65</code>6,9.5,1,2,7,11,1,8,86,-1.5,86,-2</char>\n"
                           "<char><code>65</code>1,1,0,0,0,0,0,1</char>\n<char><code>86</code>5,8,0,0,5,8,3</"
                           "char>\nstray\n</font>"}};
    const FontMetrics font("a");
    EXPECT_EQ(font.tallest, 9);
    EXPECT_EQ(font.findGlyph('A')->uRight, 7 * 16 + 8);
    EXPECT_EQ(font.findGlyph('V')->advance, 7);
    EXPECT_EQ(font.findGlyph(' ')->advance, 11);
    EXPECT_EQ(font.measure("V?A"), 7 - 2 + 1 + 6);
}

// A wide display's pixels are a third wider.
TEST(Fonts, AreNarrowerOnAWideDisplay) {
    startFlatDrawing();
    GameConfig game;
    GameConfig::current = &game;
    for (const char* const name :
         {"HUD/Fonts/Small", "HUD/Fonts/LargeNumbers", "Fonts/tv2004_frb", "Fonts/tvc_classic",
          "FrontEnd/Fonts/heading", "FrontEnd/Fonts/strong", "FrontEnd/Fonts/plain", "FrontEnd/Fonts/small",
          "FrontEnd\\Fonts\\HelveticaNeue9-12Pt", "FrontEnd/Fonts/HelveticaNeue13-17Pt"}) {
        constexpr StringRef text = "Race 0123456789 WEEKEND";
        Pen pen;
        pen.setFont(String(name, ".font"));
        f32 widths[2];
        for (const int widescreen : {0, 1}) {
            game.options.widescreen = widescreen;
            widths[widescreen] = FontForDisplay(name)->measure(text);
            EXPECT_EQ(pen.width(text), widths[widescreen]) << name;
        }
        EXPECT_LT(widths[1], 0.95f * widths[0]) << name;  // the smallest have no pixel to spare
        EXPECT_GT(widths[1], 0.7f * widths[0]) << name;
    }
    GameConfig::current = nullptr;

    const TextFiles files{{"b.font", "<font>\n</font>"}};
    EXPECT_EQ(WideFont("b"), "b");
}

TEST(Caches, ShareByNameAndStandInForWhatIsMissing) {
    startFlatDrawing();
    const size_t images = ImageCache::size();
    {
        const SharedImage first("HUD/Textures/GearRed.mip"), second("hud/textures/gearred.mip");
        EXPECT_EQ(static_cast<Texture*>(first), second);

        Console console;
        const SharedImage missing("a.mip"), other("b.mip");
        const SharedFont font("c");
        EXPECT_EQ(console.text(),
                  "a.mip is missing\nb.mip is missing\nc.font is missing\nc.mip is missing\n");
        EXPECT_NE(static_cast<Texture*>(missing), other);
        const FlatDrawing drawn(
            [&] {
                drawSprite(missing, {0, 0, 32, 32}, {0, 0, 8, 8}, 0x80808080);
                TextPrinter{font}.draw("none");
            },
            0xFF000000);
        EXPECT_GT(drawn.picture.at(8, 8) & 255, 200u);
    }
    EXPECT_EQ(ImageCache::size(), images);
    EXPECT_EQ(FontCache::size(), 0u);
}

TEST(TimeTexts, CutOffAndNeverRound) {
    const struct {
        ShortText (*format)(f32);
        f32 time;
        const char* text;
    } cases[] = {
        {formatLapTime, 83.4567f, "1:23.456"},
        {formatLapTime, 59.9999f, "59.999"},
        {formatTime, 83.4567f, "01:23:456"},
        {formatTime, 5.25f, "05:250"},
        {formatTime, 0.25f, "250"},
        {formatTime, 3661.5f, "01:01:500"},
        {formatTimeShort, 0.25f, "0:00.250"},
        {formatTimeCompact, 83.4567f, "01:23.456"},
        {formatTimeCompact, 5.25f, "05.250"},
        {formatTimeLong, 83.4567f, "01.23.456"},
        {formatTimeLong, 3661.5f, "01:01.01.500"},
        {formatTenths, 83.4567f, "23.4"},
        {formatSeconds, 83.4567f, "83.456"},
        {formatSeconds, -1.5f, "-1.-500"},
        {formatSeconds, 3e38f, "2147483647.647"},
    };
    for (const auto& [format, time, text] : cases)
        EXPECT_STREQ(format(time).text, text);
}

}  // namespace
}  // namespace corvanta
