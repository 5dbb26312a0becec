#pragma once

#include "sample/gen/people/face.h"
#include "sample/gen/people/painting.h"

// What the shape of a head and its picture agree on. Lengths are millimetres from the bone "head"; an angle
// goes from the nose at 0 to the nape at 180.
namespace corvanta::samplegen::people::headForm {

constexpr f32 eyeX = 31.5f, eyeY = 62, browY = 77;
constexpr f32 mouthY = -12, mouthHalfWidth = 25;
constexpr f32 slit = 0.1f;  // from the mouth's middle to each lip; between the lips are the teeth
constexpr f32 earY = 47, earZ = -12, earHalfHeight = 29, earHalfWidth = 16;

// Texels by angle, and by height from the bottom of the picture. The face gets most of them.
constexpr Knot columns[] = {{0, 0.5f}, {56, 72}, {105, 104}, {180, 127.5f}};
constexpr Knot rows[] = {
    {-125, 13}, {-66, 18}, {-50, 21}, {-26, 29}, {mouthY - slit, 38}, {mouthY + slit, 43}, {10, 56},
    {21, 62},   {46, 73},  {63, 85},  {80, 98},  {128, 116},          {158, 124},          {175, 127}};

v4f skullAt(const Face& face, f32 angle, f32 y);  // on the side of -x, without features and hair
f32 aboveHairline(const Face& face, f32 angle, f32 y);
inline bool hasLooseHair(const Face& face) { return face.hair >= Hair::Bob; }  // it covers the ears

}  // namespace corvanta::samplegen::people::headForm
