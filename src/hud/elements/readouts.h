#pragma once

#include <optional>

#include "hud/hud_element.h"

// The elements that show a value or two as they are now.

namespace corvanta {

// The gear between two rows of shift lights, which fill from the outside.
class HUDElementGear : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    const SharedFont font = letters(gearFont);
    const SharedImage unlit = image("GearGrey");
    const SharedImage lit[4] = {image("GearWhite"), image("GearWhite"), image("GearYellow"),
                                image("GearRed")};
    std::optional<i32> top;  // set by the first layout, and kept
    ShortText gear;
};

class HUDElementSpeed : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    void reset() override { inMiles = viewer.Options().InMiles(); }
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    const SharedFont digitFont = letters(numberFont), unitFont = letters(smallFont);
    i32 top = 0;
    bool inMiles = false;
    ShortText speed;
};

class HUDElementLap : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool isWanted(const HUDOptions& options) const override { return options.lapCounter; }
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    const SharedFont font = letters(smallFont);
    i32 top = 0;
    ShortText lap;
};

class HUDElementPosition : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool isWanted(const HUDOptions& options) const override {
        return options.position && IsRaceOrderShown(viewer.kind);
    }
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    const SharedFont labelFont = letters(smallFont), positionFont = letters(numberFont);
    i32 top = 0;
    ShortText position, total;
};

// Brake bias and traction control.
class HUDElementMechanical : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool isWanted(const HUDOptions& options) const override { return options.mechanical; }
    void reset() override { bias = traction = {}; }
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    const SharedFont labelFont = letters(smallFont), font = letters(valueFont);
    std::optional<i32> top;  // set by the first layout, and kept
    ShortText bias, traction;
};

// A lamp for the latency of an online game.
class HUDElementConnection : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    void draw(const CarModel& car) const override;

private:
    const SharedFont font = letters(smallFont);
    const SharedImage unlit = image("GearGrey");
    const SharedImage good = image("ConnectionGreen"), fair = image("GearYellow"), poor = image("GearRed");
    std::optional<i32> top;  // set by the first layout, and kept
};

}  // namespace corvanta
