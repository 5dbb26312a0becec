#pragma once

#include "cameras/overlay_screen.h"
#include "ui/draw/image_cache.h"

namespace corvanta {

class ReplayDirector;

// For a state that shows nothing.
class EmptyScreen : public OverlayScreen {
public:
    using OverlayScreen::OverlayScreen;

    void Draw(f32, f32) override {}
};

// While it is shown the television's director works.
class SpectatorScreen : public EmptyScreen {
public:
    SpectatorScreen(HString stateKey, ReplayDirector& viewDirector)
        : EmptyScreen(stateKey), director(viewDirector) {}

    void Enter() override;
    void Exit() override;

private:
    ReplayDirector& director;
};

// The same, with the marks of the game and of its studio in the lower corners.
class DemoScreen : public SpectatorScreen {
public:
    DemoScreen(HString stateKey, ReplayDirector& viewDirector);

    void Draw(f32, f32) override;

private:
    const SharedImage title{"Frontend/Textures/Demo/GameTitle.mip"};
    const SharedImage logo{"Frontend/Textures/Demo/StudioLogo.mip"};
};

}  // namespace corvanta
