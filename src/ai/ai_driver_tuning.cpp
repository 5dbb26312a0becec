#include "ai/ai_driver_tuning.h"

namespace corvanta {

const AISkill& AISkill::OfLevel(int level) {
    static constexpr AISkill levels[] = {
        {.minimumSpeed = 4, .bendSpeedFactor = 0.832f},
        {.minimumSpeed = 5, .bendSpeedFactor = 0.855f},
        {.minimumSpeed = 6, .bendSpeedFactor = 0.879f},
        {.minimumSpeed = 7, .bendSpeedFactor = 0.902f},
        {.minimumSpeed = 8, .bendSpeedFactor = 0.924f},
        {.minimumSpeed = 9, .bendSpeedFactor = 0.946f},
        {.minimumSpeed = 10, .bendSpeedFactor = 0.968f},
        {.minimumSpeed = 10, .bendSpeedFactor = 0.996f},
        {},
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
