#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

#include "physics/parameters/car_figures.h"
#include "tests/support/car_world.h"

namespace corvanta {
namespace {

// Up to `water`, the words of the published state that aren't floats have the bits of finite ones, except for
// a -1.
bool isFinite(const CarDynamics& car) {
    CarDynamicsState state = car.telemetry;
    state.groundTriangle = 0;
    f32 words[offsetof(CarDynamicsState, water) / sizeof(f32)];
    std::memcpy(words, &state, sizeof words);
    return car.state.IsSound() && std::isfinite(state.distance) &&
           std::ranges::all_of(words, [](f32 word) { return std::isfinite(word); });
}

// Drives through a bend and under the brakes, with every rule on. The stages are called one by one, since the
// end of a step takes a car back whose numbers aren't finite.
bool drivesWith(const CarFigures& figures) {
    CarWorld world;
    ServerOptions& rules = world.options;
    rules.fuelUsage = rules.tyreWear = rules.tyreHeating = rules.brakeWear = rules.brakeHeating =
        rules.engineHeating = 1;
    ReferenceCar car;
    car.SetFigures(figures);
    car.PlaceAt({}, 0);
    SetRolling(car, 60);
    for (int step = 0; step < 150; ++step) {
        CarControlBlock controls{};
        (step < 100 ? controls.throttle : controls.brake) = CarControlBlock::fullPedal;
        controls.steering = step < 50 ? 0 : CarControlBlock::fullLock;
        car.SetControls(controls);
        car.PreStep(0.02f);
        for (int subStep = 0; subStep < 4; ++subStep) {
            car.ForceStage(0.005f);
            car.IntegrateStage(0.005f);
        }
        const bool wasFinite = isFinite(car);
        car.PostStep(0.02f);
        if (!wasFinite || !isFinite(car))
            return false;
    }
    return true;
}

TEST(ExtremeFigures, NoMemberOfAnyRecordMakesACarThatIsNotFinite) {
    CarFigures figures;
    TrackModel track;
    TyreModel tyres;
    BrakeModel brakes;
    figures.track = &track;
    figures.tyres = &tyres;
    figures.brakes = &brakes;
    const auto tryAll = [&]<class Record>(Record& record) {
        Record::Set().ForEach(&record, [&]<class Member>(const Parameter& parameter, Member& member) {
            if constexpr (std::is_same_v<Member, f32>) {
                for (const f32 extreme : {-1e38f, 0.0f, 1e-38f, 1e38f}) {
                    member = extreme;
                    Record::Set().Check(&record);
                    EXPECT_TRUE(drivesWith(figures)) << parameter.element << " = " << extreme;
                }
                member = parameter.reference;
            }
        });
    };
    std::apply([&](auto&... records) { (tryAll(records), ...); },
               std::tie(figures.chassis, figures.engine, figures.gearbox, figures.aero, figures.suspension,
                        figures.steering, track, tyres, brakes));
}

TEST(ExtremeFigures, AStepWithNumbersThatAreNotFiniteIsNotPublished) {
    CarWorld world;
    ReferenceCar car;
    CarFigures unchecked;
    unchecked.aero.Drag = 1e38f;
    car.SetFigures(unchecked);
    SetRolling(car, 60);
    world.Step(1);
    EXPECT_TRUE(isFinite(car));

    car.SetFigures({});
    SetRolling(car, 60);
    world.Step(10);
    EXPECT_TRUE(isFinite(car));
    EXPECT_GT(car.telemetry.speed, 55);
}

}  // namespace
}  // namespace corvanta
