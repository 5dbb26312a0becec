#pragma once

#include <array>

#include "hud/hud_element.h"

// The elements that tell of the cars around the viewed one, in the style of television captions.

namespace corvanta {

// Notices that a car has passed a timing line.
class TimingLineWatch {
public:
    bool HasPassed(const CarLogicState& car) const { return laps != -1 && car.splitIndex != splitIndex; }
    void Note(const CarLogicState& car) {
        splitIndex = car.splitIndex;
        laps = car.laps;
    }

private:
    i32 splitIndex = -1, laps = -1;  // as last noted; a car has -1 laps before the start, too
};

// Slides in at each timing line with the gaps to the cars ahead and behind.
class HUDElementSplitTime : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool isWanted(const HUDOptions&) const override { return IsRaceOrderShown(viewer.kind); }
    void reset() override { display = {}; }
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    enum class State { Idle, SlidingIn, AwaitingCarBehind, FadingIn, Holding, FadingOut, SlidingOut };
    struct Neighbour {
        ShortText name;
        ShortText gap;  // empty while there is none to show
    };

    void enter(State next);
    f32 progress() const;  // of a slide or fade, 0 to 1
    void watchForLine(const CarModel& car);
    void followCarBehind(const CarModel& car);
    void fadeInAndHold(const CarModel& car);

    i32 top = 0;
    struct Display {
        State state = State::Idle;
        f32 stateStart = 0;
        TimingLineWatch line;
        i32 position = 0;  // at the line
        Neighbour ahead, behind;
        f32 lastGapBehind = PlayerRecord::noGap;  // grows until the car behind passes the line too
        f32 gapFade = 0;
    } display;
};

// Five rows of the running order, and at a timing line the gap to the first of them.
class HUDElementPositionFeed : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool isWanted(const HUDOptions& options) const override {
        return options.positionFeed && IsRaceOrderShown(viewer.kind);
    }
    void reset() override;
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    static constexpr i32 mostRows = 5, rowHeight = 17;
    enum class State { Idle, FadingIn, Holding, FadingOut };
    struct Row {
        ShortText position, name;
        bool viewed = false;
    };

    void updateBubble(const CarModel& car, const CarModel& first, f32 secondsBehind);

    const SharedFont font = letters(smallFont);
    i32 top = 0;
    std::array<Row, mostRows> rows;
    i32 rowCount = 0;

    struct Bubble {
        State state = State::Idle;
        f32 stateStart = 0;
        TimingLineWatch line;
        const CarModel* first = nullptr;  // the car to which the gap is shown
        ShortText text;
        f32 fade = 0;
    } bubble;
};

}  // namespace corvanta
