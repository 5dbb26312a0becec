#include "ai/ai_incident_decision.h"

#include <gtest/gtest.h>

#include <optional>
#include <vector>

#include "physics/car/car_dynamics_state.h"
#include "race/car/car_logic_state.h"

namespace corvanta {
namespace {

// The driver does 60 m/s and plans 70, a metre left of the line on a road from -5 to 8 m.
TEST(AIIncidentDecision, SlowsAndPullsAsideForTheMostUrgentTrouble) {
    const Troubles wheel{.missingParts = 0x2}, yellow{.status = CarStatus::YellowWaved};
    const struct {
        const char* name;
        std::vector<Troubles> steps;
        std::optional<f32> speed, lateral;
    } cases[] = {
        {"nothing", {{}}, {}, {}},
        {"a wheel", {wheel}, 51, 10.7f},
        {"a wheel, and then the grass", {wheel, {.missingParts = 0x2, .isOutOrOffRoad = true}}, 0, {}},
        {"stopped for good", {wheel, {.isOutOrOffRoad = true}, {}, {}}, 0, {}},
        {"the grass alone", {{.isOutOrOffRoad = true}}, {}, {}},
        {"a wing", {{.missingParts = FrontWing}}, 55.5f, {}},
        {"a suspension", {{.missingParts = suspensionOf(2)}}, 55.5f, {}},
        {"the floor", {{.missingParts = LeftFloor}}, {}, {}},
        {"a black flag", {{.status = CarStatus::Black}}, 55.5f, 7.1f},
        {"a blue flag", {{.status = CarStatus::Blue}}, 55.5f, 7.1f},
        {"a yellow flag", {yellow}, 55.5f, {}},
        {"a yellow flag that is withdrawn", {yellow, {}}, {}, {}},
        {"a green flag", {{.status = CarStatus::Green}}, {}, {}},
        {"a green flag leaves a yellow one's conduct", {yellow, {.status = CarStatus::Green}}, 55.5f, {}},
        {"damage before a flag", {{.missingParts = Nose, .status = CarStatus::Blue}}, 55.5f, {}},
        {"the chequered flag", {{.raceIsOver = true}}, 55.5f, 7.1f},
    };
    for (const auto& [name, steps, speed, lateral] : cases) {
        SCOPED_TRACE(name);
        AIIncidentDecision decision;
        for (const Troubles& troubles : steps)
            decision.Update(troubles);
        EXPECT_EQ(decision.CapsSpeed() ? std::optional(decision.CapSpeed(70, 60, 93)) : std::nullopt, speed);
        ASSERT_EQ(decision.PullsAside(), lateral.has_value());
        if (lateral) {
            EXPECT_FLOAT_EQ(decision.PullAside(0, -1, {-5, 8}), *lateral);
        }
    }
}

TEST(AIIncidentDecision, EasesToFortyButNotIntoTrafficAndKeepsItsSide) {
    AIIncidentDecision decision;
    decision.Update({.status = CarStatus::Blue});
    EXPECT_EQ(decision.CapSpeed(70, 20, 93), 40);
    EXPECT_EQ(decision.CapSpeed(70, 20, 15), 15);
    EXPECT_FLOAT_EQ(decision.PullAside(-1, -1, {-5, 8}), -4.1f);
    decision.Update({.status = CarStatus::BlueWaved});
    EXPECT_FLOAT_EQ(decision.PullAside(1, -1, {-5, 8}), -4.1f);
}

}  // namespace
}  // namespace corvanta
