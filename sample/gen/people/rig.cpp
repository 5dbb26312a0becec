#include "sample/gen/people/rig.h"

#include <algorithm>
#include <numbers>
#include <stdexcept>

#include "platform/numbers.h"
#include "render/scene/camera.h"

namespace corvanta::samplegen::people {

Matrix placed(v4f position, const Matrix& turn) { return {turn.r0, turn.r1, turn.r2, point(position)}; }

// This doesn't use the game's sine: its error would add up along a limb.
Matrix turned(f32 pitch, f32 yaw, f32 roll) {
    const auto about = [](v4f axis, f32 degrees) {
        const f32 half = degrees * std::numbers::pi_v<f32> / 360;
        return Matrix::FromQuaternion({axis * std::sin(half) + v4f{0, 0, 0, std::cos(half)}});
    };
    return about({0, 0, -1}, roll) * about({1, 0, 0}, pitch) * about({0, 1, 0}, yaw);
}

v4f unit(v4f direction) { return platform::safeNormalise(v4f{direction.x, direction.y, direction.z, 0}); }

int Rig::add(const std::string& name, int parent, const Matrix& rest) {
    bones.push_back({name, parent, rest});
    return int(bones.size()) - 1;
}

int Rig::find(const std::string& name) const {
    const auto bone = std::ranges::find(bones, name, &Joint::name);
    if (bone == bones.end())
        throw std::runtime_error("a skeleton has no bone \"" + name + '"');
    return int(bone - bones.begin());
}

std::vector<Matrix> Rig::restPose() const {
    std::vector<Matrix> pose;
    for (const Joint& bone : bones)
        pose.push_back(bone.rest);
    return pose;
}

std::vector<Matrix> Rig::inParents(const std::vector<Matrix>& inModel) const {
    std::vector<Matrix> local = inModel;
    for (size_t i = 0; i < bones.size(); i++)
        if (bones[i].parent >= 0)
            local[i] = inModel[i] * RigidInverse(inModel[bones[i].parent]);
    return local;
}

Rig figureRig(const Physique& physique) {
    using namespace standard;
    Rig rig;
    const auto add = [&](const std::string& name, int parent, v4f position) {
        return rig.add(name, parent, placed(position * physique.scale()));
    };
    add("root", -1, {});
    add("focus", Root, {});
    add("pelvis", Focus, {0, 0.97f, 0});
    add("torso6", Pelvis, {0, 1.12f, -0.015f});
    add("neck", Torso, neck);
    add("head", Neck, head);

    const bool isWoman = physique.sex == Sex::Woman;
    for (const Side side : {Left, Right}) {
        const std::string prefix = side == Left ? "left_" : "right_";
        const f32 shoulderWidth = (isWoman ? 0.16f : 0.184f) * (0.5f + physique.girth / 2);
        const v4f shoulder{signOf(side) * shoulderWidth, 1.428f, -0.015f}, down = -armAxes(side).r1;
        int bone = add(prefix + "upperarm", Torso, shoulder);
        bone = add(prefix + "forearm", bone, shoulder + down * upperArm);
        add(prefix + "hand", bone, shoulder + down * (upperArm + forearm));

        const f32 x = signOf(side) * 0.092f * physique.girth;
        bone = add(prefix + "thigh", Pelvis, {x, hipHeight, 0});
        bone = add(prefix + "shin", bone, {x, kneeHeight, 0});
        add(prefix + "foot", bone, {x, ankleHeight, 0});
    }
    return rig;
}

Matrix armAxes(Side side) {
    constexpr f32 spread = 28;
    return turned(0, 0, -signOf(side) * spread);
}

Matrix fistInHand(Side side, const Physique& physique) {
    return placed(v4f{-signOf(side) * 0.03f, -0.095f, 0} * physique.scale()) * armAxes(side);
}

}  // namespace corvanta::samplegen::people
