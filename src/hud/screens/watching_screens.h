#pragma once

#include "cameras/overlay_screen.h"
#include "ui/captions/caption_items.h"
#include "ui/draw/image_cache.h"

namespace corvanta {

class CarModel;
class ReplayDirector;

// For a state that shows nothing.
class EmptyScreen : public OverlayScreen {
public:
    using OverlayScreen::OverlayScreen;

    void Draw(f32, f32) override {}
};

// While it is shown, the television's director chooses the cameras.
class SpectatorScreen : public EmptyScreen {
public:
    SpectatorScreen(HString stateKey, ReplayDirector& viewDirector)
        : EmptyScreen(stateKey), director(viewDirector) {}

    void Enter() override;
    void Exit() override;

protected:
    ReplayDirector& director;
};

// The demonstration: television with the logos of the game and of its studio in the lower corners.
class DemoScreen : public SpectatorScreen {
public:
    DemoScreen(HString stateKey, ReplayDirector& viewDirector);

    void Draw(f32, f32) override;

private:
    const SharedImage title{"Frontend/Textures/Demo/GameTitle.mip"};
    const SharedImage logo{"Frontend/Textures/Demo/StudioLogo.mip"};
};

// A replay: television with the names of the viewed car's driver and team. Select turns the director off
// and on.
class ReplayScreen : public SpectatorScreen {
public:
    ReplayScreen(HString stateKey, ReplayDirector& viewDirector, i32 captionTop)
        : SpectatorScreen(stateKey, viewDirector), top(captionTop) {}

    void Enter() override;
    void Exit() override;
    void Update(const MessageQueue::Sender&) override;
    void Draw(f32, f32) override;

private:
    const i32 top;
    int updates = 0;  // it looks for a change of car only now and then
    const CarModel* namedCar = nullptr;
    CaptionNameOnly caption;
};

// The title over a ghost car's lap.
class GhostWatchScreen : public OverlayScreen {
public:
    explicit GhostWatchScreen(HString stateKey);

    void Enter() override { title.FadeIn(); }
    void Draw(f32, f32) override;

private:
    CaptionTitle title;
};

// Any button ends it.
class InstantQuitScreen : public EmptyScreen {
public:
    using EmptyScreen::EmptyScreen;

    void Update(const MessageQueue::Sender& sender) override;
};

}  // namespace corvanta
