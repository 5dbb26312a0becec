#pragma once

#include <algorithm>
#include <cmath>

#include "core/text/string_ref.h"

namespace corvanta {

struct alignas(16) v4f {
    f32 x = 0, y = 0, z = 0, w = 0;

    v4f& operator+=(v4f b) {
        x += b.x;
        y += b.y;
        z += b.z;
        w += b.w;
        return *this;
    }
    v4f& operator-=(v4f b) {
        x -= b.x;
        y -= b.y;
        z -= b.z;
        w -= b.w;
        return *this;
    }
    v4f& operator*=(f32 s) {
        x *= s;
        y *= s;
        z *= s;
        w *= s;
        return *this;
    }
    bool operator==(const v4f&) const = default;
};

inline v4f operator+(v4f a, v4f b) { return a += b; }
inline v4f operator-(v4f a, v4f b) { return a -= b; }
inline v4f operator-(v4f a) { return {-a.x, -a.y, -a.z, -a.w}; }
inline v4f operator*(v4f a, f32 s) { return a *= s; }
inline v4f operator*(f32 s, v4f a) { return a *= s; }

// Component by component.
inline v4f lowest(v4f a, v4f b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z), std::min(a.w, b.w)};
}
inline v4f highest(v4f a, v4f b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z), std::max(a.w, b.w)};
}

// Products and lengths of the x, y, z parts.
inline f32 dot(v4f a, v4f b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline v4f cross(v4f a, v4f b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x, 0};
}
inline f32 length(v4f a) { return std::sqrt(dot(a, a)); }

// Products and lengths over the ground, without the heights.
inline f32 dotXZ(v4f a, v4f b) { return a.x * b.x + a.z * b.z; }
inline f32 lengthXZ(v4f a) { return std::sqrt(dotXZ(a, a)); }

struct alignas(16) v4i {
    i32 component[4] = {};

    i32 operator[](int i) const { return component[i]; }
    i32* Component(int i) { return &component[i]; }
    i32 x() const { return component[0]; }
    i32 y() const { return component[1]; }
    i32 z() const { return component[2]; }
};

// "x,y,z", "x,y,z,w", or either in brackets.
v4f ParseVector(StringRef text, v4f whenEmpty);

}  // namespace corvanta
