#pragma once

#include "core/maths/vector.h"

namespace corvanta {

struct Quaternion;

// Row vectors multiply on the left: rows 0 to 2 are the images of the axes, row 3 the translation.
struct Matrix {
    v4f r0{1, 0, 0, 0}, r1{0, 1, 0, 0}, r2{0, 0, 1, 0}, r3{0, 0, 0, 1};

    // Positive angles turn y towards z, z towards x and x towards y.
    static Matrix RotationX(f32 angle);
    static Matrix RotationY(f32 angle);
    static Matrix RotationZ(f32 angle);
    static Matrix FromEuler(f32 ax, f32 ay, f32 az);    // about x, then y, then z
    static Matrix AxisAngle(f32 angle, v4f axis);       // unit axis; turns opposite to RotationX, Y, Z
    static Matrix FromDirections(v4f forward, v4f up);  // forward of length 1
    static Matrix FromQuaternion(const Quaternion& q);

    bool operator==(const Matrix&) const = default;
};

// (x, y, z, w) with w the scalar part.
struct Quaternion : v4f {
    static Quaternion FromMatrix(const Matrix& m);
    static Quaternion Slerp(Quaternion q0, Quaternion q1, f32 t);  // not renormalised
};

inline v4f operator*(v4f p, const Matrix& m) { return m.r0 * p.x + m.r1 * p.y + m.r2 * p.z + m.r3 * p.w; }
inline Matrix operator*(const Matrix& a, const Matrix& b) { return {a.r0 * b, a.r1 * b, a.r2 * b, a.r3 * b}; }

}  // namespace corvanta
