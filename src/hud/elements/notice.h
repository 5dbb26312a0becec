#pragma once

#include <array>
#include <optional>

#include "hud/hud_element.h"

namespace corvanta {

// A sentence for the driver when something happens to his car that he might not see, also while he hasn't got
// control. When there is none, it tells what happens to the others of an online game.
class HUDElementNotice : public HUDElement {
public:
    using HUDElement::HUDElement;

    void layout(HUDLayoutRect& free) override;
    bool needsControl() const override { return false; }
    void reset() override;
    void update(const CarModel& car) override;
    void draw(const CarModel& car) const override;

private:
    static constexpr int kinds = 11;

    i32 top = 0;
    std::array<std::optional<f32>, kinds> trueSince;  // times are the race's
    std::optional<int> shown;
    f32 controlTime = 0;  // when he has his car back
};

}  // namespace corvanta
