#pragma once

#include <optional>

#include "modes/network/car_state_record.h"
#include "race/car/car_input_source.h"

namespace corvanta {

class TrackLine;

// Drives a car with the controls that another game has sent.
class NetworkCarInput final : public CarInputSource {
public:
    CarControlBlock GetControls() const override { return controls; }

    CarControlBlock controls;
};

// What is known of a car that another game simulates or steers. Between its records it is followed by dead
// reckoning. All times are the session's.
class RemoteCar {
public:
    static constexpr f32 longestCarry = 0.25f, longestSilence = 1;  // s
    static constexpr u32 recordInterval = 2;                        // steps from one record to the next

    // Skips a record that is no newer than the last, is not sound, or is in the future or 1 km off the track.
    void Take(const CarStateRecord& record, f32 now, const TrackLine& track);

    bool IsKnown() const { return newest.has_value(); }
    bool IsSilent(f32 now) const { return !newest || now - arrival > longestSilence; }
    CarControlBlock Controls(f32 now) const;                  // within their ranges; none after a silence
    const CarStateRecord& Newest() const { return *newest; }  // of a known car

    // The car as it is now, or as it will be `later` seconds from now.
    CarStateRecord CarriedTo(f32 now, f32 later = 0) const;  // of a known car
    void GiveMotion(RigidBodyState& body, f32 now, f32 later = 0) const;

private:
    void MeasureMotion(const CarStateRecord& from, const CarStateRecord& to);

    std::optional<CarStateRecord> newest;
    f32 arrival = 0;
    int linePoint = 0;   // of the track, near the newest record
    v4f velocity, spin;  // m/s and rad/s, in the world's axes
    v4f acceleration;    // m/s2, between the last two records
};

}  // namespace corvanta
