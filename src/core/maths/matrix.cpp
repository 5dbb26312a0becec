#include "core/maths/matrix.h"

#include "core/maths/trigonometry.h"
#include "platform/numbers.h"

namespace corvanta {

Matrix Matrix::RotationX(f32 angle) {
    const f32 c = cosf(angle), s = sinf(angle);
    return {.r1 = {0, c, s, 0}, .r2 = {0, -s, c, 0}};
}

Matrix Matrix::RotationY(f32 angle) {
    const f32 c = cosf(angle), s = sinf(angle);
    return {.r0 = {c, 0, -s, 0}, .r2 = {s, 0, c, 0}};
}

Matrix Matrix::RotationZ(f32 angle) {
    const f32 c = cosf(angle), s = sinf(angle);
    return {.r0 = {c, s, 0, 0}, .r1 = {-s, c, 0, 0}};
}

Matrix Matrix::FromEuler(f32 ax, f32 ay, f32 az) { return RotationX(ax) * (RotationY(ay) * RotationZ(az)); }

Matrix Matrix::AxisAngle(f32 angle, v4f axis) {
    const auto [x, y, z, w] = axis;
    const f32 c = cosf(angle), s = sinf(angle), t = 1 - c;
    return {.r0 = {t * x * x + c, t * x * y - s * z, t * x * z + s * y, 0},
            .r1 = {t * x * y + s * z, t * y * y + c, t * y * z - s * x, 0},
            .r2 = {t * x * z - s * y, t * y * z + s * x, t * z * z + c, 0}};
}

Matrix Matrix::FromDirections(v4f forward, v4f up) {
    v4f side = cross(up, forward);
    const bool parallel = dot(side, side) <= 1e-12f * dot(up, up) * dot(forward, forward);
    if (parallel)
        side = cross(std::abs(forward.y) < 0.5f ? v4f{0, 1, 0, 0} : v4f{0, 0, 1, 0}, forward);

    const v4f r0 = platform::safeNormalise(side);
    const v4f r1 = cross(forward, r0);
    return {.r0 = r0, .r1 = r1, .r2 = cross(r0, r1)};
}

Matrix Matrix::FromQuaternion(const Quaternion& q) {
    const auto [x, y, z, w] = static_cast<const v4f&>(q);
    return {.r0 = {1 - 2 * (y * y + z * z), 2 * (x * y + z * w), 2 * (x * z - y * w), 0},
            .r1 = {2 * (x * y - z * w), 1 - 2 * (x * x + z * z), 2 * (y * z + x * w), 0},
            .r2 = {2 * (x * z + y * w), 2 * (y * z - x * w), 1 - 2 * (x * x + y * y), 0}};
}

Quaternion Quaternion::FromMatrix(const Matrix& matrix) {
    const f32 m[3][3] = {{matrix.r0.x, matrix.r0.y, matrix.r0.z},
                         {matrix.r1.x, matrix.r1.y, matrix.r1.z},
                         {matrix.r2.x, matrix.r2.y, matrix.r2.z}};
    const f32 trace = m[0][0] + m[1][1] + m[2][2];
    if (trace >= 0) {
        const f32 s = std::sqrt(trace + 1), k = 0.5f / s;
        return {{(m[1][2] - m[2][1]) * k, (m[2][0] - m[0][2]) * k, (m[0][1] - m[1][0]) * k, s / 2}};
    }

    // From the largest diagonal element. The quaternion comes out negated, which is the same rotation.
    int i = m[0][0] < m[1][1] ? 1 : 0;
    if (m[i][i] < m[2][2])
        i = 2;
    const int j = (i + 1) % 3, k = (i + 2) % 3;
    const f32 s = std::sqrt(1 + m[i][i] - m[j][j] - m[k][k]), scale = 0.5f / s;
    f32 part[3];
    part[i] = -s / 2;
    part[j] = -(m[i][j] + m[j][i]) * scale;
    part[k] = -(m[i][k] + m[k][i]) * scale;
    return {{part[0], part[1], part[2], (m[k][j] - m[j][k]) * scale}};
}

Quaternion Quaternion::Slerp(Quaternion q0, Quaternion q1, f32 t) {
    f32 cosine = dot(q0, q1) + q0.w * q1.w;
    f32 sign = 1;
    if (cosine < 0) {
        cosine = -cosine;
        sign = -1;
    }
    f32 k0 = 1 - t, k1 = t;
    if (cosine < 0.996f) {
        const f32 angle = acosf(cosine), sine = sinf(angle);
        k0 = sinf(k0 * angle) / sine;
        k1 = sinf(k1 * angle) / sine;
    }
    return {k0 * q0 + sign * k1 * q1};
}

}  // namespace corvanta
