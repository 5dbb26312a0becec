#pragma once

#include <array>
#include <optional>

#include "hud/hud_element.h"

namespace corvanta {

// Tells the driver in a sentence what has happened to his car and might escape him, even while he has no
// control. When there is nothing to tell, it has news of the others in an online game.
class HUDElementNotice : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool needsControl() const override { return false; }
    void reset() override;
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    static constexpr int kinds = 13;

    i32 top = 0;
    std::array<std::optional<f32>, kinds> trueSince;  // by the race's clock
    std::optional<int> shown;
    f32 controlTime = 0;  // when the driver gets his car back
};

}  // namespace corvanta
