#include "ai/ai_driver_tuning.h"

namespace corvanta {

const AISkill& AISkill::OfLevel(int level) {
    static constexpr AISkill levels[] = {
        {.minimumSpeed = 4, .bendSpeedFactor = 0.85f},   {.minimumSpeed = 5, .bendSpeedFactor = 0.868f},
        {.minimumSpeed = 6, .bendSpeedFactor = 0.887f},  {.minimumSpeed = 7, .bendSpeedFactor = 0.905f},
        {.minimumSpeed = 8, .bendSpeedFactor = 0.922f},  {.minimumSpeed = 9, .bendSpeedFactor = 0.94f},
        {.minimumSpeed = 10, .bendSpeedFactor = 0.957f}, {.minimumSpeed = 10, .bendSpeedFactor = 0.978f},
        {.minimumSpeed = 10, .bendSpeedFactor = 1},
    };
    return levels[std::clamp(level, lowestLevel, highestLevel) - lowestLevel];
}

int AISkill::LevelOfDifficulty(int difficulty) {
    constexpr int levels[] = {-4, -1, 2, 4};
    return levels[std::clamp(difficulty, 0, 3)];
}

f32 AISkill::Scale(f32 sectionSpeed) const {
    return sectionSpeed < topSpeed ? sectionSpeed * bendSpeedFactor : topSpeed;
}

}  // namespace corvanta
