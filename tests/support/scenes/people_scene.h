#pragma once

#include <array>

#include "models/animation/anim_stream.h"
#include "models/foot_shadows.h"
#include "models/skin/character.h"
#include "render/scene/scene_view.h"

namespace corvanta {

// A still camera in front of a wall of one light colour. Left and right turn what it shows, and cross shows
// its far level.
class PortraitStudio {
public:
    static constexpr u32 background = 0xF0E6DC;

    PortraitStudio(f32 eyeHeight, f32 pictureHeight);  // metres, where the figures stand
    ~PortraitStudio();

    void BeginFrame();                   // reads the pad and advances the animations' clock
    Matrix PlaceAt(f32 x, f32 y) const;  // facing the camera, but for the player's turn

    f32 turned = 0;  // radians
    bool showsFar = false;
    SceneView view{"studio"};

private:
    Light key, fill;
    int picture = 0;
};

// A figure of the sample disc's "Skins/People/" at both levels of detail.
struct ShownFigure {
    explicit ShownFigure(StringRef name);

    void Draw(bool isFar);

    AnimatedModel near, far;
    std::unique_ptr<FootShadow> shadow;
};

int TrianglesOfSkins(const PosedModel& model);  // counted in their packets

// One of the generic heads.
struct ShownHead {
    ShownHead(int number, StringRef prefix);

    // Angles in radians: down, to -x, and tilted to -x.
    void Draw(const Matrix& root, f32 nod, f32 turn, f32 tilt);

    AnimatedModel model;
    PoseLibrary poses;
    PosePlayer player;
};

// Four people side by side, who go through all movements in a loop.
class PeopleScene {
public:
    PeopleScene();

    void Frame();  // moves, draws and shows one picture

    PortraitStudio studio{0.98f, 3.0f};
    std::array<ShownFigure, 4> figures;  // mechanic, woman, man, driver

private:
    void DrawDriversHead();

    AnimatedModel gun;
    ShownHead head{0, "lo"};
    AnimStream stream{1};
};

// The twelve heads, four across and three down, talking and looking round.
class FacesScene {
public:
    FacesScene();

    void Frame();

private:
    PortraitStudio studio{0, 0.99f};
    std::vector<std::unique_ptr<ShownHead>> near, far;
    int picture = 0;
};

}  // namespace corvanta
