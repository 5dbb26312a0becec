#pragma once

#include "sample/gen/people/timeline.h"

namespace corvanta::samplegen::ceremony {

constexpr f32 podiumSeconds = 112;

// The tracks of the five figures and of all props, in the frame of stage.h.
void stagePodium(people::Timeline& timeline, const people::PoseBook& poses, int variant);

}  // namespace corvanta::samplegen::ceremony
