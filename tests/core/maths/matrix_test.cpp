#include "core/maths/matrix.h"

#include <gtest/gtest.h>

namespace corvanta {
namespace {

constexpr f32 quarterTurn = 1.57079637f;
constexpr v4f xAxis{1, 0, 0, 0}, yAxis{0, 1, 0, 0}, zAxis{0, 0, 1, 0};

void expectNear(v4f a, v4f b, f32 tolerance = 1e-3f) {
    const v4f d = a - b;
    EXPECT_LT(dot(d, d) + d.w * d.w, tolerance * tolerance)
        << a.x << ' ' << a.y << ' ' << a.z << ' ' << a.w << " is not " << b.x << ' ' << b.y << ' ' << b.z
        << ' ' << b.w;
}

void expectNear(const Matrix& a, const Matrix& b) {
    expectNear(a.r0, b.r0);
    expectNear(a.r1, b.r1);
    expectNear(a.r2, b.r2);
    expectNear(a.r3, b.r3);
}

TEST(Matrix, TurnsYToZAndZToXAndXToY) {
    expectNear(yAxis * Matrix::RotationX(quarterTurn), zAxis);
    expectNear(zAxis * Matrix::RotationY(quarterTurn), xAxis);
    expectNear(xAxis * Matrix::RotationZ(quarterTurn), yAxis);
}

TEST(Matrix, TurnsAboutXFirstThenYThenZ) {
    const v4f point{1, 2, 3, 1};
    const v4f turned = point * Matrix::RotationX(0.3f) * Matrix::RotationY(-0.8f) * Matrix::RotationZ(2);
    expectNear(point * Matrix::FromEuler(0.3f, -0.8f, 2), turned, 1e-5f);
}

TEST(Matrix, TurnsTheOtherWayAboutAGivenAxis) {
    expectNear(Matrix::AxisAngle(0.7f, xAxis), Matrix::RotationX(-0.7f));
    expectNear(Matrix::AxisAngle(0.7f, yAxis), Matrix::RotationY(-0.7f));
    expectNear(Matrix::AxisAngle(0.7f, zAxis), Matrix::RotationZ(-0.7f));
}

TEST(Matrix, LooksAlongEveryDirection) {
    const struct {
        const char* name;
        v4f forward, up;
    } cases[] = {
        {"level", zAxis, yAxis},
        {"climbing", {0, 0.6f, 0.8f, 0}, yAxis},
        {"straight up", yAxis, yAxis},
        {"straight down", -yAxis, yAxis},
        {"along a slanted up", {0.48f, 0.6f, 0.64f, 0}, {0.16f, 0.2f, 0.2133333f, 0}},
        {"no up", xAxis, {}},
    };
    for (const auto& [name, forward, up] : cases) {
        SCOPED_TRACE(name);
        const Matrix m = Matrix::FromDirections(forward, up);
        expectNear(m.r2, forward, 1e-5f);
        expectNear(cross(m.r0, m.r1), m.r2, 1e-5f);
        EXPECT_NEAR(length(m.r0), 1, 1e-5f);
        EXPECT_GE(dot(m.r1, up), -1e-6f);
    }
}

TEST(Quaternion, ComesBackFromItsMatrix) {
    const struct {
        const char* name;
        Quaternion q;
        f32 sign;  // of the result
    } cases[] = {
        {"no turn", {{0, 0, 0, 1}}, 1},
        {"small turn", {{0.1f, -0.3f, 0.5f, 0.806226f}}, 1},
        {"mostly about x", {{0.9f, 0.3f, -0.1f, 0.3f}}, -1},
        {"mostly about y", {{0.3f, 0.9f, 0.3f, -0.1f}}, -1},
        {"mostly about z", {{-0.1f, -0.3f, 0.9f, 0.3f}}, -1},
    };
    for (const auto& [name, q, sign] : cases) {
        SCOPED_TRACE(name);
        expectNear(Quaternion::FromMatrix(Matrix::FromQuaternion(q)), sign * q, 1e-5f);
    }
    expectNear(Matrix::FromQuaternion({{0.38268343f, 0, 0, 0.92387953f}}),
               Matrix::RotationX(quarterTurn / 2));
}

TEST(Quaternion, TurnsEvenlyAndTheShortWay) {
    const Quaternion still{{0, 0, 0, 1}}, quarter{{0.70710678f, 0, 0, 0.70710678f}};
    const v4f third{0.25881905f, 0, 0, 0.96592583f};
    expectNear(Quaternion::Slerp(still, quarter, 1 / 3.0f), third);
    expectNear(Quaternion::Slerp(still, {-quarter}, 1 / 3.0f), third);
    expectNear(Quaternion::Slerp(quarter, {-quarter}, 0.4f), quarter, 1e-6f);
}

}  // namespace
}  // namespace corvanta
