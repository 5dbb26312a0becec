#pragma once

#include "ai/racing_field.h"

namespace corvanta {

// Looks at all cars together and fills in their traffic blocks. A manager exists for one step: whatever the
// next step needs is in the blocks.
class AITrafficManager {
public:
    // puts the cars that are present into traffic order
    explicit AITrafficManager(const RacingField& racingField);

    void UpdateBlocks();

private:
    // A car's body and its stopping distance, in points from the car's nearest point.
    struct Window {
        int rear, centre, front, stop;
    };

    Window WindowOf(const AIDriver& driver) const;
    void FindSets();
    void Follow(AIDriver& driver) const;
    void AssignSlots(AIDriver& driver) const;
    void SetSkillLevels() const;

    const RacingField& field;
    DriverList order;    // race order, but of two cars side by side the one closer to the line comes first
    DriverList onTrack;  // those in `order` that aren't in the pit sequence
    std::array<int, maxRaceCars> trafficRank{};  // by the cars' indices
};

}  // namespace corvanta
