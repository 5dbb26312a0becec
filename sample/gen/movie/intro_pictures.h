#pragma once

#include "sample/gen/movie/intro_car.h"

namespace corvanta::samplegen::intro {

Picture pictureAt(f32 time, const Car& car, const Picture& logo);

}  // namespace corvanta::samplegen::intro
