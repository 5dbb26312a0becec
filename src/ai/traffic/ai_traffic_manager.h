#pragma once

#include "ai/racing_field.h"

namespace corvanta {

// Looks at all cars together and fills their traffic blocks. One lives for one step: all that the next step
// needs stands in the blocks.
class AITrafficManager {
public:
    explicit AITrafficManager(const RacingField& racingField);  // puts the present cars into traffic order

    void UpdateBlocks();

private:
    // A car's body and its way to stop, in points from its nearest one.
    struct Window {
        int rear, centre, front, stop;
    };

    Window WindowOf(const AIDriver& driver) const;
    void FindSets();
    void Follow(AIDriver& driver) const;
    void AssignSlots(AIDriver& driver) const;
    void SetSkillLevels() const;

    const RacingField& field;
    DriverList order;    // as in the race, but of two side by side the one nearer to the line leads
    DriverList onTrack;  // those of them that aren't in the pit sequence
    std::array<int, maxRaceCars> trafficRank{};  // by the cars' indices
};

}  // namespace corvanta
