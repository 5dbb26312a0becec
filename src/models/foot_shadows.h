#pragma once

#include "models/skin/skeleton_pose.h"

namespace corvanta {

namespace FootShadows {
void Init();  // builds what all shadows share; otherwise the first FootShadow does
}

// A soft patch on the ground that reaches from one foot of a figure to the other.
class FootShadow {
public:
    explicit FootShadow(SkeletonPose& figure);  // the figure must outlive the shadow

    void SetFigure(SkeletonPose& figure);  // a figure without "left_foot" or "right_foot" has no shadow
    void Draw(bool clipFlag);              // after the figure; leaves the default shader current

    f32 groundHeight = 0;  // at the last Draw

private:
    const Matrix* leftFoot = nullptr;
    const Matrix* rightFoot = nullptr;
    SkinTexture texture;
    int groundHint = -1;
    v4f across{1, 0, 0, 0};  // from the left foot to the right one
};

}  // namespace corvanta
