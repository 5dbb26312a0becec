#include "hud/screens/watching_screens.h"

#include "cameras/replay_director.h"
#include "render/display.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {

void SpectatorScreen::Enter() { director.AutoDirector().Enable(); }
void SpectatorScreen::Exit() { director.AutoDirector().Disable(); }

DemoScreen::DemoScreen(HString stateKey, ReplayDirector& viewDirector)
    : SpectatorScreen(stateKey, viewDirector) {
    Setup2D();
    for (Texture* const picture : std::initializer_list<Texture*>{title, logo}) {
        picture->settings = {.magFilter = 0, .minFilter = 0};
        picture->BuildRegisters();
    }
}

void DemoScreen::Draw(f32, f32) {
    constexpr i32 sideMargin = 15, bottomMargin = 20;
    const auto drawAt = [](Texture* picture, i32 left) {
        const i32 width = picture->desc.width, height = picture->desc.height,
                  bottom = Display::height - bottomMargin;
        drawSprite(picture, {left, bottom - height, left + width, bottom}, {0, 0, width, height},
                   rgba(127, 127, 127, 127));
    };
    Begin2D();
    drawAt(title, sideMargin);
    drawAt(logo, Display::width - sideMargin - logo->desc.width);
    End2D();
}

}  // namespace corvanta
