#include "physics/rigid_body.h"

#include <gtest/gtest.h>

#include <limits>

#include "core/data_registry.h"

namespace corvanta {
namespace {

constexpr f32 h = 0.005f;

TEST(RigidBody, PublishesItsStateWhileItLives) {
    const RigidBodyState* published;
    const HString key = StringRef("car03.rigidbody").hash();
    DataRegistry::Subscribe(key, &published);
    {
        const RigidBody body("car03");
        EXPECT_EQ(published, &body.state);
        EXPECT_EQ(published->solid, 1u);
    }
    EXPECT_EQ(published->solid, 0u);
    DataRegistry::Unsubscribe(key, &published);
}

TEST(RigidBody, ForcesBesideItsCentreMoveAndTurnIt) {
    struct Case {
        const char* name;
        v4f force, point;
        v4f velocity, angularVelocity;  // after one step
    };
    const Case cases[] = {
        {"at the centre", {0, 0, 200}, {}, {0, 0, 1}, {}},
        {"to the right at the nose: it turns right", {200, 0, 0}, {0, 0, 2}, {1, 0, 0}, {0, 2, 0}},
        {"up at the right side: it leans left", {0, 200, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
    };
    for (const Case& row : cases) {
        RigidBody body("body");
        body.AddForce(row.force, row.point);
        body.Integrate(h);
        EXPECT_EQ(body.state.velocity, row.velocity * (200 * h)) << row.name;
        EXPECT_EQ(body.state.angularVelocity, row.angularVelocity * (200 * h)) << row.name;
        EXPECT_EQ(body.state.position, body.state.velocity * h) << row.name;
        EXPECT_GE(body.state.Forward().x, 0) << row.name;
    }
}

TEST(RigidBody, KeepsItsShapeAndLimitsHoweverHardItIsPushed) {
    RigidBody body("body");
    for (int i = 0; i < 10000; ++i) {
        body.AddForce({1e6f, 3e5f, -2e5f}, body.state.position + v4f{1, 2, 3});
        body.Integrate(h);
    }
    EXPECT_NEAR(length(body.state.velocity), 150, 0.01f);
    EXPECT_NEAR(length(body.state.angularVelocity), 30, 0.01f);
    EXPECT_NEAR(length(body.state.Right()), 1, 1e-5f);
    EXPECT_NEAR(length(body.state.Up()), 1, 1e-5f);
    EXPECT_NEAR(dot(body.state.Up(), body.state.Forward()), 0, 1e-5f);
}

TEST(RigidBody, StandsWhereItLastWasWhenItsStateMakesNoSense) {
    constexpr f32 nan = std::numeric_limits<f32>::quiet_NaN();
    constexpr f32 infinity = std::numeric_limits<f32>::infinity();
    struct Case {
        const char* name;
        void (*write)(RigidBodyState& state);
    };
    const Case cases[] = {
        {"position", [](RigidBodyState& state) { state.position.y = nan; }},
        {"velocity", [](RigidBodyState& state) { state.velocity.z = infinity; }},
        {"rotation", [](RigidBodyState& state) { state.rows.r2.x = nan; }},
        {"unused part of the rotation", [](RigidBodyState& state) { state.rows.r1.w = nan; }},
        {"rotation without length", [](RigidBodyState& state) { state.rows.r1 = {}; }},
        {"rotation that stretches", [](RigidBodyState& state) { state.rows.r1 *= 3; }},
    };
    for (const Case& row : cases) {
        RigidBody body("body");
        body.state.position = {1, 2, 3, 0};
        body.state.rows = Matrix::RotationY(1);
        body.state.velocity = {0, 0, 50, 0};
        const Matrix rotation = body.state.rows;
        body.CheckState();
        EXPECT_EQ(body.state.velocity.z, 50) << row.name;

        row.write(body.state);
        body.CheckState();
        EXPECT_EQ(body.state.position, (v4f{1, 2, 3, 0})) << row.name;
        EXPECT_EQ(body.state.rows, rotation) << row.name;
        EXPECT_EQ(body.state.velocity, v4f()) << row.name;
    }
}

}  // namespace
}  // namespace corvanta
