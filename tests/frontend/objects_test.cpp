// What the scripts of screens see and draw.

#include "core/streams/stored_values.h"
#include "frontend/graph/frontend_lua.h"
#include "game/current_game.h"
#include "game/j4_frontend.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/textures/vram_manager.h"
#include "tests/support/console.h"
#include "tests/support/lua_script.h"
#include "tests/support/sample_game.h"
#include "tests/support/text_files.h"
#include "ui/widgets/fe_resource_cache.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

using namespace sample_game;

struct StartedGame {
    StartedGame() { Start(Video::Pictures); }
};

class ScreenObjectsTest : StartedGame, public LuaTest {
protected:
    ScreenObjectsTest() {
        openRegisteredLuaLibraries(script.L);
        script(R"(
            p = pen("Frontend/Fonts/HelveticaNeue13-17Pt.font")
            function box(x, y, w, h, c) local s = sprite() s:rectangle(rectangle(x, y, w, h)) s:colour(c) s:draw() end
            k = vKeyboardMgr
            function keys(list) for name in list:gmatch("%w+") do k[name:find("%d") and "on" .. name or "onPad" .. name]() end
                return k.getFinalString() end
        )");
    }
    ~ScreenObjectsTest() override { DestroyCurrentGame(); }

    // What a piece of script draws in a region and a render state of its own.
    platform::testing::Frame picture(const char* text) {
        FEView& view = *FEView::get();
        FERegion region{0, 0, 512, 512};
        FERenderState state;
        view.beginFrame(true);
        {
            const FEStateScope scope(state);
            view.pushRegion(&region);
            EXPECT_EQ(script(text), "");
            view.popRegion();
        }
        const u32 block = Display::DrawTarget().colour->start / gs::blockBytes;
        J4Frontend::self()->endFrame();
        return {512, 512, platform::testing::framePixels(block, 512 / 64, gs::CT32, {0, 0, 512, 512})};
    }

    // The rectangle round all that isn't black, as scripts count: "x y width height".
    static std::string drawn(const platform::testing::Frame& frame) {
        u32 left = 512, right = 0, top = 512, bottom = 0;
        for (u32 y = 0; y < frame.height; y++)
            for (u32 x = 0; x < frame.width; x++)
                if (frame.at(x, y) & 0xFFFFFF) {
                    left = std::min(left, x);
                    right = std::max(right, x + 1);
                    top = std::min(top, y);
                    bottom = y + 1;
                }
        return right == 0 ? "nothing"
                          : std::to_string(left) + ' ' + std::to_string(512 - bottom) + ' ' +
                                std::to_string(right - left) + ' ' + std::to_string(bottom - top);
    }
};

TEST_F(ScreenObjectsTest, ValuesWrapClampAndCombine) {
    expect({{"colour(300).r, colour().a, colour(1, 2, 3, 4, 5).r", "44 255 0"},
            {"local c = colour() c.red = 300 return c.r", "255"},
            {"local c = colour(200, 10) * colour(2, 3) return c.r, c.g", "255 30"},
            {"local c = colour(10) - colour(20) return c.r, c.a", "0 0"},
            {"local c = colour(9, 9, 0) / colour(2, 0, 0) return c.r, c.g, c.b", "4 255 0"},
            {"local r = rectangle(1, 2, 3) + rectangle(1, 1, 1, 1) return r.x, r.w, r.height", "2 4 1"},
            {"vertex(1, 2, 3, 4) == vertex(1, 2, 3, 9), vertex().w", "true 1"},
            {"draw.alphafade(1.7) return draw.alphafade()", "1"},
            {"draw.zposition(0.5) local z = draw.zposition() draw.zposition(0) return z", "124.5"},
            {"draw.lightdirection(vertex(0, 1, 0)) return draw.lightdirection().y", "-1"},
            {"texture():width(), texture():wrapu(), ogg():volume(), ogg():loop(), pen():width('a')",
             "0 false 0 false 0"}});
}

TEST_F(ScreenObjectsTest, SpritesCoverTheirPixelsWithinTheirRegion) {
    EXPECT_EQ(drawn(picture("box(10, 20, 30, 40, colour(255, 0, 0))")), "10 20 30 40");
    EXPECT_EQ(drawn(picture("box(40, 60, -30, -40, colour(255, 0, 0))")), "10 20 30 40");
    EXPECT_EQ(drawn(picture("draw.rectangle(rectangle(100, 200, 50, 50)) box(10, 20, 90, 9, colour(255))")),
              "110 220 41 9");
    EXPECT_EQ(drawn(picture("draw.rectangle(rectangle(600, 0, 50, 50)) box(-500, 20, 90, 9, colour(255))")),
              "nothing");
    EXPECT_EQ(
        drawn(picture("draw.alphatest(draw.alphatest_greater, 100) box(0, 0, 9, 9, colour(255, 0, 0, 100))")),
        "nothing");
    EXPECT_EQ(drawn(picture("local s = sprite() s:rectangle(rectangle(0, 0, 9, 9)) s:zmask(true) s:draw()")),
              "nothing");
    EXPECT_NEAR(picture("draw.alphafade(0.5) box(0, 0, 512, 512, colour(200, 0, 0, 128)) draw.alphafade(1)")
                        .at(9, 9) &
                    255,
                100, 1);
}

TEST_F(ScreenObjectsTest, WhatOverflowsTheFramesBufferIsDroppedWhole) {
    EXPECT_EQ(
        drawn(picture(
            "for i = 1, 2000 do box(0, 0, 4, 4, colour(255)) end p:position(point(99, 99)) p:draw('late')")),
        "0 0 4 4");
    EXPECT_EQ(platform::testing::chainsBrokenOff(), 0u);
}

TEST_F(ScreenObjectsTest, PensAlignMeasureAndBreakTexts) {
    const int width = std::stoi(script("p:width('HH')"));
    EXPECT_EQ(drawn(picture("p:position(point(200, 100)) p:alignh(pen.alignright) p:draw('\\1HH')")),
              std::to_string(200 - width) + " 103 " + std::to_string(width) + " 12");
    expect({{"local lines, widest = p:paginate('aa bb cc', p:width('aa bb')) return #lines, lines[2], widest "
             "== p:width('aa bb')",
             "2 cc true"},
            {"return table.concat(p:paginate('a\\nb c', 500), '|')", "a|b c"},
            {"select('#', p:paginate('', 9))", "0"},
            {"p:width(('a'):rep(5000)) == p:width(('a'):rep(1024))", "true"}});
}

TEST_F(ScreenObjectsTest, BinaryFontsAreReadAndChecked) {
    const std::string glyph =
        bytesOf(u16('A'), 10.0f, 12.0f, 0.0f, 0.5f, 0.5f, 1.0f, 9.0f, 1.0f, u32(1), u16('A'), -1.5f);
    const std::string whole = bytesOf(u32(1), i32(12), u16('A'), u16('A')) + glyph;
    const TextFiles files{{"whole.bf", whole},
                          {"short.bf", whole.substr(0, whole.size() - 3)},
                          {"stray.bf", bytesOf(u32(1), i32(12), u16('B'), u16('C')) + glyph}};
    const Console console;
    expect({{"local f = pen('whole.font') f:draw('AA') return f:width('AA'), f:height()", "17.5 12"},
            {"pen('short.font'):width('AA'), pen('stray.font'):width('AA')", "0 0"}});
}

TEST_F(ScreenObjectsTest, TexturesStayWhileASpriteUsesThem) {
    const size_t before = FEResourceCache::size();
    script(
        "s = sprite() s:texture(texture('Frontend/Textures/Menu/tick.mip')) t = "
        "texture('frontend/textures/menu/TICK.mip')");
    EXPECT_EQ(script("t:wrapu(false) t:filtermin(2) return t:wrapu(), t:wrapv(), t:filtermin(), t:width()"),
              "false true 2 16");
    script("t = nil collectgarbage()");
    EXPECT_EQ(FEResourceCache::size(), before + 1);
    EXPECT_NE(drawn(picture("s:rectangle(rectangle(0, 0, 16, 16)) s:draw() s:texture(nil)")), "nothing");
    EXPECT_EQ(FEResourceCache::size(), before);
}

TEST_F(ScreenObjectsTest, TheKeyboardsHighlightFindsItsWayAndLimitsHold) {
    const Case cases[] = {
        {"keys('Down Down OK L1 OK R1 R1 OK')",
         "B\xEF"
         "b"},
        {"keys('Up Up Left Left OK')", ""},  // wraps round to the key that deletes
        {"keys('Right Right Down Right Up Down OK')", "7"},
        {"k.setString('ab') keys('Left OK Down OK') k.onKeyDown(65) return k.getFinalString()", "a1bA"},
        {"k.setString('ab') keys('Right Right Right Right Up OK') return k.getFinalString()", "a"},
        {"k.setString('ab') keys('Up Left OK') return k.havePressedCancel(), k.getFinalString()", "true "},
        {"k.setMinLength(3) k.setString('ab') return k.confirmString(), k.havePressedConfirm()",
         "false false"},
        {"k.setIllegalCharList('xB') return k.setString('axe'), k.onKeyDown(88), k.onKeyDown(13), keys('Down "
         "Down OK')",
         "false true false X"},
        {"k.textPixelMaxWidth(1) keys('Down OK') return k.addToString(), k.getFinalString()", "true 2"},
        {"k.textPixelMaxWidth(255) k.setMaxLength(255) k.setString(('.'):rep(200)) k.deleteFromString() "
         "k.onUpdate() return #k.getFinalString()",
         "199"},
    };
    for (const Case& c : cases) {
        script("k.onActivate()");
        EXPECT_EQ(script(c.text), c.result) << c.text;
    }
}

TEST_F(ScreenObjectsTest, OnlyTheNewestCarTakesTheStudioDown) {
    J4Frontend::self()->loadCar("cars/aldermor/aldermor");
    script(
        "old, c = car(1), car(99) c:position(vertex(0, -0.5, 9)) c:rotation(vertex(0, 1.5, 0)) old = nil "
        "collectgarbage()");
    EXPECT_NE(drawn(picture("c:draw()")), "nothing");
    EXPECT_EQ(drawn(picture("c:team() c:draw() c:team(1)")), "nothing");
    expect(
        {{"c:speed(100) c:steerangle(2) return ('%.1f %.2f'):format(c:speed(), c:steerangle())", "83.3 0.35"},
         {"c:speed(50) c:acceleration(0.3, 1) c:acceleration(0, 1) return ('%.2f'):format(c:speed())",
          "44.44"}});
    J4Frontend::self()->unloadCars();
    EXPECT_EQ(drawn(picture("c:draw()")), "nothing");

    Create(GameKind::Custom1P);
    EXPECT_EQ(drawn(picture("c = car(1) c:position(vertex(0, 0, 9)) c:draw() c = nil collectgarbage()")),
              "nothing");
}

TEST_F(ScreenObjectsTest, PauseAnswersWithoutAGameAndSendsEventsToOne) {
    expect({{"pause.event(pause.quit) return pause.server_state(), pause.is_paused(), "
             "pause.option_enabled(0), pause.player_position(1)",
             "nil false false nil"},
            {"#pause.arcade_results(), #pause.testdrive_lap_times(), pause.get_ghost_name(0)", "0 0 EMPTY"}});
    Create(GameKind::Arcade1P).Stop();
    expect({{"pause.event(pause.save_game) pause.event(25) pause.event(-1) return pause.is_paused(), "
             "pause.server_state()",
             "true 2"},
            {"pause.event(pause.continue) return pause.server_state() == pause.server_running, "
             "pause.player_position(1)",
             "true nil"},
            {"pause.event(pause.quit) local row = pause.arcade_results()[pause.player_position(1)] return "
             "row.driver, row.team, row.finished",
             "E. Tavernoux estavel false"}});
}

TEST_F(ScreenObjectsTest, SoundsGoToTheirChannels) {
    const auto sent = [&](const char* text) {
        platform::testing::soundCommands();
        script(text);
        J4Frontend::self()->endFrame();
        return platform::testing::soundCommands();
    };
    sent("");
    EXPECT_EQ(sent("sfx.play(sfx.select)"), sent("sfx.play(sfx.move)"));
    EXPECT_NE(sent("sfx.play(sfx.accept, sfx.volumemusic)").find(" 100 3\n"), std::string::npos);
    EXPECT_EQ(sent("sfx.play(6) sfx.play(-1)"), sent(""));
}

}  // namespace
}  // namespace corvanta
