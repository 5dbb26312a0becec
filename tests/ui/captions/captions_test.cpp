#include <gtest/gtest.h>

#include "database/country.h"
#include "database/driver.h"
#include "database/team.h"
#include "modes/results_block.h"
#include "tests/support/flat_drawing.h"
#include "tests/support/sample_circuit.h"
#include "tests/support/still_scene.h"
#include "ui/captions/caption_marker_bar.h"
#include "ui/captions/results_caption.h"

namespace corvanta {
namespace {

class Captions : public testing::Test, protected StillScene {
protected:
    static void SetUpTestSuite() {
        startFlatDrawing();
        LoadSampleDatabases();
    }

    template <class Caption>
    FlatDrawing drawnAt(f32 time, Caption& caption) {
        clock.time = time;
        return FlatDrawing([&] { caption.Draw(0, 0); });
    }
    static int alphaOf(const FlatDrawing& drawn) {
        return drawn.sprites.empty() ? -1 : int(drawn.sprites[0].colour >> 24);
    }

    // The item's size, the corner of each piece, and its texts.
    template <class Item>
    std::string described(void (*fill)(Item&)) {
        Item item;
        fill(item);
        item.Show();
        const FlatDrawing drawn = drawnAt(0, item);
        std::string all = std::to_string(item.GetWidth()) + "x" + std::to_string(item.GetHeight());
        for (const FlatDrawing::Sprite& piece : drawn.sprites)
            all += " " + std::to_string(piece.place.left) + "," + std::to_string(piece.place.top);
        return all + " " + drawn.text();
    }
};

TEST_F(Captions, FadeByTheRacesClockWhereverItGoes) {
    using Line = CaptionWhiteTextLine;
    const struct {
        const char* name;
        f32 time;
        void (Line::*then)();
        int alpha;  // before `then` is called; -1: nothing is drawn
    } steps[] = {
        {"hidden at first", 10, &Line::FadeIn, -1},
        {"a quarter in", 10.125f, &Line::FadeIn, 32},
        {"not begun again", 10.25f, nullptr, 64},
        {"in", 10.5f, nullptr, 128},
        {"stays in when the clock goes back", 8, &Line::FadeOut, 128},
        {"on its way out", 8.375f, nullptr, 32},
        {"out", 8.5f, &Line::Show, -1},
        {"shown at once", 8.5f, &Line::Hide, 128},
        {"hidden at once", 8.5f, nullptr, -1},
    };
    Line line(80);
    for (const auto& step : steps) {
        EXPECT_EQ(alphaOf(drawnAt(step.time, line)), step.alpha) << step.name;
        if (step.then)
            (line.*step.then)();
    }

    // After a restart during a fade the line is shown, and fades in anew when it is asked to.
    line.FadeIn();
    clock.time = 3;
    EXPECT_TRUE(line.IsShown());
    line.FadeIn();
    EXPECT_EQ(alphaOf(drawnAt(3.25f, line)), 64);
}

TEST_F(Captions, AGroupAnswersWithItsFirstPieceEvenIfThatIsNotDrawn) {
    CaptionGroup group;
    EXPECT_TRUE(group.IsHidden() && group.IsConcealed());

    CaptionNumberBox first, second;
    group.Add(first, 0, 0);
    group.Add(second, 20, 0);
    second.Show();
    EXPECT_TRUE(group.IsHidden());

    group.SetVisible(first, false);
    group.FadeOut();
    EXPECT_EQ(drawnAt(0.25f, group).sprites.size(), 1u);
    EXPECT_TRUE(group.IsFadingOut());
    drawnAt(0.5f, group);
    EXPECT_TRUE(group.IsHidden());
}

TEST_F(Captions, APieceIsPlacedAgainstAnother) {
    using enum CaptionGroup::Placement;
    const std::tuple<CaptionGroup::Placement, i32, i32> cases[] = {
        {BelowLeft, 100, 142}, {BelowRight, 116, 142}, {AboveLeft, 100, 79}, {AboveRight, 116, 79},
        {LeftTop, 84, 100},    {LeftBottom, 84, 121},  {RightTop, 132, 100}, {RightBottom, 132, 121}};
    for (const auto& [placement, x, y] : cases) {
        CaptionGroup group;
        CaptionLargeIconBox anchor;
        CaptionIconBox piece, stranger;
        group.Add(anchor, 100, 100);
        group.AddRelative(piece, stranger, placement);  // a piece of no group counts as the first one
        piece.Show();
        EXPECT_EQ(drawnAt(0, group).sprites.at(0).place, (Rect{x, y, x + 16, y + 21})) << int(placement);
    }
}

TEST_F(Captions, APlayedGroupRevealsFromTheLeftAndThenConcealsPieceByPiece) {
    CaptionGroup group;
    CaptionWhiteTextLine left(200), right(200);
    group.Add(left, 0, 0);
    group.Add(right, 200, 0);
    group.Play();
    drawnAt(0.49f, group);
    EXPECT_TRUE(left.IsRevealStarted() && !right.IsRevealStarted() && group.IsRevealStarted());
    drawnAt(0.5f, group);
    EXPECT_TRUE(right.IsRevealStarted() && !group.IsConcealing());
    for (const f32 time : {1.0f, 1.0f, 1.09f})
        drawnAt(time, group);
    EXPECT_TRUE(left.IsConcealing() && !right.IsConcealing());
    for (const f32 time : {1.11f, 9.0f, 9.0f})
        drawnAt(time, group);
    EXPECT_TRUE(right.IsConcealing() && group.IsConcealing());
}

TEST_F(Captions, TheMarkerBarOpensStaysAndFadesOnce) {
    const struct {
        f32 time;
        i32 height;
        int alpha;
    } steps[] = {{0.2f, 10, 128}, {0.5f, 21, 128}, {4.5f, 21, 128},
                 {5, 21, 128},    {5.25f, 21, 64}, {6, 21, 0}};
    CaptionMarkerBar bar(108, 4);
    EXPECT_TRUE(drawnAt(99, bar).sprites.empty());
    bar.Start();
    EXPECT_EQ(alphaOf(drawnAt(0, bar)), 128);  // after a restart it opens anew
    for (const auto& [time, height, alpha] : steps) {
        const FlatDrawing drawn = drawnAt(time, bar);
        EXPECT_EQ(drawn.sprites.at(0).place.bottom - drawn.sprites.at(0).place.top, height) << time;
        EXPECT_EQ(alphaOf(drawn), alpha) << time;
    }
    EXPECT_TRUE(drawnAt(7, bar).sprites.empty() && !bar.IsHidden());
}

TEST_F(Captions, ItemsHaveTheirLayoutsAndTexts) {
    const std::pair<std::string, const char*> cases[] = {
        {described<CaptionTitle>([](auto& item) { item.SetTexts("A", "B"); }), "200x42 0,0 0,21 A|B"},
        {described<CaptionNameOnly>([](auto& item) { item.SetBottom("B"), item.SetTop("A"); }),
         "108x42 0,0 0,21 A|B"},
        {described<CaptionNameValue>([](auto& item) { item.SetValue("V"); }), "270x42 0,0 0,21 108,0 V"},
        {described<CaptionResultRow>([](auto& item) { item.SetPlace(3); }), "172x42 0,0 32,0 32,21 140,0 3"},
        {described<CaptionResultsLine>([](auto& item) { item.SetTime("T"); }),
         "300x21 0,0 16,0 124,0 140,0 220,0 1|T"},
        {described<CaptionResultsLine>([](auto& item) { item.SetPlaceVisible(false); }),
         "300x21 16,0 124,0 140,0 220,0 "},
        {described<CaptionLapLine>([](auto& item) { item.SetTeam("T"), item.SetTime(83.5f); }),
         "346x21 0,0 16,0 178,0 286,0 1|T|1:23.500"},
        {described<CaptionSectorHeader>([](auto&) {}),
         "320x21 0,0 80,0 160,0 240,0 Time|Sec. 1|Sec. 2|Sec. 3"},
        {described<CaptionSectorTimes>([](auto& item) { item.SetTimes(66, 21, 22, 23); }),
         "444x21 0,0 16,0 124,0 204,0 284,0 364,0 1|1:06.000|21.000|22.000|23.000"},
        {described<CaptionSectorTimes>([](auto& item) { item.SetTimes(0, 21, 22, 23); }),
         "444x21 0,0 16,0 124,0 204,0 284,0 364,0 1|--:--.---|--.---|--.---|--.---"},
        {described<CaptionTestResult>([](auto& item) { item.SetTimes(90, 0); }),
         "300x42 0,0 0,21 108,0 108,21 220,0 220,21 Time|-:--.--|Target|1:30.000"},
        {described<CaptionControl>(
             [](auto& item) { item.SetKind(CaptionControl::Kind::Take), item.SetValue(4.25f); }),
         "216x42 0,0 0,21 108,0 108,21 Take Control|4.2"},
        {described<CaptionStandingsLine>([](auto& item) { item.SetPoints(1); }),
         "220x21 0,0 16,0 124,0 140,0 1|1 Pt"},
        {described<CaptionStandingsLine>([](auto& item) { item.SetPoints(0); }),
         "220x21 0,0 16,0 124,0 140,0 1|0 Pts"},
    };
    for (const auto& [drawn, expected] : cases)
        EXPECT_EQ(drawn, expected);
}

TEST_F(Captions, ATextThatIsTooLongKeepsToItsBand) {
    for (const Align align : {Align::Left, Align::Centre, Align::Right})
        for (const char* const text : {"Not Classified", "WOLFESCHLEGELSTEIN"}) {
            CaptionWhiteTextLine line(80, align);
            line.SetText(text);
            line.Show();
            const Rect place = drawnAt(0, line).lines.at(0).place;
            EXPECT_TRUE(place.left >= 0 && place.right <= 80)
                << text << ": " << place.left << " to " << place.right;
        }
}

TEST_F(Captions, ThePodiumsCaptionTakesFromTheResultsThePlacesThatTheyHave) {
    Published<ResultsBlock> results;
    results.entries[0] = {.driver = StringRef("harjala").hash(), .team = StringRef("corrin").hash()};
    results.count = 1;
    ResultsCaption caption(StringRef("thing").hash());
    caption.SetDrivers(&g_Drivers[1], &g_Drivers[0], nullptr);
    EXPECT_EQ(drawnAt(0, caption).text(), "");

    caption.Enter();
    const FlatDrawing drawn = drawnAt(1, caption);
    EXPECT_EQ(drawn.text(), "HARJALA|Corrin Motori|1|ASHGROVE|Aldermoor Racing|2|-|-|3");
    for (const auto& [x, y, flag] : {std::tuple{156, 360, Countries::Find("Finland")->tvFlagID},
                                     {48, 444, Countries::Find("Britain")->tvFlagID},
                                     {264, 444, 0}}) {
        ASSERT_TRUE(drawn.spriteAt(x, y) && !drawn.spriteAt(x - 1, y) && !drawn.spriteAt(x, y - 1));
        EXPECT_EQ(drawn.spriteAt(x, y)->texels.left, CaptionIconTexels(CaptionIcon::largeFlags + flag).left);
    }

    caption.Exit();
    caption.Update();
    EXPECT_FALSE(caption.IsDone());
    clock.time = 1.5f;
    caption.Update();
    EXPECT_TRUE(caption.IsDone());
}

}  // namespace
}  // namespace corvanta
