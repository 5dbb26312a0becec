#pragma once

#include "cars/car_model.h"
#include "core/text/short_text.h"
#include "database/user_profile.h"
#include "hud/hud_label.h"
#include "race/player/player_record.h"
#include "race/track_state.h"
#include "ui/draw/screen_2d.h"
#include "ui/draw/text_printer.h"
#include "world/client_options.h"

namespace corvanta {

// The free part of a view's three columns, in screen lines. Each element takes its share from one end.
struct HUDLayoutRect {
    i32 centreTop, leftTop, rightTop;
    i32 centreBottom, leftBottom, rightBottom;
    bool split = false;      // the screen has two views
    bool upperView = false;  // this is the upper one of the two
    bool mapShown = false;

    // With two views the map lies between them, and the right column's other elements keep to the screen's
    // edge.
    bool StacksFromTop() const { return split && mapShown && upperView; }
    bool StacksFromBottom() const { return split && mapShown && !upperView; }
};

const HUDOptions& HUDOptionsOf(const ControllerEntry& entry);  // the standard ones when the player has none

// The player whom a view's HUD serves, and his race.
struct HUDViewer {
    HUDViewer(GameKind gameKind, const ControllerEntry& controller, StringRef playerName)
        : kind(gameKind), entry(controller), record(playerName) {}

    const HUDOptions& Options() const { return HUDOptionsOf(entry); }

    const GameKind kind;
    const ControllerEntry& entry;
    const Subscription<PlayerRecord> record;
    const Subscription<TrackState> race;
};

// One read-out of the HUD.
class HUDElement {
public:
    explicit HUDElement(const HUDViewer& player) : viewer(player) {}
    virtual ~HUDElement() = default;

    virtual void layout(HUDLayoutRect& free) = 0;
    virtual bool isWanted(const HUDOptions&) const { return true; }
    virtual bool needsControl() const { return true; }  // drawn only while the player has control
    virtual void reset() {}
    virtual void update(const CarModel&) {}  // about every second frame, and not in a pause
    virtual void draw(const CarModel& car) const = 0;

protected:
    static constexpr i32 width = 91;  // of the left and the right column
    static constexpr i32 leftAnchor = 15, centreAnchor = 256, rightAnchor = 497;  // of texts
    static constexpr i32 centreLeft = 224, centreRight = 288;
    static constexpr i32 gap = 10;  // between two elements

    static constexpr StringRef smallFont = "Small", valueFont = "Med1", gearFont = "Med2",
                               numberFont = "LargeNumbers";

    // Fonts and pictures of the HUD.
    static SharedFont letters(StringRef name);
    static SharedImage image(StringRef name);
    static void drawLeftPanel(i32 top, i32 bottom);
    static void drawRightPanel(i32 top, i32 bottom);

    // A label over a value in the left column, each on its panel.
    static constexpr i32 labelHeight = 13, valueDrop = 15, valueHeight = 19, readoutPitch = 40;
    static void drawLabel(const Font* font, i32 top, HUDLabel label);
    static void drawValue(const Font* font, i32 top, StringRef text, u32 colour);

    const HUDViewer& viewer;
};

constexpr u32 HUDWhite = rgba(127, 127, 127, 127), HUDBlack = rgba(0, 0, 0, 127);
constexpr u32 HUDPanel = rgba(0, 0, 0, 64), HUDBright = rgba(255, 255, 255, 102);

i32 HUDScreenWidth();
i32 HUDScreenHeight();
i32 HUDRightPanelX();
f32 HUDClock();  // s; it may leap, forwards and back

StringRef LocalisedHUDText(StringRef key);  // "-" when the language lacks it

i32 HUDSpeed(const CarModel& car, bool inMiles);  // miles or kilometres an hour
ShortText HUDGear(const CarModel& car);

enum class Precision { Hundredths, Thousandths };
ShortText FormatGap(const char* sign, i32 laps, Precision precision,
                    f32 seconds);  // laps, or seconds if they are 0

bool IsRaceOrderShown(GameKind kind);  // not in practice and qualifying

}  // namespace corvanta
