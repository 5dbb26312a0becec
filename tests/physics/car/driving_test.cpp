#include <gtest/gtest.h>

#include <array>
#include <vector>

#include "core/data_registry.h"
#include "database/team.h"
#include "database/track.h"
#include "tests/physics/manoeuvres.h"

namespace corvanta {
namespace {

TEST(Driving, TheBrakePedalAlsoDrivesAStandingCarBackwards) {
    struct Phase {
        f32 throttle, brake, seconds;
    };
    struct Case {
        const char* name;
        bool isAI;
        std::vector<Phase> phases;
        int direction;
    };
    const Phase stop{0, 1, 2}, release{0, 0, 0.5f}, go{1, 0, 2};
    const Case cases[] = {
        {"held since before the stop", false, {stop, stop}, 0},
        {"not fully, but held since before the stop", false, {{0, 0.6f, 4}}, 0},
        {"pressed again", false, {stop, release, stop}, -1},
        {"and for long", false, {stop, release, {0, 1, 15}}, -1},
        {"and then the throttle", false, {stop, release, stop, go}, 1},
        {"the throttle after a stop", false, {stop, go}, 1},
        {"the AI stands with a full pedal", true, {stop, stop}, 0},
        {"also when it has pressed it again", true, {stop, release, stop}, 0},
        {"and reverses with less", true, {stop, {0, 0.5f, 2}}, -1},
        {"until the pedal is full again", true, {stop, {0, 0.5f, 2}, stop, stop}, 0},
    };
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        DrivenCar drive(50);
        drive.isAI = row.isAI;
        drive.RollAt(10);
        for (const Phase& phase : row.phases) {
            drive.throttle = phase.throttle;
            drive.brake = phase.brake;
            drive.Drive(phase.seconds);
        }
        const f32 speed = drive.car.state.ForwardSpeed();
        EXPECT_EQ((speed > 0.5f) - (speed < -0.5f), row.direction) << speed;
        EXPECT_GT(speed, -14);
        EXPECT_EQ(drive.car.telemetry.gear < 0, row.direction < 0);
    }
}

TEST(Driving, APedalPressedWhileTheCarIsHeldDoesNotReverseItLater) {
    DrivenCar drive(50);
    drive.car.Hold();
    drive.Drive(1);
    drive.brake = 1;
    drive.Drive(1);
    drive.car.ReleaseHold();
    drive.Drive(2);
    EXPECT_EQ(drive.car.telemetry.gear, 1);
    EXPECT_LT(drive.Speed(), 0.01f);
}

TEST(Driving, TheBodyLeansAgainstWhateverPushesIt) {
    struct Case {
        const char* name;
        f32 throttle, brake, steering;
        int nose, rightSide;  // 1 up, -1 down
    };
    const Case cases[] = {
        {"power", 1, 0, 0, 1, 0},
        {"brakes", 0, 1, 0, -1, 0},
        {"to the right", 0.3f, 0, 0.3f, 0, 1},
        {"to the left", 0.3f, 0, -0.3f, 0, -1},
    };
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        DrivenCar drive(50);
        drive.RollAt(30);
        const v4f before{drive.car.state.Right().y, 0, drive.car.state.Forward().y, 0};
        drive.throttle = row.throttle;
        drive.brake = row.brake;
        drive.steering = row.steering;
        drive.Drive(0.5f);
        const auto sign = [](f32 angle) { return (angle > 0.001f) - (angle < -0.001f); };
        EXPECT_EQ(sign(drive.car.state.Forward().y - before.z), row.nose);
        EXPECT_EQ(sign(drive.car.state.Right().y - before.x), row.rightSide);
        EXPECT_EQ(sign(drive.car.telemetry.steerLeft), row.rightSide);
        EXPECT_EQ(sign(drive.YawRate()), row.rightSide);
    }
}

TEST(Driving, DampersWorkInTheirOwnDirection) {
    struct Case {
        const char* name;
        void (*soften)(DriverSetup& setup);
        f32 lift;  // of the body, m
        bool isFelt;
    };
    const auto rebound = [](DriverSetup& setup) { setup.rebound[0] = -9000; };
    const auto bump = [](DriverSetup& setup) { setup.bump[0] = -6000; };
    for (const Case& row : {Case{"rebound, while the wheels drop", rebound, 0.02f, true},
                            {"rebound, while they are pressed in", rebound, -0.02f, false},
                            {"bump, while the wheels drop", bump, 0.02f, false},
                            {"bump, while they are pressed in", bump, -0.02f, true}}) {
        const auto travelAfterAStep = [&row](bool isSoft) {
            CarWorld cars;
            ReferenceCar car;
            cars.Step(250);
            DriverSetup setup;
            car.GetSetup(setup);
            if (isSoft)
                row.soften(setup);
            car.ApplySetup(setup);
            car.state.position.y += row.lift;
            cars.Step(1);
            return car.telemetry.travel[0];
        };
        EXPECT_EQ(travelAfterAStep(true) != travelAfterAStep(false), row.isFelt) << row.name;
    }
}

TEST(Driving, MoreCamberHoldsBetterInBendsAndBrakesWorse) {
    const auto driveWith = [](f32 camber, f32 steering, f32 brake) {
        DrivenCar drive(50);
        DriverSetup setup;
        drive.car.GetSetup(setup);
        std::ranges::fill(setup.camber, camber);
        drive.car.ApplySetup(setup);
        drive.RollAt(50);
        drive.steering = steering;
        drive.brake = brake;
        drive.Drive(1);
        return v4f{drive.car.state.position.x, 0, drive.Speed(), 0};
    };
    EXPECT_GT(driveWith(0.05f, 0.5f, 0).x, driveWith(0.02f, 0.5f, 0).x + 0.1f);
    EXPECT_GT(driveWith(0.05f, 0, 1).z, driveWith(0.02f, 0, 1).z + 0.1f);
}

TEST(Driving, ButtonsChangeGearWhereTheCarAllowsIt) {
    using Buttons = CarControlBlock::Buttons;
    struct Case {
        const char* name;
        f32 speed;
        i8 gear;
        Buttons button;
        u32 failures;
        i8 result;
    };
    const Case cases[] = {
        {"up", 30, 2, CarControlBlock::GearUp, 0, 3},
        {"above the highest", 80, 7, CarControlBlock::GearUp, 0, 7},
        {"past a lost gear", 30, 2, CarControlBlock::GearUp, gearFailureOf(3), 4},
        {"down", 30, 3, CarControlBlock::GearDown, 0, 2},
        {"down too fast for the engine", 60, 3, CarControlBlock::GearDown, 0, 3},
        {"neutral while moving", 5, 1, CarControlBlock::GearDown, 0, 1},
        {"neutral", 0, 1, CarControlBlock::GearDown, 0, 0},
        {"reverse", 0, 0, CarControlBlock::GearDown, 0, -1},
        {"out of reverse", 0, -1, CarControlBlock::GearUp, 0, 0},
        {"the gear in use is lost", 30, 3, {}, gearFailureOf(3), 2},
        {"and there is no lower one", 5, 1, {}, gearFailureOf(1), 2},
    };
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        CarWorld cars;
        ReferenceCar car;
        car.SetAutomaticGears(false);
        cars.Step(10);
        car.state.velocity = {0, 0, row.speed, 0};
        car.telemetry.gear = row.gear;
        car.telemetry.failures = row.failures;
        car.SetControls({.buttons = row.button});
        cars.Step(1);
        EXPECT_EQ(car.telemetry.gear, row.gear) << "a change takes its time";
        for (int i = 0; i < 3; ++i) {
            car.SetControls({.buttons = row.button});
            cars.Step(10);
        }
        EXPECT_EQ(car.telemetry.gear, row.result) << "once, however long the button is held";
    }
}

TEST(Driving, AGearboxMayChangeUpInNoTimeButOnlyNowAndThen) {
    const TextFiles files{
        {"Dynamics/Teams/teams.xml", "<teams>\n<team name=\"corrin\">\n<Engine>corrin</Engine>"},
        {"Dynamics/Gears/corrin.xml", "<corrin>\n<gears name=\"ashdene\">\n<UpTime>0</UpTime>"}};
    g_Teams.Add("corrin");
    g_Tracks.Add("ashdene");
    CarWorld cars;
    CarDynamics car("car00", {}, StringRef("corrin").hash(), "ashdene", false);
    car.PlaceAt({}, 0);
    car.SetAutomaticGears(false);
    cars.Step(10);
    SetRolling(car, 30);
    const int gear = car.telemetry.gear;
    const auto press = [&](CarControlBlock::Buttons button) {
        car.SetControls({});
        car.SetControls({.buttons = button});
        cars.Step(1);
        return car.telemetry.gear - gear;
    };
    EXPECT_EQ(press(CarControlBlock::GearUp), 1);
    EXPECT_EQ(press(CarControlBlock::GearUp), 1) << "too early";
    cars.Step(10);
    EXPECT_EQ(press(CarControlBlock::GearDown), 1) << "down takes its time";
    cars.Step(5);
    EXPECT_EQ(car.telemetry.gear, gear);
}

TEST(Driving, LaunchControlHelpsToGetAwayWhereItIsAllowed) {
    const auto speedAfterTwoSeconds = [](bool allowed) {
        DrivenCar drive(50);
        drive.cars.options.launchControl = allowed;
        drive.car.SetTractionLevel(0);
        drive.throttle = 1;
        drive.Drive(2);
        return drive.Speed();
    };
    EXPECT_GT(speedAfterTwoSeconds(true), speedAfterTwoSeconds(false) + 1);
}

// The rules of a game decide what driving costs, but for ghosts.
TEST(Driving, CostsWhatTheRulesSay) {
    struct Case {
        const char* name;
        void (*setRule)(ServerOptions& options);
        f32 (*figure)(const CarDynamicsState& car);
    };
    const Case cases[] = {
        {"fuel", [](auto& rules) { rules.fuelUsage = 1; }, [](auto& car) { return car.fuel; }},
        {"tyre wear", [](auto& rules) { rules.tyreWear = 1; }, [](auto& car) { return car.tyreWear[2]; }},
        {"tyre heat", [](auto& rules) { rules.tyreHeating = 1; },
         [](auto& car) { return car.tyreTemperature[2]; }},
        {"brake wear", [](auto& rules) { rules.brakeWear = 1; }, [](auto& car) { return car.brakeWear[0]; }},
        {"cold brakes", [](auto& rules) { rules.brakeHeating = 1; }, [](auto& car) { return car.speed; }},
        {"hot engine", [](auto& rules) { rules.engineHeating = 1; }, [](auto& car) { return car.speed; }},
    };
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        const auto figureAfterDriving = [&row](bool rule, bool isGhost) {
            DrivenCar drive(50);
            if (rule)
                row.setRule(drive.cars.options);
            drive.car.ghostModel = isGhost;
            drive.car.telemetry.engineTemperature = 200;
            drive.throttle = 1;
            drive.Drive(10);
            drive.throttle = 0;
            drive.brake = 1;
            drive.Drive(1);
            return row.figure(drive.car.telemetry);
        };
        const f32 free = figureAfterDriving(false, false);
        EXPECT_NE(figureAfterDriving(true, false), free);
        EXPECT_EQ(figureAfterDriving(true, true), free);
    }
}

TEST(Driving, ACarWarnsOfAnEmptyTankAndStopsWithIt) {
    using State = CarDynamicsState;
    struct Case {
        f32 fuel;
        u32 flags;
        bool drives;
    };
    DrivenCar drive(50);
    drive.cars.options.fuelUsage = 1;
    drive.throttle = 1;
    for (const Case row :
         {Case{20, 0, true}, {3, State::LowFuel, true}, {0.001f, State::LowFuel | State::OutOfFuel, false}}) {
        drive.car.SetFuel(row.fuel);
        drive.Drive(0.5f);
        const f32 before = drive.Speed();
        drive.Drive(0.5f);
        EXPECT_EQ(drive.car.telemetry.flags & (State::LowFuel | State::OutOfFuel), row.flags) << row.fuel;
        EXPECT_EQ(drive.Speed() > before, row.drives) << row.fuel;
    }
    drive.car.SetFuel(20);
    EXPECT_FALSE(drive.car.telemetry.flags & (State::LowFuel | State::OutOfFuel));
}

TEST(Driving, FailuresAndLostPartsTakeSpeed) {
    struct Case {
        const char* name;
        u32 failures, lostParts;
        f32 slowest, fastest;  // m/s after ten seconds of full throttle
    };
    const Case cases[] = {
        {"nothing", 0, 0, 82, 84},
        {"misfire", Misfire, 0, 74, 80},
        {"engine failure", EngineFailure, 0, 55, 70},
        {"slipping clutch", ClutchSlips, 0, 76, 82},
        {"engine stopped", EngineStopped, 0, 0, 0.1f},
        {"drive shaft", DriveShaftBroken, 0, 0, 0.1f},
        {"fuel pressure", FuelPressureLost, 0, 0, 0.1f},
        {"a bearing, which soon ends the run", bearingFailureOf(0), 0, 0, 0.1f},
        {"a puncture", punctureOf(2), 0, 60, 82},
        {"a rear wheel", 0, 1u << 2, 0, 60},
        {"the nose, whose wing also held the car back", 0, Nose, 85, 86},
    };
    for (const Case& row : cases) {
        DrivenCar drive(50);
        drive.car.telemetry.failures = row.failures;
        drive.car.telemetry.parts &= ~row.lostParts;
        drive.throttle = 1;
        drive.Drive(10);
        EXPECT_GE(drive.Speed(), row.slowest) << row.name;
        EXPECT_LE(drive.Speed(), row.fastest) << row.name;
    }
}

TEST(Driving, DownforceNeedsTheWingsTheFloorAndTheGroundBelow) {
    struct Case {
        const char* name;
        u32 lostParts;
        f32 up, share;  // of the whole car's downforce
    };
    const auto downforce = [](u32 lostParts, f32 up) {
        CarWorld cars;
        ReferenceCar car;
        car.telemetry.parts &= ~lostParts;
        car.state.rows = {{up, 0, 0, 0}, {0, up, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
        car.state.position.y = 50;
        car.state.velocity = {0, 0, 80, 0};
        car.ForceStage(0.005f);
        car.IntegrateStage(0.005f);
        return -car.totalForce.y - 9.81f * car.mass;
    };
    for (const Case& row : {Case{"without a side of the floor", LeftFloor, 1, 0.97f},
                            {"without the nose", Nose, 1, 0.63f},
                            {"without the rear wing", RearWing, 1, 0.78f},
                            {"upside down", 0, -1, 0}})
        EXPECT_NEAR(downforce(row.lostParts, row.up) / downforce(0, 1), row.share, 0.01f) << row.name;
}

// With a third of the pedal the brakes count, with the whole pedal the tyres.
TEST(Driving, HeatWearAndFailuresLengthenTheWayToStop) {
    using Spoil = void (*)(CarDynamics & car);
    constexpr f32 third = 0.3f, whole = 1;
    struct Case {
        const char* name;
        f32 pedal;
        Spoil spoil;
        f32 share;  // of the deceleration by sound brakes and tyres; the engine has a part in it
    };
    const auto deceleration = [](f32 pedal, Spoil spoil) {
        DrivenCar drive(50);
        ServerOptions& rules = drive.cars.options;
        rules.brakeHeating = rules.tyreHeating = rules.brakeWear = rules.tyreWear = 1;
        drive.RollAt(30);
        std::ranges::fill(drive.car.telemetry.brakeTemperature, 500.0f);
        std::ranges::fill(drive.car.telemetry.tyreTemperature, 95.0f);
        spoil(drive.car);
        drive.brake = pedal;
        drive.Drive(0.5f);
        EXPECT_LE(drive.car.telemetry.brakeWear[0], 1);
        EXPECT_LE(drive.car.telemetry.tyreWear[0], 1);
        return 30 - drive.Speed();
    };
    const Case cases[] = {
        {"worn brakes", third, [](auto& car) { std::ranges::fill(car.telemetry.brakeWear, 1.0f); }, 0.8f},
        {"cold brakes", third, [](auto& car) { std::ranges::fill(car.telemetry.brakeTemperature, 50.0f); },
         0.8f},
        {"hot brakes", third, [](auto& car) { std::ranges::fill(car.telemetry.brakeTemperature, 1200.0f); },
         0.84f},
        {"glowing brakes", third,
         [](auto& car) { std::ranges::fill(car.telemetry.brakeTemperature, 3000.0f); }, 0.53f},
        {"no front brakes", third, [](auto& car) { car.ApplyFailure(brakeFailureOf(0) | brakeFailureOf(1)); },
         0.68f},
        {"worn tyres", whole, [](auto& car) { std::ranges::fill(car.telemetry.tyreWear, 1.0f); }, 0.89f},
        {"cold tyres", whole, [](auto& car) { std::ranges::fill(car.telemetry.tyreTemperature, 50.0f); },
         0.91f},
        {"boiling tyres", whole, [](auto& car) { std::ranges::fill(car.telemetry.tyreTemperature, 300.0f); },
         0.87f},
    };
    for (const Case& row : cases) {
        const f32 sound = deceleration(row.pedal, [](auto&) {});
        EXPECT_NEAR(deceleration(row.pedal, row.spoil) / sound, row.share, 0.01f) << row.name;
    }
}

TEST(Driving, TheAIHasAidsOfItsOwn) {
    const auto drive = [](bool withoutAids) {
        DrivenCar ai(50);
        ai.isAI = true;
        if (withoutAids) {
            ai.car.SetTractionLevel(0);
            ai.car.SetAntiLock(0);
        }
        ai.throttle = 1;
        ai.Drive(3);
        const f32 fastest = ai.Speed();
        ai.throttle = 0;
        ai.brake = 1;
        ai.Drive(0.5f);
        return std::pair(fastest, ai.Speed());
    };
    EXPECT_EQ(drive(true), drive(false)) << "whatever the player has set before";
}

TEST(Driving, ACarComesToRestOnWhateverIsLeftOfIt) {
    const v4f ups[] = {{0, 1, 0, 0}, {1, 0, 0, 0}, {0, -1, 0, 0}};
    for (const v4f up : ups)
        for (u32 wheels = 0; wheels < 16; ++wheels) {
            CarWorld cars;
            ReferenceCar car;
            car.telemetry.parts = (AllParts & ~Wheels) | wheels;
            car.state.rows = {cross(up, {0, 0, 1, 0}), up, {0, 0, 1, 0}, {0, 0, 0, 1}};
            car.state.position.y = 1.2f;
            car.state.velocity = {0, 0, 5, 0};
            for (int i = 0; i < 500; ++i) {
                car.SetControls({.brake = 127});
                cars.Step(1);
            }
            EXPECT_LT(car.telemetry.speed, 0.05f) << "wheels " << wheels << ", up " << up.x << " " << up.y;
            EXPECT_GT(car.state.position.y, 0.1f) << "wheels " << wheels << ", up " << up.x << " " << up.y;
        }
}

TEST(Driving, AnotherCarAheadTakesDragAway) {
    struct Case {
        const char* name;
        f32 x, z, heading;  // of the other car
        bool isSolid;
        f32 drag;  // share of that in free air
        f32 speed = 200 * kmh;
    };
    const Case cases[] = {
        {"close", 0, 15, 0, true, 0.74f},    {"far", 0, 50, 0, true, 0.94f},
        {"beside", 4, 15, 0, true, 1},       {"behind", 0, -15, 0, true, 1},
        {"oncoming", 0, 15, 3.14f, true, 1}, {"not solid", 0, 15, 0, false, 1},
        {"slow", 0, 15, 0, true, 0.94f, 10},
    };
    for (const Case& row : cases) {
        CarWorld cars;
        ReferenceCar car("car00"), other("car01");
        other.PlaceAt({row.x, 0, row.z, 0}, row.heading);
        other.telemetry.speed = row.speed;
        other.SetSolid(row.isSolid);
        car.state.position.y = 50;
        car.state.velocity = {0, 0, 200 * kmh, 0};
        const auto drag = [&car] {
            car.ForceStage(0.005f);
            car.IntegrateStage(0.005f);
            return car.totalForce.z;
        };
        const f32 inFreeAir = drag();
        car.FindSlipstream(cars.world.cars);
        EXPECT_NEAR(drag() / inFreeAir, row.drag, 0.01f) << row.name;
    }
}

TEST(Driving, ACarThatRollsSlowsDownInBothDirections) {
    for (const f32 speed : {15.0f, -15.0f})
        for (const i8 gear : {1, 3}) {
            DrivenCar drive(50);
            SetRolling(drive.car, speed);
            drive.car.SetAutomaticGears(false);
            drive.car.telemetry.gear = gear;
            drive.Drive(5);
            EXPECT_LT(drive.Speed(), 14) << speed << " m/s in gear " << int(gear);
            EXPECT_GT(drive.car.state.ForwardSpeed() * speed, 0) << speed << " m/s in gear " << int(gear);
        }
}

// Each case and its mirror image.
TEST(Driving, ACarGoesToTheLeftAsToTheRight) {
    struct Case {
        const char* name;
        u32 lostParts[2], failures[2];
    };
    const Case cases[] = {
        {"whole", {}, {}},
        {"without a rear wheel", {1u << 3, 1u << 2}, {}},
        {"with a bent suspension", {suspensionOf(0), suspensionOf(1)}, {}},
        {"with a puncture", {}, {punctureOf(0), punctureOf(1)}},
        {"with a weak brake", {}, {brakeFailureOf(3), brakeFailureOf(2)}},
        {"with a stiff bearing", {}, {bearingFailureOf(0), bearingFailureOf(1)}},
    };
    for (const Case& row : cases) {
        v4f ends[2];
        for (const int side : {0, 1}) {
            DrivenCar drive(50);
            drive.car.telemetry.parts &= ~row.lostParts[side];
            drive.car.telemetry.failures = row.failures[side];
            drive.RollAt(30);
            drive.steering = side ? 0.3f : -0.3f;
            drive.throttle = 0.5f;
            drive.Drive(1);
            drive.throttle = 0;
            drive.brake = 0.5f;
            drive.Drive(1);
            ends[side] = drive.car.state.position;
        }
        EXPECT_GT(std::abs(ends[0].x), 1) << row.name;
        EXPECT_NEAR(ends[0].x, -ends[1].x, 0.01f) << row.name;
        EXPECT_NEAR(ends[0].z, ends[1].z, 0.01f) << row.name;
    }
}

}  // namespace
}  // namespace corvanta
