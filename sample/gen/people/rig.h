#pragma once

#include <string>
#include <vector>

#include "core/maths/matrix.h"

// Lengths are metres and angles degrees. A figure faces +z, and has its right hand at +x.
namespace corvanta::samplegen::people {

Matrix placed(v4f position, const Matrix& turn = {});
// Positive angles lean a figure forwards, turn it to its right and tilt it to its right.
Matrix turned(f32 pitch, f32 yaw, f32 roll = 0);
inline v4f point(v4f p) { return {p.x, p.y, p.z, 1}; }
v4f unit(v4f direction);

// Bones and markers of a figure or a prop.
struct Rig {
    struct Joint {
        std::string name;
        int parent = -1;
        Matrix rest;  // in the model's space
    };
    struct Marker {
        std::string name, bone;
        v4f position;  // in the bone's space
    };

    static Rig OfOneBone(const std::string& name = "root") { return {{{name, -1, {}}}, {}}; }

    int add(const std::string& name, int parent, const Matrix& rest);  // its number
    int find(const std::string& name) const;                           // throws when there is none

    std::vector<Matrix> restPose() const;
    std::vector<Matrix> inParents(const std::vector<Matrix>& inModel) const;

    std::vector<Joint> bones;
    std::vector<Marker> markers;
};

enum Bone {
    Root,   // upright on the ground under the figure
    Focus,  // upright on the ground under the figure
    Pelvis,
    Torso,
    Neck,
    Head,
    LeftUpperArm,
    LeftForearm,
    LeftHand,
    LeftThigh,
    LeftShin,
    LeftFoot,
    RightUpperArm,
    RightForearm,
    RightHand,
    RightThigh,
    RightShin,
    RightFoot,
    figureBones
};
enum Side { Left, Right };
constexpr f32 signOf(Side side) { return side == Right ? 1 : -1; }  // of x
constexpr Bone onSide(Side side, Bone left) { return Bone(left + side * (RightUpperArm - LeftUpperArm)); }

enum class Sex { Man, Woman };

struct Physique {
    static constexpr f32 standardHeight = 1.8f;  // all shapes and poses are written for it

    f32 scale() const { return height / standardHeight; }

    Sex sex = Sex::Man;
    f32 height = standardHeight;
    f32 girth = 1;  // 0.9 is thin, 1.15 stout
};

// The 18 bones. At rest all have the axes of the model, and the arms are spread a little.
Rig figureRig(const Physique& physique);

// The axes of an arm at rest: it runs along -y, with the thumb towards +z.
Matrix armAxes(Side side);
// The middle of a fist in its hand's bone. What it holds runs along z; the wrist lies towards +y.
Matrix fistInHand(Side side, const Physique& physique);

// Lengths of a figure of standard height.
namespace standard {
constexpr f32 upperArm = 0.29f, forearm = 0.26f;
constexpr f32 hipHeight = 0.93f, kneeHeight = 0.5f, ankleHeight = 0.085f;
constexpr f32 heel = -0.06f, toe = 0.19f;  // where the sole rolls, from the ankle
constexpr v4f neck{0, 1.52f, -0.015f}, head{0, 1.618f, -0.003f};
constexpr v4f looseHeadInNeck{0, -0.05f, -0.05f};  // the origin of a head that is a model of its own
}  // namespace standard

}  // namespace corvanta::samplegen::people
