#pragma once

#include "sample/gen/people/clothes.h"
#include "sample/gen/people/timeline.h"

// Four people who show all that figures can do. Each has a folder under "Skins/People/" with "skeleton.skel",
// "near.skin" and "far.skin", and a track of its name in "Show.stream".
namespace corvanta::samplegen::people {

struct CastMember {
    std::string name;
    Figure figure;
    Outfit outfit;
};
std::vector<CastMember> showCast();

// Each person acts about his own origin. The track "gun" is the mechanic's wheel gun.
constexpr f32 showSeconds = 20;
void stageShow(Timeline& timeline, const PoseBook& poses);

}  // namespace corvanta::samplegen::people
