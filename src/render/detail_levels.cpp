#include "render/detail_levels.h"

#include <algorithm>

namespace corvanta {

namespace {

constexpr f32 step = 0.05f;
f32 levels[2] = {1, 1};

}  // namespace

void LowerDetail(int level) { levels[level] = 0; }

void RaiseDetail(int level) { levels[level] = std::min(levels[level] + step, 1.0f); }

f32 GetDetail(int level) { return level == 3 ? std::min(levels[0], levels[1]) : levels[level]; }

}  // namespace corvanta
