#include "ui/draw/overlay_layout.h"

#include <gtest/gtest.h>

#include "tests/support/flat_drawing.h"
#include "tests/support/paths.h"
#include "tests/support/png_file.h"
#include "tests/support/text_files.h"
#include "ui/captions/caption_atlas.h"

namespace corvanta {
namespace {

TEST(OverlayLayout, PlacesColoursAndChainsItsItems) {
    startFlatDrawing();
    const TextFiles files{
        {"fuel.txt",
         "xadjust 10 RIGHT quad id 7 texture off orange xy1 120 20 xy2 20 60 end\n"
         "quad name SponsorPanel1 texture off xy1 300 300 uv2 16 16 end\n"
         "xadjust 0 left bottom text\tText_SESSION TIME REMAINING\nname label xy1 50 100 col 1 1 2 1 end\n"
         "digital text\n\n12\nfollows label xy1 5 100 end\n"
         "text\tcut short\nxy1 50"}};
    OverlayLayout layout("fuel.txt", 0, 0.8f, 1);
    ASSERT_NE(layout.findQuadById(7), nullptr);
    EXPECT_FLOAT_EQ(layout.findQuadById(7)->x2, 401.6f);
    EXPECT_FLOAT_EQ(layout.quads[1].y2, 316);
    layout.texts[1].override = "34";

    const FlatDrawing drawn([&] { layout.draw(1); }, 0xFF000000);
    EXPECT_EQ(drawn.text(), "TIME LEFT|TIME LEFT|34|cut short") << "digital ones have no shadow";
    EXPECT_EQ(drawn.lines[1].colour, 0x3FFFFFFFu);
    EXPECT_EQ(drawn.lines[1].place.top, 412);
    EXPECT_EQ(drawn.lines[2].place.left, drawn.lines[1].place.right + 4);
    EXPECT_NEAR(drawn.picture.at(360, 40) & 255, 128, 8) << "half transparent";
    EXPECT_EQ(drawn.picture.at(183, 308) & 0xFFFFFF, 0u) << "the sponsor's time hasn't come";
    EXPECT_NE(drawn.picture.at(43, 414) & 0xFFFFFF, 0u) << "the T, behind a quad";

    layout.panelStamp = -2;
    EXPECT_NE(FlatDrawing([&] { layout.draw(1); }, 0xFF000000).picture.at(183, 308) & 0xFFFFFF, 0u);
    EXPECT_EQ(FlatDrawing([&] { layout.draw(0.005f); }).text(), "");
}

TEST(CaptionAtlas, ShowsItsIconsBandsAndNeedles) {
    startFlatDrawing();
    CreateCaptionResources();
    const FlatDrawing drawn([] {
        for (int flag = 0; flag < 13; flag++) {
            DrawCaptionIconRow0(flag, 20 + flag * 34, 20, 1, 1);
            DrawCaptionIconRow1(flag, 20 + flag * 34, 50, 1, 1);
        }
        for (int kind = 0; kind < 5; kind++)
            DrawCaptionSymbol(kind, 20 + kind * 20, 100, 1, 1);
        for (int maker = 0; maker < 2; maker++)
            DrawCaptionIconRow2(maker, 140 + maker * 20, 100, 1, 1);
        DrawCaptionIcon47(300, 100, 1);
        DrawCaptionPanelPiece(PanelPiece::Light, 20, 130, 200, 1, 1);
        DrawCaptionTextDark(23, 132, Align::Left, "Race Classification after 50 Laps", 1, 1);
        DrawCaptionPanelPiece(PanelPiece::Blue, 20, 151, 200, 1, 1);
        DrawCaptionText(23, 153, Align::Left, "ASHGROVE Aldermor +1:23.456", 1, 1);
        DrawCaptionBarWithMarker(20, 172, 200, 1, 1);
        DrawCaptionPanelPiece(PanelPiece::TallOrange, 20, 200, 60, 0.5f, 1);
        DrawRevCounter(300, 200, 15333 / 0.10472f, 10666 / 0.10472f, 1);
    });
    DeleteCaptionResources();
    writeFrame(resultPath("captions.png"), drawn.picture);

    const auto isOrange = [&](u32 x, u32 y) { return (drawn.picture.at(x, y) & 0xC000C0) == 0xC0; };
    EXPECT_TRUE(isOrange(50, 221) && !isOrange(50, 205)) << "squashed about its middle";
    EXPECT_TRUE(isOrange(366 + 25, 288)) << "two thirds of the way, the wide needle points to the right";
    EXPECT_GT(drawn.picture.at(366, 288 - 30) >> 16 & 255, 150u) << "the thin one up";
    EXPECT_EQ(drawn.spriteAt(65, 110), nullptr) << "an overcast sky has no symbol";
}

}  // namespace
}  // namespace corvanta
