#include "ai/traffic/ai_traffic_block.h"

namespace corvanta {

void AITrafficBlock::CountHeldUp(bool isHeld) {
    if (impaired) {
        engaged = true;
        heldCount = stepsToEngage;
        freeCount = 0;
        return;
    }
    if (isHeld) {
        freeCount = std::max(freeCount - 1, 0);
        if (!engaged)
            heldCount = std::min(heldCount + 1, stepsToEngage);
    } else if (engaged) {
        freeCount = std::min(freeCount + 1, stepsToRelease);
        heldCount = std::max(heldCount - 1, 0);
    }
    if (freeCount >= stepsToRelease)
        engaged = false;
    else if (heldCount >= stepsToEngage)
        engaged = true;
}

void AITrafficBlock::BringIntoRange(int carCount) {
    for (TrafficSet* const set : {&alongside, &inStoppingRange, &nearAhead, &neighbours, &followList})
        set->mask &= (1u << carCount) - 1;
    heldCount = std::clamp(heldCount, 0, stepsToEngage);
    freeCount = std::clamp(freeCount, 0, stepsToRelease);
    skillLevel = std::clamp(skillLevel, AISkill::lowestLevel, AISkill::highestLevel);
}

}  // namespace corvanta
