#include "hud/screens/watching_screens.h"

#include "cameras/replay_director.h"
#include "hud/hud_element.h"
#include "hud/screens/button_map.h"
#include "hud/screens/caption_screen.h"
#include "render/display.h"
#include "ui/captions/caption_facts.h"
#include "ui/draw/font.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {

void SpectatorScreen::Enter() { director.AutoDirector().Enable(); }
void SpectatorScreen::Exit() { director.AutoDirector().Disable(); }

DemoScreen::DemoScreen(HString stateKey, ReplayDirector& viewDirector)
    : SpectatorScreen(stateKey, viewDirector) {
    Setup2D();
    const u32 smoothed = IsDisplayWide();  // else each texel is a pixel
    for (Texture* const picture : std::initializer_list<Texture*>{title, logo}) {
        picture->settings = {.magFilter = smoothed, .minFilter = smoothed};
        picture->BuildRegisters();
    }
}

void DemoScreen::Draw(f32, f32) {
    constexpr i32 sideMargin = 15, bottomMargin = 20;
    const auto drawAt = [](Texture* picture, i32 left) {
        const i32 width = picture->desc.width, height = picture->desc.height,
                  bottom = Display::height - bottomMargin;
        drawSprite(picture, {left, bottom - height, left + WidthOnDisplay(width), bottom},
                   {0, 0, width, height}, rgba(127, 127, 127, 127));
    };
    drawAt(title, sideMargin);
    drawAt(logo, Display::width - sideMargin - WidthOnDisplay(logo->desc.width));
}

void ReplayScreen::Enter() {
    SpectatorScreen::Enter();
    director.AutoDirector().StayOnCar();
    namedCar = nullptr;
    caption.Show();
}

void ReplayScreen::Exit() {
    SpectatorScreen::Exit();
    caption.Hide();
}

void ReplayScreen::Update(const MessageQueue::Sender&) {
    constexpr int updatesPerLook = 30;
    if (ButtonMap::GetCurrent().JustPressed(LogicalButton::Select)) {
        ReplayCameraDirector& autoDirector = director.AutoDirector();
        if (autoDirector.IsActive())
            autoDirector.Disable();
        else
            autoDirector.Enable();
    }

    updates = (updates + 1) % updatesPerLook;
    if (const CarModel* const car = director.ViewedCar(); updates == 1 && car && car != namedCar) {
        namedCar = car;
        ShowCarNames(caption, car);
    }
}

// Until the first look for a new car, the caption has no name or one from an earlier replay.
void ReplayScreen::Draw(f32, f32) {
    if (namedCar)
        caption.Draw(BoardLayout::left, top);
}

GhostWatchScreen::GhostWatchScreen(HString stateKey) : OverlayScreen(stateKey) {
    title.SetTexts(CaptionRaceCountry(), LocalisedHUDText("Ghost Car Replay"));
}

void GhostWatchScreen::Draw(f32, f32) {
    constexpr i32 top = 450;
    title.Draw(BoardLayout::left, top);
}

void InstantQuitScreen::Update(const MessageQueue::Sender& sender) {
    if (ButtonMap::GetCurrent().AnyHeld())
        sender.Post(id, finished);
}

}  // namespace corvanta
