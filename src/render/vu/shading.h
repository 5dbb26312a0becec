#pragma once

#include "render/vu/common.h"
#include "render/vu/vectors.h"

// Light and reflection, as several programs work them out for a vertex in its object's space.
namespace corvanta::vu {

// Three lights at infinity and the ambient light.
class Lighting {
public:
    // The place of the matrix of directions; that of the colours follows it.
    explicit Lighting(const Vu1& unit, Place place = lightDirections)
        : colours(Rows::at(unit.memory + place + 4)) {
        const Rows lights = Rows::at(unit.memory + place);
        for (int i = 0; i < 3; i++)
            normalToLights.row[i] = lights.turn(load(unit.memory[objectMatrix + i]));
        colours.row[3] = _mm_add_ps(colours.row[3], lights.row[3]);
    }

    __m128 light(__m128 colour, __m128 normal) const {
        const __m128 intensities = _mm_max_ps(normalToLights.turn(normal), _mm_setzero_ps());
        return _mm_mul_ps(colour, _mm_min_ps(colours.move(intensities), _mm_set1_ps(1)));
    }

private:
    Rows normalToLights;  // an intensity for each light
    Rows colours;         // of the lights; the last row is the ambient light
};

// The direction on the other side of the normal, at the same angle to it.
inline __m128 reflect(__m128 direction, __m128 normal) {
    const __m128 along = dot3(normal, direction);
    return _mm_sub_ps(_mm_mul_ps(normal, _mm_add_ps(along, along)), direction);
}

// Texture coordinates in an environment map whose middle is in the direction of the y axis.
inline __m128 roundMapPlace(__m128 direction) {
    const __m128 half = _mm_set1_ps(0.5f), st = _mm_add_ps(_mm_mul_ps(direction, half), half);
    return _mm_shuffle_ps(st, _mm_set1_ps(1), _MM_SHUFFLE(0, 0, 2, 0));
}

// Sphere mapping: a surface's reflection of an environment map. The object comes with its inverse matrix.
class Mirror {
public:
    explicit Mirror(const Vu1& unit)
        : eye(Rows::at(unit.memory + secondMatrix).move(load(unit.memory[cameraPosition]))) {}

    __m128 texture(__m128 position, __m128 normal) const {
        return roundMapPlace(reflect(normalise3(_mm_sub_ps(position, eye)), normal));
    }

private:
    __m128 eye;
};

}  // namespace corvanta::vu
