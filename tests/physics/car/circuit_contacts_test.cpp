#include <gtest/gtest.h>

#include <random>

#include "core/memory/memory.h"
#include "physics/loose_body.h"
#include "tests/support/sample_circuit.h"
#include "world/server_callback_queue.h"

namespace corvanta {
namespace {

// Twenty drivers who turn wheel and pedals as they like, into walls and each other. Every twenty seconds they
// are put on new places all over the circuit.
class RecklessDrivers {
public:
    explicit RecklessDrivers(SampleCircuit& sampleCircuit) : circuit(sampleCircuit) {
        circuit.options.damage = circuit.options.damageRetire = 1;
        cars = circuit.NewField();
        StartAnew();
    }

    void Step() {
        GameClock::Advance();
        calls.FireDue(GameClock::Time());
        if (step++ % 50 == 0)
            for (const auto& car : cars)
                car->SetControls({.throttle = u8(Draw(0, 128)),
                                  .brake = u8(Draw(0, 1) < 0.2f ? 100 : 0),
                                  .steering = i16(Draw(-15000, 15000))});
        circuit.world.Step();
    }

    std::vector<std::unique_ptr<CarDynamics>> cars;

private:
    f32 Draw(f32 from, f32 to) { return from + (to - from) * f32(random()) * 0x1p-32f; }

    void StartAnew() {
        const TrackLine& line = *circuit.track.racingLine;
        for (const auto& car : cars) {
            const int point = int(Draw(0, f32(line.pointCount)));
            const v4f ahead = line.GetDelta(point, 1);
            car->ResetDamageAndTyres();
            car->PlaceAt(line.points[point], std::atan2(ahead.x, ahead.z) + Draw(-0.5f, 0.5f));
            car->state.velocity = car->state.Forward() * Draw(-20, 85);
        }
        static constexpr BoundCallback again(&RecklessDrivers::StartAnew);
        calls.Schedule(again, this, 20);
    }

    SampleCircuit& circuit;
    std::mt19937 random{1};
    ServerCallbackQueue calls;
    int step = 0;
};

TEST(CircuitContacts, KeepRecklessDriversOnTheCircuitWithoutAllocations) {
    SampleCircuit circuit;
    GameClock::SetRate(50);
    RecklessDrivers drivers(circuit);
    const u64 allocations = Memory::GetAllocationCount();
    int touches = 0;
    for (int i = 0; i < 10500; ++i) {
        drivers.Step();
        for (const auto& car : drivers.cars) {
            touches += car->telemetry.contactKind != NoContact;
            i32 triangle = car->telemetry.groundTriangle;
            f32 height;
            SodEdgeContact border;
            ASSERT_FALSE(g_SodMesh->FindGround(car->state.position, height, triangle, border)) << i;
            ASSERT_GT(car->state.Up().y, 0.9f) << i;
        }
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    EXPECT_GT(touches, 2500);

    int resting = 0;
    for (const LooseBody* piece : circuit.world.looseBodies) {
        if (!piece->resting)
            continue;
        ++resting;
        v4f ground = piece->state.position;
        i32 triangle = -1;
        EXPECT_TRUE(g_SodMesh->SnapToGround(ground, triangle));
        EXPECT_NEAR(piece->state.position.y, ground.y + piece->height, 0.05f);
    }
    EXPECT_GT(resting, 10);
}

}  // namespace
}  // namespace corvanta
