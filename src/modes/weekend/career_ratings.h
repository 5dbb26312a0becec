#pragma once

#include <array>
#include <span>

#include "modes/results_block.h"
#include "race/track_state.h"

namespace corvanta {

class Championship;
class RaceWorld;

// What the drivers' conduct in one race does to their reputation.
class CareerRatings {
public:
    void CountIncidents(const RaceWorld& world);  // once a step
    void NotePlayerQuit() { playerQuit = true; }

    // Writes each driver's result to his value in the standings.
    void Record(const RaceWorld& world, std::span<const RaceResultEntry> results,
                Championship& standings) const;

private:
    struct Conduct {
        i32 incidentLaps = 0;
        i32 lastIncidentLap = -1;
        bool penalised = false;  // before the flag, which clears the car's own status
    };

    std::array<Conduct, maxRaceCars> conduct;
    bool playerQuit = false;
};

}  // namespace corvanta
