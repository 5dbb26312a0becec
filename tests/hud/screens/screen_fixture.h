#pragma once

#include "cameras/replay_director.h"
#include "hud/screens/overlay_screen_factory.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/flat_drawing.h"
#include "tests/support/paths.h"
#include "tests/support/png_file.h"
#include "world/game_clock.h"

namespace corvanta {

// The screens of games of the sample disc.
class ScreenFixture : public ModeFixture {
protected:
    // The first player's controller while it lives. No driver polls it.
    struct HandController : InputDevice {
        explicit HandController(StringRef kind) : InputDevice(kind, "by hand") {
            ControllerEntry entry = Director().Controller();
            entry.device = id.hash();
            Director().SetViewport(entry);
        }
        void Hold(u32 held) { setButtons(held); }
        void Press(Button button) { Hold(0), Hold(1u << button); }
    };

    static ReplayDirector& Director(int view = 0) { return *ReplayDirector::OfView(view); }
    static std::unique_ptr<OverlayScreen> Make(StringRef state) {
        MessageQueue::Receiver("").Flush();
        return OverlayScreenFactory(Director(), state.hash(), 0, false);
    }

    static FlatDrawing Drawn(const std::function<void()>& draw) {
        sample_game::SetVideo(sample_game::Video::Pictures);
        Setup2D();
        FlatDrawing drawn(draw);
        sample_game::SetVideo(sample_game::Video::Blind);
        return drawn;
    }
    // The screen that a player sees, without the race.
    static FlatDrawing Seen(int view = 0) {
        const OverlayState state = published<OverlayState>(String(Director(view).playerName, ".overlay"));
        OverlayScreen* const screen = Director(view).FindScreen(state.key);
        return Drawn([&] { screen ? screen->Draw(state.time, 1) : void(); });
    }
    // The whole picture once the fades are over; it is kept for a look.
    static platform::testing::Frame Photograph(const std::string& name) {
        sample_game::Frames(30);
        sample_game::SetVideo(sample_game::Video::Pictures);
        sample_game::Frames(3);
        sample_game::SetVideo(sample_game::Video::Blind);
        writeFrame(resultPath("screen_" + name + ".png"), platform::testing::frame());
        return platform::testing::frame();
    }

    static testing::AssertionResult Says(const FlatDrawing& drawn, const std::string& part) {
        return drawn.text().find(part) != std::string::npos ? testing::AssertionSuccess()
                                                            : testing::AssertionFailure() << drawn.text();
    }
};

}  // namespace corvanta
