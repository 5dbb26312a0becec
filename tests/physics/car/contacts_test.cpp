#include <gtest/gtest.h>

#include <cstring>
#include <memory>
#include <random>

#include "core/memory/memory.h"
#include "core/text/string.h"
#include "physics/car/car_state_buffer.h"
#include "tests/support/car_world.h"
#include "tests/support/flat_ground.h"

namespace corvanta {
namespace {

constexpr f32 subStep = 0.005f;
constexpr f32 degree = 0.0174532925f;

struct ContactCar : ReferenceCar {
    using ReferenceCar::ReferenceCar;

    void Start(v4f place, f32 heading, v4f velocity, f32 turning = 0) {
        PlaceAt(place, heading);
        state.velocity = velocity;
        state.angularVelocity.y = turning;
        telemetry.collisionStrength = 0;
    }
    bool WasTouched() const { return telemetry.collisionStrength > 0; }

    // The energy of the motions that contacts can change.
    f64 Energy() const {
        const f64 turning = state.angularVelocity.y;
        return (mass * dot(state.velocity, state.velocity) + inertia.y * turning * turning) / 2;
    }
    v4f Momentum() const { return state.velocity * mass; }
};

class Numbers {
public:
    f32 Between(f32 from, f32 to) { return from + (to - from) * f32(engine()) * 0x1p-32f; }

private:
    std::mt19937 engine{1};
};

TEST(Contacts, OfCarsKeepTheirMomentumAndGainNoEnergy) {
    Numbers numbers;
    ContactCar first("car00"), second("car01");
    int touches = 0;
    for (int i = 0; i < 20000; ++i) {
        for (ContactCar* car : {&first, &second}) {
            const f32 reach = car == &first ? 0 : 4;
            car->Start({numbers.Between(-reach, reach), 0, numbers.Between(-reach, reach), 0},
                       numbers.Between(-3, 3), {numbers.Between(-60, 60), 0, numbers.Between(-60, 60), 0},
                       numbers.Between(-6, 6));
        }
        const v4f momentum = first.Momentum() + second.Momentum();
        const f64 energy = first.Energy() + second.Energy();
        first.TouchCar(second);
        touches += first.WasTouched();
        ASSERT_LE(std::abs(first.state.angularVelocity.y), 8) << i;
        ASSERT_EQ(first.WasTouched(), second.WasTouched()) << i;
        ASSERT_LE(length(first.Momentum() + second.Momentum() - momentum), 0.0001f * 60 * 600) << i;
        ASSERT_LE(first.Energy() + second.Energy(), energy * 1.000001) << i;
    }
    EXPECT_GT(touches, 5000);
}

TEST(Contacts, HappenOnlyBetweenSolidCarsThatMeet) {
    struct Case {
        const char* name;
        v4f place;
        void (*prepare)(CarDynamics& first, CarDynamics& second);
        bool touch;
    };
    const auto nothing = [](CarDynamics&, CarDynamics&) {};
    const Case cases[] = {
        {"nose in the other's side", {1, 0, 2, 0}, nothing, true},
        {"side by side, a hand apart", {1.85f, 0, 1, 0}, nothing, false},
        {"on a bridge over the other",
         {1, 0, 2, 0},
         [](auto&, auto& car) { car.state.position.y += 2; },
         false},
        {"the other isn't solid", {1, 0, 2, 0}, [](auto&, auto& car) { car.SetSolid(false); }, false},
        {"itself it isn't solid", {1, 0, 2, 0}, [](auto& car, auto&) { car.SetSolid(false); }, false},
        {"the other is held", {1, 0, 2, 0}, [](auto&, auto& car) { car.Hold(); }, true},
        {"both are held",
         {1, 0, 2, 0},
         [](auto& first, auto& second) {
             first.Hold();
             second.Hold();
         },
         false},
    };
    for (const Case& row : cases)
        for (const bool isFirst : {true, false}) {
            SCOPED_TRACE(row.name);
            ContactCar first("car00"), second("car01");
            first.Start({}, 0, {10, 0, 10, 0});
            second.Start(row.place, 0, {});
            row.prepare(first, second);
            const RigidBodyState before = second.state;
            (isFirst ? first.TouchCar(second) : second.TouchCar(first));
            EXPECT_EQ(first.WasTouched(), row.touch);
            EXPECT_EQ(first.telemetry.contactKind, row.touch ? CarContact : NoContact);
            EXPECT_EQ(std::memcmp(&before, &second.state, sizeof before) != 0, row.touch && !second.IsHeld());
        }
}

TEST(Contacts, GhostsTouchNoCarEvenWhenTheyAreSolid) {
    ContactCar car;
    CarDynamics ghost("ghost0", {}, {}, "", true);
    ghost.PlaceAt({1, 0, 2, 0}, 0);
    ghost.SetSolid(true);
    ghost.ghostModel = 0;
    car.Start({}, 0, {10, 0, 10, 0});
    car.TouchCar(ghost);
    ghost.TouchCar(car);
    EXPECT_FALSE(car.WasTouched());
}

TEST(Contacts, OfCarsOnTheSameSpotPartThemSideways) {
    ContactCar first("car00"), second("car01");
    for (int i = 0; i < 100; ++i)
        first.TouchCar(second);
    EXPECT_NEAR(std::abs(first.state.position.x - second.state.position.x), 1.8f, 0.02f);
    EXPECT_EQ(first.state.position.z, second.state.position.z);
}

// No other forces act on the car, which hits the walls at all angles and turns round its corners.
TEST(Contacts, WithWallsGainNoEnergyAndKeepTheCarInside) {
    constexpr f32 wall = 10;
    const FlatGround ground({{-1000, -wall, wall}, {0, -wall, wall}, {1000, -wall, wall}});
    Numbers numbers;
    ContactCar car;
    for (int i = 0; i < 500; ++i) {
        car.Start({numbers.Between(-5, 5), 0, 0, 0}, numbers.Between(-3, 3),
                  {numbers.Between(10, 40), 0, numbers.Between(-80, 80), 0}, numbers.Between(-4, 4));
        f64 energy = car.Energy();
        for (int step = 0; step < 400; ++step) {
            car.IntegrateStage(subStep);
            ASSERT_LE(car.Energy(), energy * 1.000001) << i;
            energy = car.Energy();
            ASSERT_LT(std::abs(car.state.position.x), wall - 0.5f) << i;
        }
        EXPECT_TRUE(car.WasTouched()) << i;
    }
}

// The same glancing blow, on a straight wall and on the wall of a bend.
TEST(Contacts, WithTheWallOfABendBrakeACarButLetItGo) {
    const struct {
        const char* name;
        std::vector<FlatGround::Row> rows;
        f32 least, most;
    } walls[] = {
        {"straight", {{-100, -40, 8}, {0, -40, 8}, {300, -40, 8}}, 36, 40},
        {"bend",
         {{-100, -40, 8}, {0, -40, 8}, {10, -40, 6}, {20, -40, 1}, {28, -40, -7}, {33, -40, -17}},
         1,
         15},
    };
    for (const auto& [name, rows, least, most] : walls) {
        SCOPED_TRACE(name);
        const FlatGround ground(rows);
        ContactCar car;
        car.Start({0, 0, -20, 0}, 0.2f, {8, 0, 40, 0});
        for (int step = 0; step < 400; ++step) {
            car.IntegrateStage(subStep);
            car.state.angularVelocity = {};
        }
        EXPECT_TRUE(car.WasTouched());
        EXPECT_GT(length(car.state.velocity), least);
        EXPECT_LT(length(car.state.velocity), most);
    }
}

// Between the two touches the car has turned on its tyres.
TEST(Contacts, WithTheWallOfABendCostLittleWhenACarGrazesItTwice) {
    constexpr f32 speed = 60, towardsWall = 3, bend = 0.4f;  // m/s, rad to the left
    const v4f ahead{-std::sin(bend), 0, std::cos(bend), 0}, right{ahead.z, 0, -ahead.x, 0};
    const FlatGround ground({{-100, -40, 8}, {0, -40, 8}, {100, -90, 8 + 100 * ahead.x / ahead.z}});
    ContactCar car("car00"), behindTheBend("car01");
    const auto grazeWall = [&] {
        for (int step = 0; step < 150 && !car.WasTouched(); ++step) {
            car.IntegrateStage(subStep);
            car.state.angularVelocity = {};
        }
        EXPECT_TRUE(car.WasTouched());
        EXPECT_GT(length(car.state.velocity), speed - 3);
    };
    car.Start({6, 0, -50, 0}, 0, {towardsWall, 0, speed, 0});
    grazeWall();
    behindTheBend.Start(v4f{8, 0, 0, 0} + ahead * 30 - right * 2, -bend, ahead * speed + right * towardsWall);
    car.state = behindTheBend.state;
    car.telemetry.collisionStrength = 0;
    grazeWall();
}

TEST(Contacts, WithAWallHoldADriverUpAsLongAsTheKnockWasHard) {
    constexpr f32 wall = 8, speed = 50;
    const FlatGround ground({{-200, -30, wall}, {0, -30, wall}, {200, -30, wall}});
    const struct {
        const char* name;
        f32 angle;  // to the wall, degrees
        f32 least, most;
    } knocks[] = {{"glancing", 20, 0, 1}, {"hard", 60, 2, 3}, {"head-on", 90, 4, 5.1f}};
    for (const auto& [name, angle, least, most] : knocks) {
        SCOPED_TRACE(name);
        CarWorld cars;
        ContactCar car;
        car.PlaceAt({-10, 0, 0, 0}, angle * degree);
        SetRolling(car, speed);
        f32 withoutDrive = 0;  // s
        bool wasTouched = false;
        for (int step = 0; step < 300; ++step) {
            cars.Step(1);
            wasTouched |= car.telemetry.contactKind == WallContact;
            withoutDrive += wasTouched && car.telemetry.Is(CarDynamicsState::ChangingGear) ? 0.02f : 0;
        }
        EXPECT_TRUE(wasTouched);
        EXPECT_GE(withoutDrive, least);
        EXPECT_LE(withoutDrive, most);
    }
}

TEST(Contacts, WithACarAheadHoldUpOnlyADriverWhoRanIntoItHard) {
    constexpr f32 speed = 60, enough = 2;  // m/s, s
    const FlatGround ground({{-200, -20, 20}, {0, -20, 20}, {2000, -20, 20}});
    const struct {
        const char* name;
        f32 speedAhead;
        bool holdsUp;
    } knocks[] = {{"a nudge", 50, false}, {"late on the brakes", 35, false}, {"without brakes", 15, true}};
    for (const auto& [name, speedAhead, holdsUp] : knocks) {
        SCOPED_TRACE(name);
        CarWorld cars;
        ContactCar behind("car00"), ahead("car01");
        behind.PlaceAt({}, 0);
        SetRolling(behind, speed);
        ahead.PlaceAt({0, 0, 8, 0}, 0);
        SetRolling(ahead, speedAhead);
        f32 heldUp = 0, aheadHeldUp = 0;  // s without a gear
        bool wasTouched = false;
        for (int step = 0; step < 200; ++step) {
            cars.Step(1);
            wasTouched |= behind.telemetry.contactKind == CarContact;
            heldUp += behind.telemetry.Is(CarDynamicsState::ChangingGear) ? 0.02f : 0;
            aheadHeldUp += ahead.telemetry.Is(CarDynamicsState::ChangingGear) ? 0.02f : 0;
        }
        EXPECT_TRUE(wasTouched);
        EXPECT_EQ(heldUp > enough, holdsUp) << heldUp;
        EXPECT_LT(aheadHeldUp, enough);
    }
}

// The ground widens behind the wall, but the border's line goes on.
TEST(Contacts, WithAWallEndWhereItEnds) {
    const FlatGround ground({{0, -10, 2}, {50, -10, 2}, {51, -10, 30}, {100, -10, 30}});
    ContactCar car;
    car.Start({0, 0, 20, 0}, 0, {});
    for (int i = 0; i < 400; ++i) {
        car.state.velocity = {3, 0, 30, 0};
        car.state.angularVelocity = {};
        car.IntegrateStage(subStep);
        ASSERT_TRUE(car.state.position.x < 1.2f || car.state.position.z > 47);
    }
    EXPECT_GT(car.state.position.x, 3);
}

TEST(Contacts, BringACarBackThatIsFarOutside) {
    const FlatGround ground({{0, -10, 10}, {50, -10, 10}, {100, -10, 10}});
    CarWorld cars;
    ContactCar car;
    car.Start({0, 0, 70, 0}, 1, {0, 0, 10, 0});
    cars.Step(1);
    car.state.position.x = 25;
    cars.Step(1);
    EXPECT_LT(std::abs(car.state.position.x), 10);
    EXPECT_GT(car.state.position.z, 50);
    EXPECT_NEAR(car.Heading(), 1, 0.01f);
    EXPECT_LT(car.telemetry.speed, 0.5f);

    car.state.position.x = 25;
    car.Hold();
    cars.Step(1);
    EXPECT_EQ(car.state.position.x, 25) << "unless it is held there";
}

// Ten cars that run into each other and lose parts.
class PileUp {
public:
    using States = std::vector<CarStateBuffer>;

    explicit PileUp(const std::vector<int>& order) : cars(order.size()) {
        world.options.damage = world.options.damageRetire = 1;
        for (const int i : order) {
            cars[i] = std::make_unique<ContactCar>(String("car0", dec(i)));
            cars[i]->Start({f32(i % 3) * 2 - 2, 0, f32(i) * 5 - 25, 0}, f32(i) * 0.17f,
                           {0, 0, f32(50 - i * 10), 0});
        }
    }
    void Step(int steps) { world.Step(steps); }
    States Capture() const {
        States states(cars.size());
        for (size_t i = 0; i < cars.size(); ++i)
            cars[i]->Capture(&states[i]);
        return states;
    }
    void Restore(const States& states) {
        for (size_t i = 0; i < cars.size(); ++i)
            cars[i]->Restore(&states[i]);
    }

private:
    const FlatGround ground{{{-50, -8, 8}, {0, -8, 8}, {50, -8, 8}}};
    CarWorld world;
    std::vector<std::unique_ptr<ContactCar>> cars;
};

bool equal(const PileUp::States& a, const PileUp::States& b) {
    return std::memcmp(a.data(), b.data(), a.size() * sizeof a[0]) == 0;
}

TEST(Contacts, OfManyCarsEndAlikeWhoeverWasMadeFirst) {
    PileUp::States ends[2];
    const std::vector<int> orders[] = {{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, {7, 2, 9, 0, 4, 1, 8, 3, 6, 5}};
    for (int i = 0; i < 2; ++i) {
        PileUp cars(orders[i]);
        cars.Step(500);
        ends[i] = cars.Capture();
    }
    EXPECT_TRUE(equal(ends[0], ends[1]));
}

TEST(Contacts, OfManyCarsGoOnAlikeFromASavedStateAndAllocateNothing) {
    PileUp cars({0, 1, 2, 3, 4, 5, 6, 7, 8, 9});
    cars.Step(30);
    const PileUp::States start = cars.Capture();
    const auto hasLostParts = [](const CarStateBuffer& car) { return car.telemetry.parts != AllParts; };
    EXPECT_GT(std::ranges::count_if(start, hasLostParts), 3);

    const u64 allocations = Memory::GetAllocationCount();
    cars.Step(5000);
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    const PileUp::States end = cars.Capture();
    cars.Restore(start);
    cars.Step(5000);
    EXPECT_TRUE(equal(cars.Capture(), end));
}

}  // namespace
}  // namespace corvanta
