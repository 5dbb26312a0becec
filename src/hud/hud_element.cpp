#include "hud/hud_element.h"

#include "core/maths/units.h"
#include "modes/weekend/weekend_state.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "ui/draw/time_texts.h"
#include "ui/lua_localised.h"
#include "view/scene_context.h"

namespace corvanta {

const HUDOptions& HUDOptionsOf(const ControllerEntry& entry) {
    static constexpr HUDOptions standard;
    return entry.hudOptions ? *entry.hudOptions : standard;
}

SharedFont HUDElement::letters(StringRef name) { return FontForDisplay(String("HUD/Fonts/", name)); }

SharedImage HUDElement::image(StringRef name) { return SharedImage(String("HUD/Textures/", name, ".mip")); }

void HUDElement::drawLeftPanel(i32 top, i32 bottom) { drawPanel({0, top, width, bottom}, HUDPanel); }

void HUDElement::drawRightPanel(i32 top, i32 bottom) {
    drawPanel({HUDRightPanelX(), top, HUDScreenWidth(), bottom}, HUDPanel);
}

void HUDElement::drawLabel(const Font* font, i32 top, HUDLabel label) {
    drawLeftPanel(top, top + labelHeight);
    TextPrinter{font, leftAnchor, top, HUDWhite}.draw(label.Text());
}

void HUDElement::drawValue(const Font* font, i32 top, StringRef text, u32 colour) {
    drawLeftPanel(top, top + valueHeight);
    TextPrinter{font, leftAnchor, top, colour}.draw(text);
}

i32 HUDScreenWidth() { return Display::width; }
i32 HUDScreenHeight() { return Display::height; }
i32 HUDRightPanelX() { return HUDScreenWidth() - 91; }
f32 HUDClock() { return SceneContext::current->Time(); }

StringRef HUDLabel::Text() const { return LocalisedHUDText(key); }

StringRef LocalisedHUDText(StringRef key) { return LuaLocalised::get()->getTranslationForString(key.hash()); }

i32 HUDSpeed(const CarModel& car, bool inMiles) {
    return platform::truncToInt(car.dynamics->speed * shownSpeedFactor(inMiles));
}

ShortText HUDGear(const CarModel& car) {
    const int number = car.dynamics->gear;
    return number < 0 ? ShortText("R") : number == 0 ? ShortText("N") : ShortText("%d", number);
}

ShortText FormatGap(const char* sign, i32 laps, Precision precision, f32 seconds) {
    if (laps != 0)
        return ShortText("%s%d %s", sign, laps, LocalisedHUDText(laps < 2 ? "LAP" : "LAPS").text);
    const SplitTime split = SplitSeconds(seconds);
    if (precision == Precision::Hundredths)
        return ShortText("%s%2d.%02d", sign, split.seconds, split.milliseconds / 10);
    return ShortText("%s%2d.%03d", sign, split.seconds, split.milliseconds);
}

bool IsRaceOrderShown(GameKind kind) {
    if (IsRaceWeekend(kind))
        return Subscription<WeekendState>()->session == Session::Race;
    return kind != GameKind::Hotseat || Subscription<ModeFlags>()->qualifyingIsOver;
}

}  // namespace corvanta
