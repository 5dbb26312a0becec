#pragma once

#include <string>
#include <vector>

#include "core/streams/input.h"
#include "physics/car/car_control_block.h"
#include "physics/car/car_state_buffer.h"
#include "race/lap_times.h"

namespace corvanta {

// Where a recorded car was: a ghost that has strayed from its path is brought back to it.
struct GhostPose {
    static constexpr f32 fastest = 128;  // m/s

    GhostPose() = default;
    explicit GhostPose(const RigidBodyState& body);

    v4f Position() const { return {position[0], position[1], position[2], 1}; }
    Matrix Rotation() const;
    v4f Velocity() const;  // over the ground

    f32 position[3] = {};
    i16 rotation[4] = {};  // a quaternion, times 32767
    i16 velocity[2] = {};  // x and z; 32767 is the fastest
};
static_assert(sizeof(GhostPose) == 24);

// One run of a car: how it stood at the start, and how it was driven from there.
struct GhostRecording {
    static constexpr u32 samplesPerPose = 25;
    static constexpr int nameSize = 32;  // with the NUL
    // The buttons that change how the car drives. No others are kept.
    static constexpr u32 drivingButtons = CarControlBlock::GearUp | CarControlBlock::GearDown |
                                          CarControlBlock::AdjustUp | CarControlBlock::AdjustDown |
                                          CarControlBlock::OtherAdjustment | CarControlBlock::ByAI;

    void Reserve(u32 sampleCapacity);
    void Clear();

    // Ghost data, as memory cards and the network carry it. The second name is that of the saved file.
    std::string Pack(StringRef driverName, StringRef secondName) const;
    // Null when all is well, else what is wrong with the data; the recording is of no use then.
    const char* Unpack(Input& stream, u32 sampleCapacity);

    CarStateBuffer start{};
    std::vector<CarControlBlock> samples;  // one a step
    std::vector<GhostPose> poses;          // before the first sample, and before every 25th from there
    LapTimes times;                        // the sectors of the last lap, and the time of the whole run
    char name[nameSize] = {};              // of the driver
};

}  // namespace corvanta
