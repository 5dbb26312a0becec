// The head and the helmet of the career's driver, as scripts show them.

#include <set>

#include "career/avatar/career_avatar.h"
#include "career/career_mode_game.h"
#include "core/memory/memory.h"
#include "core/streams/memory_streams.h"
#include "database/driver.h"
#include "frontend/graph/frontend_lua.h"
#include "game/j4_frontend.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/textures/vram_manager.h"
#include "tests/support/lua_script.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"
#include "tests/support/saved_bytes.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

class AvatarTest : public ::testing::Test {
protected:
    using Pixels = std::vector<u32>;

    AvatarTest() {
        sample_game::Start(sample_game::Video::Pictures);
        openRegisteredLuaLibraries(script.emplace().L);
        run("a = careeravatar a.create() a.create(a.cHead) a.create(a.cHelmet)");
    }

    std::string run(const std::string& text) { return (*script)(text); }

    // What a piece of script draws within a rectangle, by default that of the main preset.
    Pixels shown(const std::string& text,
                 const platform::testing::PixelRectangle& area = {156, 215, 200, 200}) {
        FEView::get()->beginFrame(true);
        EXPECT_EQ(run(text), "");
        const u32 block = Display::DrawTarget().colour->start / gs::blockBytes;
        J4Frontend::self()->endFrame();
        Pixels pixels = platform::testing::framePixels(block, 512 / 64, gs::CT32, area);
        for (u32& pixel : pixels)
            pixel &= 0xFFFFFF;
        return pixels;
    }

    static f64 shareDrawn(const Pixels& pixels) {
        return 1 - f64(std::ranges::count(pixels, 0u)) / f64(pixels.size());
    }

    std::optional<LuaScript> script;
};

TEST_F(AvatarTest, EveryHeadAndHelmetHasItsOwnPictureAndLeavesNothingBehind) {
    std::set<Pixels> pictures;
    const auto showAll = [&] {
        for (int i = 0; i < 12 + 17; i++) {
            const std::string part = i < 12 ? "0" : "1", number = std::to_string(i < 12 ? i : i - 12);
            const Pixels picture = shown("a.load(" + part + ", " + number + ") a.render(" + part + ")");
            EXPECT_GT(shareDrawn(picture), 0.25) << i;
            pictures.insert(picture);
        }
    };
    showAll();
    EXPECT_EQ(pictures.size(), 29u);
    const auto bytesWithoutParts = [&] {
        pictures.clear();
        run("a.release(0) a.release(1)");
        return Memory::GetUsedBytes();
    };
    const int used = bytesWithoutParts();
    run("a.create(0) a.create(1)");
    showAll();
    EXPECT_EQ(bytesWithoutParts(), used);
}

TEST_F(AvatarTest, WhatDoesNotExistChangesNothing) {
    EXPECT_EQ(run("a.exists(0), a.exists(1), a.exists(2), a.exists()"), "false false false false");
    EXPECT_EQ(shareDrawn(shown("a.position(1, 5, 5, 5) a.rotate(1, 1, 1, 1) a.render()")), 0);
    const Pixels helmet = shown("a.load(0, 3) a.load(1, 3) a.render(1)");
    EXPECT_EQ(run("a.exists(0), a.exists(1)"), "true true");
    EXPECT_EQ(shareDrawn(shown("a.render(2) a.render(0, 1)")), 0);
    EXPECT_TRUE(shown("a.load(1, 17) a.load(1, -1) a.viewport(1, 4) a.create(2) a.release(-1) a.render(1)") ==
                helmet);
    EXPECT_GT(shareDrawn(shown("a.load(0, 12) a.render(0)")), 0.25);

    // A model that this frame has drawn may go at once.
    EXPECT_TRUE(shown("a.render(1) a.load(1, 4) a.release(1)") == helmet);
}

TEST_F(AvatarTest, TheHelmetMovesWithItsNextTurnAndKeepsToItsViewport) {
    const Pixels before = shown("a.load(1, 2) a.render()");
    EXPECT_TRUE(shown("a.position(1, 0.1, -0.15, 4) a.render()") == before);
    EXPECT_FALSE(shown("a.rotate(1, 0, math.pi, 'nothing') a.render()") == before);

    const Pixels inside = shown("a.viewport(1, a.cVPStage2) a.render()", {454, 55, 42, 42});
    const Pixels all = shown("a.render()", {0, 0, 512, 512});
    EXPECT_GT(shareDrawn(inside), 0.2);
    EXPECT_NEAR(shareDrawn(all) * 512 * 512, shareDrawn(inside) * 42 * 42, 0.5);
}

TEST_F(AvatarTest, AFadingHeadIsOnlyFainter) {
    const Pixels whole = shown("a.load(0, 5) a.alphafade(0, 7) a.render()"),
                 half = shown("a.alphafade(0, 0.5) a.render()");
    int others = 0;
    for (size_t i = 0; i < whole.size(); i++)
        others += std::abs(int(half[i] & 255) - int(whole[i] & 255) / 2) > 3;
    EXPECT_GT(shareDrawn(whole), 0.25);
    EXPECT_LT(others, 40);
    EXPECT_EQ(shareDrawn(shown("a.alphafade(0, -1) a.render()")), 0);
}

TEST_F(AvatarTest, TheLightGoesWithTheSceneAndWithTheScripts) {
    const auto isLit = [] { return LightSet::global.colourMatrix.r0.x > 0; };
    const Pixels helmet = shown("a.load(1, 1) a.render()");
    EXPECT_TRUE(isLit());
    EXPECT_EQ(shareDrawn(shown("a.release() a.render()")), 0);
    EXPECT_FALSE(isLit());
    EXPECT_TRUE(shown("a.create() a.render()") == helmet);

    script.reset();
    EXPECT_FALSE(isLit());
    EXPECT_EQ(CareerAvatar::Get().Part(AvatarStudio::Helmet), nullptr);
}

TEST_F(AvatarTest, WhatThePlayerChoosesIsShownWornAndSaved) {
    using namespace sample_game;
    const auto shows = [&](int head, int helmet) {
        const auto isShown = [&](int part, int number) {
            const u64 before = Memory::GetAllocationCount();  // what is loaded already isn't loaded again
            AvatarPart* const shownPart = CareerAvatar::Get().Part(part);
            return shownPart && (shownPart->Load(number), Memory::GetAllocationCount() == before);
        };
        return isShown(AvatarStudio::Head, head) && isShown(AvatarStudio::Helmet, helmet);
    };
    J4Frontend& frontend = *J4Frontend::self();
    OpenMenus("main");
    frontend.load("Frontend/Graphs/career.grf");
    frontend.activate("career", "avatar");
    MenuFrames(30);
    Press("up right right up left");
    EXPECT_TRUE(shows(11, 3));
    Press("up up up cross");
    EXPECT_TRUE(shows(11, 3));  // in the hub
    Press("down down down cross");
    EXPECT_EQ(CareerAvatar::Get().Part(AvatarStudio::Head), nullptr);
    frontend.remove("career");
    CloseMenus();

    const std::string saved = savedBytes([](Output& stream) { CareerModeGame::get()->save(&stream); });
    run("careerplayer.playerHead(0) careerplayer.playerHelmet(0)");
    InputMem file(saved.data(), int(saved.size()));
    CareerModeGame::get()->Start(&file);
    const Driver& driver = *g_Drivers.FindByName(playerRefName);
    EXPECT_STREQ(driver.podiumhead.text, "drivers/playerdriver/Head11");
    EXPECT_STREQ(driver.helmetdir.text, "drivers/playerdriver/Helmet3");
}

}  // namespace
}  // namespace corvanta
