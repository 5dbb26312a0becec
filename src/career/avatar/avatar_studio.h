#pragma once

#include <array>
#include <memory>

#include "career/avatar/avatar_parts.h"

namespace corvanta {

// Shows the head and the helmet of the career's driver in the menus. While it has a scene, its light shines
// on all that is drawn.
class AvatarStudio {
public:
    enum PartNumber : i32 { Head, Helmet };

    AvatarStudio();
    ~AvatarStudio();

    void CreateScene();
    void ReleaseScene();  // the parts stay, unseen

    // Other numbers are ignored, and so is a part that is created before the scene.
    void CreatePart(i32 number);
    void ReleasePart(i32 number);
    AvatarPart* Part(i32 number) const;  // null when there is none

    void ReleaseAll();

private:
    struct Scene;

    void ConnectParts();

    std::unique_ptr<Scene> scene;
    std::array<std::unique_ptr<AvatarPart>, 2> parts;
};

}  // namespace corvanta
