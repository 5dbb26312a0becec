#include <gtest/gtest.h>

#include <cstring>

#include "core/maths/trigonometry.h"
#include "core/text/string.h"
#include "database/game_databases.h"
#include "physics/car/car_state_buffer.h"
#include "physics/loose_body.h"
#include "tests/support/car_world.h"
#include "tests/support/flat_ground.h"
#include "tests/support/sample_disc.h"

namespace corvanta {
namespace {

constexpr u32 allPieces = 0x7f;
constexpr u32 wheel(int i) { return 1u << i; }

// A car with its shape, and a wall 100 m ahead.
class Damage : public ::testing::Test {
protected:
    Damage() {
        mountSampleDisc();
        LoadGameDatabases();
        cars.options.damage = cars.options.damageRetire = 1;
    }

    std::unique_ptr<CarDynamics> NewCar(StringRef name = "car00", bool ghost = false) {
        auto car =
            std::make_unique<CarDynamics>(name, HString(), StringRef("corrin").hash(), "ashdene", ghost);
        car->PlaceAt({}, 0);
        return car;
    }
    LooseBody& Piece(int i) { return *cars.world.looseBodies[i]; }

    const FlatGround ground{{{-50, -50, 50}, {0, -50, 50}, {100, -50, 50}}};
    CarWorld cars;
};

TEST_F(Damage, DependsOnWhereAndHowHardACarIsHit) {
    constexpr f32 left = -1.57f, right = 1.57f, back = 3.14f;
    struct Case {
        const char* name;
        f32 heading, speed;
        u32 lost;
        void (*prepare)(ServerOptions& options, CarDynamics& car);
    };
    const auto nothing = [](ServerOptions&, CarDynamics&) {};
    const Case cases[] = {
        {"softly with the nose", 0, 6, 0, nothing},
        {"with the nose", 0, 8, FrontWing, nothing},
        {"hard with the nose", 0, 14, FrontWing | Nose, nothing},
        {"with the tail", back, 10, RearWing, nothing},
        {"with the right side", left, 11, RightFloor, nothing},
        {"with the left side", right, 11, LeftFloor, nothing},
        {"with the rear right corner", -2.3f, 12, RearWing | suspensionOf(2), nothing},
        {"hard with it", -2.3f, 18, RearWing | suspensionOf(2) | wheel(2), nothing},
        {"hard with it, but no car may retire", -2.3f, 18, RearWing | suspensionOf(2),
         [](ServerOptions& options, CarDynamics&) { options.damageRetire = 0; }},
        {"hard with it, where a mode checks the parts without the rule", -2.3f, 18,
         RearWing | suspensionOf(2) | wheel(2),
         [](ServerOptions& options, CarDynamics&) { options.damage = options.damageRetire = 0; }},
        {"only what is checked breaks", 0, 14, Nose,
         [](ServerOptions&, CarDynamics& car) { car.partChecks = Nose; }},
        {"a ghost's model stays whole", 0, 14, 0,
         [](ServerOptions&, CarDynamics& car) { car.ghostModel = 1; }},
    };
    cars.world.subSteps = 1;
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        cars.options.damage = cars.options.damageRetire = 1;
        const auto car = NewCar();
        row.prepare(cars.options, *car);
        for (f32 z = 96; z < 100 && !car->telemetry.contactKind; z += 0.04f) {
            car->PlaceAt({0, 0, z, 0}, row.heading);
            car->state.velocity = {0, 0, row.speed, 0};
            cars.Step(1);
        }
        EXPECT_EQ(car->telemetry.contactKind, WallContact);
        EXPECT_EQ(AllParts & ~car->telemetry.parts, row.lost);

        car->ResetDamageAndTyres();
        car->PlaceAt({}, 0);
        cars.Step(1);
        EXPECT_EQ(car->telemetry.parts, AllParts) << "repaired";
    }
}

TEST_F(Damage, ACarIsNotStoppedByWhatItHasJustLost) {
    const auto car = NewCar();
    SetRolling(*car, 20);
    car->DetachPieces(Nose);
    for (int step = 0; step < 40; ++step) {
        car->SetControls({.throttle = 127});
        cars.Step(1);
        EXPECT_EQ(car->telemetry.contactKind, NoContact) << step;
    }
}

TEST_F(Damage, PiecesComeOffOnceAndGoBack) {
    const auto car = NewCar();
    car->state.velocity = {0, 0, 30, 0};
    car->DetachPieces(wheel(2));
    EXPECT_EQ(car->telemetry.parts, AllParts & ~wheel(2));
    int loose = 0;
    for (const LooseBody* piece : cars.world.looseBodies) {
        if (!piece->state.active)
            continue;
        ++loose;
        EXPECT_EQ(piece->piece.loose, 1u);
        EXPECT_NEAR(piece->state.position.x, 0.71f, 0.01f);
        EXPECT_NEAR(piece->state.position.y, 0.325f, 0.01f);
        EXPECT_NEAR(piece->state.position.z, -1.395f, 0.01f);
        EXPECT_GT(piece->state.velocity.z, 29);
    }
    EXPECT_EQ(loose, 1);

    cars.Step(10);
    CarStateBuffer before, after;
    car->SaveState(before);
    car->DetachPieces(wheel(2));
    car->SaveState(after);
    EXPECT_EQ(std::memcmp(&before, &after, sizeof before), 0);

    car->telemetry.parts &= ~(LeftFloor | suspensionOf(2));
    car->AttachPieces(wheel(2));
    EXPECT_EQ(car->telemetry.parts, AllParts & ~LeftFloor);
    for (const LooseBody* piece : cars.world.looseBodies)
        EXPECT_FALSE(piece->state.active || piece->piece.loose);
    car->telemetry.brakeWear[0] = 0.5f;
    car->ResetDamageAndTyres();
    EXPECT_EQ(car->telemetry.parts, AllParts);
    EXPECT_EQ(car->telemetry.brakeWear[0], 0);
}

TEST_F(Damage, PiecesComeToRestInsideTheWallsAndAreClearedAway) {
    const auto car = NewCar();
    for (const f32 heading : {0.0f, 1.5f, 3.0f}) {
        SCOPED_TRACE(heading);
        car->ResetDamageAndTyres();
        car->PlaceAt({0, 0, 70, 0}, heading);
        car->state.velocity = {10, 0, 60, 0};
        car->DetachPieces(allPieces);
        car->PlaceAt({0, 0, -40, 0}, 0);
        car->Hold();
        cars.Step(50 * 30);
        for (const LooseBody* piece : cars.world.looseBodies) {
            EXPECT_TRUE(piece->state.active);
            EXPECT_TRUE(piece->resting);
            EXPECT_NEAR(piece->state.position.y, piece->height, 0.01f);
            EXPECT_GT(piece->state.Up().y, 0.99f);
            EXPECT_GE(piece->piece.groundTriangle, 0);
            EXPECT_EQ(piece->piece.groundTriangle, ground.mesh.FindTriangleContaining(piece->state.position));
        }
        cars.Step(50 * 60);
        for (const LooseBody* piece : cars.world.looseBodies)
            EXPECT_FALSE(piece->state.active);
    }
}

TEST_F(Damage, PiecesThatComeOffBesideTheGroundDoNotFall) {
    const auto car = NewCar();
    car->PlaceAt({80, 5, 0, 0}, 0);
    car->DetachPieces(allPieces);
    cars.Step(50 * 10);
    for (const LooseBody* piece : cars.world.looseBodies) {
        EXPECT_TRUE(piece->resting);
        EXPECT_GT(piece->state.position.y, 5);
    }
}

TEST_F(Damage, CarsKnockPiecesAwayAndLoseSpeed) {
    struct Case {
        const char* name;
        int piece;
        ContactKind kind;
    };
    const auto owner = NewCar("car00"), other = NewCar("car01");
    for (const Case& row : {Case{"wheel", 1, LooseWheel}, Case{"rear wing", 6, LoosePart}}) {
        SCOPED_TRACE(row.name);
        owner->ResetDamageAndTyres();
        owner->PlaceAt({}, 0);
        other->PlaceAt({30, 0, 0, 0}, 0);
        owner->DetachPieces(1u << row.piece);
        cars.Step(200);
        LooseBody& piece = **std::ranges::find_if(cars.world.looseBodies,
                                                  [](const LooseBody* body) { return body->state.active; });
        EXPECT_TRUE(piece.resting);
        owner->PlaceAt({30, 0, 0, 0}, 0);

        const v4f place = piece.state.position;
        other->PlaceAt(place + v4f{0, 0, 2, 0}, 0);
        other->state.velocity = {0, 0, 40, 0};
        cars.Step(1);
        EXPECT_EQ(other->telemetry.contactKind, NoContact) << "it drives away from it";
        other->PlaceAt(place + v4f{0, 0, -3.5f, 0}, 0);
        other->state.velocity = {0, 0, 40, 0};
        cars.Step(1);
        EXPECT_EQ(other->telemetry.contactKind, row.kind);
        EXPECT_GT(piece.state.velocity.z, 40);
        EXPECT_LT(other->state.velocity.z, 39.5f);
        EXPECT_GT(other->state.velocity.z, 38);

        const f32 spin = length(piece.state.angularVelocity);
        cars.Step(100);
        EXPECT_LT(length(piece.state.angularVelocity), spin / 2);
    }
}

}  // namespace
}  // namespace corvanta
