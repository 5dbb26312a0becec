#pragma once

#include "models/skin/character.h"

namespace corvanta {

// The scene's lights at half their strength, for people who are seen up close.
SkinDrawParams SoftlyLit(bool clipFlag);

// A head with a living face that rides on a figure's neck, and may wear a cap.
class PodiumHead {
public:
    enum class Cap { None, Kovo, Lumo };

    // The body, which has the bones "head" and "neck", must outlive the head. So must the two matrices.
    PodiumHead(const Character& builder, StringRef file, AnimatedModel& body, Cap kind);
    PodiumHead(const Character& builder, StringRef file, const Matrix* headBone, const Matrix* neckBone,
               Cap kind, StringRef detailPrefix);

    // Without `attach` the head stays where and as it is. Leaves the skin shader current.
    void Draw(bool animate, bool attach);

    AnimatedModel model;

private:
    void FollowHeadBone();

    const Matrix *head, *neck;  // without them it isn't drawn
    AnimatedModel cap;
    PoseLibrary poses;
    PosePlayer face;
};

}  // namespace corvanta
