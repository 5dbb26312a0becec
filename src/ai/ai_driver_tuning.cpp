#include "ai/ai_driver_tuning.h"

namespace corvanta {

const AISkill& AISkill::OfLevel(int level) {
    static constexpr AISkill levels[] = {
        {82, 4, 0, 93, 0.82f},   {84, 5, 10, 93, 0.84f},  {86, 6, 20, 93, 0.86f},
        {88, 7, 30, 93, 0.88f},  {90, 8, 40, 93, 0.90f},  {91, 9, 60, 93, 0.92f},
        {91, 10, 85, 93, 0.94f}, {93, 10, 90, 93, 0.96f}, {93, 10, 93, 93, 1},
    };
    return levels[std::clamp(level, lowestLevel, highestLevel) - lowestLevel];
}

int AISkill::LevelOfDifficulty(int difficulty) {
    constexpr int levels[] = {-4, -1, 2, 4};
    return levels[std::clamp(difficulty, 0, 3)];
}

f32 AISkill::Scale(f32 sectionSpeed) const {
    const f32 speed = std::min(sectionSpeed, topSpeed);
    const bool isScaled = speed > scalingThreshold && speed < scalingCeiling;
    return isScaled ? std::max(speed * bendSpeedFactor, scalingThreshold) : speed;
}

}  // namespace corvanta
