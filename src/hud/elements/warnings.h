#pragma once

#include <optional>

#include "hud/hud_element.h"

// The elements that warn the driver with a picture.

namespace corvanta {

// The flag that the marshals show to the car. It fades when they take it in.
class HUDElementFlags : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool isWanted(const HUDOptions& options) const override { return options.flags; }
    void reset() override { state = State::Idle; }
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    enum Flag { White, Red, Yellow, Blue, Green, Black, Chequered };
    enum class State { Idle, Shown, Fading };

    std::optional<Flag> flagOf(const CarLogicState& car) const;

    const SharedImage pictures[7] = {image("FlagWhite"),    image("FlagRed"),   image("FlagYellow"),
                                     image("FlagBlue"),     image("FlagGreen"), image("FlagBlack"),
                                     image("FlagChequered")};
    const SharedFont font = letters(smallFont);
    i32 top = 0, size = 0;

    State state = State::Idle;
    Flag shown = White;
    bool penalty = false;
    f32 fadeStart = 0, opacity = 1;
};

// What an arcade car can still take: six bars that go out from the top.
class HUDElementDamage : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    void draw(const CarModel& car) const override;

private:
    const SharedFont font = letters(smallFont);
    i32 top = 0;
};

// The next corner's sign, which turns from green to red as the car gets too fast for it, or the wrong-way
// sign.
class HUDElementCorner : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override { top = free.centreTop; }
    void reset() override;
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    // Signs 0 to 4 turn right, 5 to 9 are their mirror images in the opposite order.
    static constexpr i32 noSign = -1, firstLeftTurn = 5, wrongWay = 10;
    enum class State { None, WrongWayPending, Shown, Fading };

    i32 signFor(const CarLogicState& car) const;
    void show(i32 sign, const CarModel& car);

    const SharedImage corners[firstLeftTurn] = {image("CornerHairpinRight"), image("CornerTightTurnRight"),
                                                image("CornerMedTurnRight"), image("CornerFastTurnRight"),
                                                image("CornerChicaneRight")};
    const SharedImage wrongWaySign = image("CornerWrongWay");
    i32 top = 0;

    State state = State::None;
    f32 stateStart = 0;
    i32 shown = noSign;
    f32 cornerSpeed = 0;  // m/s
    u32 colour = HUDBlack;
    f32 opacity = 0;
};

// A lamp whose colour is the team's answer to a request for a stop.
class HUDElementPitRequest : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    void draw(const CarModel& car) const override;

private:
    const SharedImage lamp = image("PitRequest");
    i32 top = 0;
};

}  // namespace corvanta
