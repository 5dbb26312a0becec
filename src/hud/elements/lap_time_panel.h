#pragma once

#include <optional>

#include "hud/hud_element.h"
#include "world/server_blocks.h"

namespace corvanta {

ShortText FormatHUDTime(Precision precision, f32 time);  // dashes for a time below 0

// The running lap time, which stops for a moment at each timing line, and the times to beat.
class HUDElementTime : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool isWanted(const HUDOptions& options) const override { return options.lapTime; }
    void reset() override;
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    static constexpr i32 topTimes = 5, topTimePitch = 21;

    bool isOnline() const { return viewer.kind == GameKind::NetTimeAttack; }
    bool isTimeAttack() const { return IsTimeAttack(viewer.kind) || isOnline(); }
    bool isCumulative() const { return viewer.kind == GameKind::CareerMultiLapTurn; }
    bool showsDelta() const {
        return (isTimeAttack() && !isCumulative()) || viewer.kind == GameKind::TestDrive;
    }

    void showCurrent(const CarLogicState& car, const LapTimes& lap, Precision precision, f32 time);
    void passTimingLine(const CarLogicState& car, const LapTimes& reference);
    i32 drawReadout(i32 y, HUDLabel label, StringRef value,
                    u32 colour = HUDWhite) const;  // returns the next y

    const Subscription<ModeFlags> mode;
    const SharedFont labelFont = letters(smallFont), font = letters(valueFont);
    std::optional<i32> top;  // set by the first layout, and kept

    // What has been seen of the car since the last reset.
    struct Timing {
        i32 splitIndex = -1, laps = -1;
        std::optional<i32> firstCountedLap;  // the first lap that is seen from its start
        std::optional<f32> heldSince;
        std::optional<f32> cumulative;  // s, of the completed laps
        LapTimes bestLap;               // a new best is compared with the one before it
    } seen;

    ShortText current, fastest, delta;
    u32 currentColour = HUDWhite;
};

}  // namespace corvanta
