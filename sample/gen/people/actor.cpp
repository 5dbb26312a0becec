#include "sample/gen/people/actor.h"

#include <stdexcept>

#include "render/scene/camera.h"
#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"

namespace corvanta::samplegen::people {

namespace {

Matrix turnedBy(Pose::Turn turn, f32 share = 1) {
    return turned(turn.pitch * share, turn.yaw * share, turn.roll * share);
}

// Axes with exactly this y, and z as near to the other direction as it can be.
Matrix axesAlong(v4f y, v4f towardsZ) {
    const v4f up = unit(y), right = unit(cross(up, towardsZ));
    return {right, up, cross(right, up)};
}

// Two-bone inverse kinematics: where the joint lies between two ends. It sticks out towards the pole.
v4f jointBetween(v4f start, v4f end, f32 first, f32 second, v4f pole) {
    const Matrix axes = axesAlong(end - start, pole);
    const f32 span = std::clamp(length(end - start), std::abs(first - second) + 1e-3f, first + second);
    const f32 along = (first * first - second * second + span * span) / (2 * span);
    return start + axes.r1 * along + axes.r2 * std::sqrt(std::max(first * first - along * along, 0.0f));
}

f32 softMaximum(f32 a, f32 b, f32 softness) {
    const f32 overlap = std::max(softness - std::abs(a - b), 0.0f);
    return std::max(a, b) + overlap * overlap / (4 * softness);
}

}  // namespace

// The bones at one time, as they are put together from the ground up.
class Actor::Body {
public:
    Body(const Actor& actor, const Matrix& ground)
        : bones(actor.rig.bones.size(), ground), rig(actor.rig), physique(actor.physique) {}

    // A foot rolls over its toes or its heel, which stay on the ground.
    void placeFoot(Side side, const Matrix& sole, f32 heel) {
        const f32 pivot = (heel > 0 ? standard::toe : standard::heel) * physique.scale();
        bones[onSide(side, LeftFoot)] = placed({0, standard::ankleHeight * physique.scale(), -pivot}) *
                                        placed({0, 0, pivot}, turned(heel, 0)) * sole;
    }

    // The hips sink as far as the legs need to reach the feet: that gives a walk its rise and fall.
    void placeTrunk(const Pose& pose) {
        constexpr f32 straightest = 0.999f, softness = 0.006f, neckShare = 0.4f;
        bones[Pelvis] =
            placed(offsetOf(Pelvis) + pose.hips * physique.scale(), turnedBy(pose.pelvis)) * bones[Focus];
        f32 sink = 0;
        for (const Side side : {Left, Right}) {
            const v4f leg = jointOf(onSide(side, LeftThigh)) - bones[onSide(side, LeftFoot)].r3;
            const f32 most =
                straightest * (lengthTo(onSide(side, LeftShin)) + lengthTo(onSide(side, LeftFoot)));
            sink =
                softMaximum(sink, leg.y - std::sqrt(std::max(most * most - dotXZ(leg, leg), 0.0f)), softness);
        }
        bones[Pelvis].r3.y -= sink;
        hang(Torso, turnedBy(pose.chest));
        hang(Neck, turnedBy(pose.head, neckShare));
        bones[Head] = placed(jointOf(Head), turnedBy(pose.head) * bones[Torso]);
    }

    void solveLeg(Side side) {
        const Bone thigh = onSide(side, LeftThigh);
        const Matrix& foot = bones[onSide(side, LeftFoot)];
        const v4f hinge = foot.r0 + bones[Pelvis].r0 * 0.3f;
        solveLimb(thigh, {}, foot.r3, cross(foot.r3 - jointOf(thigh), hinge), 1);
    }

    void swingArm(Side side, const Pose::Arm& arm) {
        const f32 sign = signOf(side);
        const Matrix rest = armAxes(side), intoAxes = RigidInverse(rest);
        hang(onSide(side, LeftUpperArm),
             intoAxes * turned(0, -sign * arm.twist) * turned(-arm.swing, 0, -sign * arm.spread));
        hang(onSide(side, LeftForearm), intoAxes * turned(-arm.elbow, 0) * rest);
        hang(onSide(side, LeftHand), intoAxes * turned(0, -sign * arm.roll, sign * arm.flex) * rest);
    }

    // Moves the fist this share of the distance to the grip. Returns by how much the arm is too short.
    f32 reach(Side side, const Matrix& grip, f32 share) {
        constexpr int rounds = 3;  // the fist turns about what it holds until it continues the forearm
        const Bone upperArm = onSide(side, LeftUpperArm), forearm = onSide(side, LeftForearm),
                   hand = onSide(side, LeftHand);
        const Matrix posedHand = bones[hand], handInFist = RigidInverse(fistInHand(side, physique));
        const v4f outAndDown =
            bones[Torso].r0 * (0.6f * signOf(side)) - bones[Torso].r1 * 0.7f - bones[Torso].r2 * 0.3f;
        const v4f pole = (bones[upperArm].r2 + bones[forearm].r2) * (share - 1) + outAndDown * share;
        Matrix wanted;
        for (int round = 0; round < rounds; round++) {
            const Matrix fist =
                Matrix::FromDirections(unit(grip.r2), bones[round ? forearm : upperArm].r3 - grip.r3);
            wanted = blend(posedHand, handInFist * placed(grip.r3, fist), share);
            solveLimb(upperArm, armAxes(side), wanted.r3, pole, -1);
        }
        bones[hand] = placed(jointOf(hand), wanted);
        return length(wanted.r3 - bones[hand].r3);
    }

    void hang(int bone, const Matrix& turn) {
        bones[bone] = placed(jointOf(bone), turn * bones[rig.bones[bone].parent]);
    }

    std::vector<Matrix> bones;

private:
    v4f offsetOf(int bone) const {
        return rig.bones[bone].rest.r3 - rig.bones[rig.bones[bone].parent].rest.r3;
    }
    f32 lengthTo(int bone) const { return length(offsetOf(bone)); }
    v4f jointOf(int bone) const { return point(offsetOf(bone)) * bones[rig.bones[bone].parent]; }

    // `front` is 1 if the joint sticks out to the front of its limb, as a knee does, and -1 if it sticks out
    // to the back, as an elbow does.
    void solveLimb(int upper, const Matrix& restAxes, v4f end, v4f pole, f32 front) {
        const v4f start = jointOf(upper),
                  joint = jointBetween(start, end, lengthTo(upper + 1), lengthTo(upper + 2), pole);
        const v4f hinge = cross(start - end, pole * front);
        const auto along = [&](v4f from, v4f to) {
            return placed(from, RigidInverse(restAxes) * axesAlong(from - to, cross(hinge, from - to)));
        };
        bones[upper] = along(start, joint);
        bones[upper + 1] = along(joint, end);
    }

    const Rig& rig;
    const Physique& physique;
};

Actor::Actor(std::string trackName, const Physique& build, Rig bones, Acting plan, f32 seconds)
    : name(std::move(trackName)),
      physique(build),
      rig(std::move(bones)),
      acting(std::move(plan)),
      duration(seconds),
      footwork(acting, build.scale(), seconds) {}

// The pose with breath and slow shifts of weight, whose rhythms come from the figure's name.
Pose Actor::livingPose(f32 time) const {
    Dice dice(StringRef(name.c_str()).hash().value);
    const auto wave = [&](f32 seconds) {
        const f32 cycles = std::round(duration / (seconds * dice.between(0.8f, 1.25f))),
                  phase = dice.between(0, 1);
        return acting.liveliness * std::sin(2 * pi * (cycles * time / duration + phase));
    };
    const f32 breath = wave(3.6f), shift = wave(7), glance = wave(5), nod = wave(4);
    Pose pose = acting.poseAt(time);
    pose.hips.x += 0.016f * shift;
    pose.pelvis.roll -= 1.4f * shift;
    pose.chest.roll += 1.2f * shift;
    pose.chest.pitch -= 0.9f * breath;
    pose.head.pitch += 0.8f * breath + 1.2f * nod;
    pose.head.yaw += 3.5f * glance;
    for (Pose::Arm& arm : pose.arms) {
        arm.spread += 0.8f * breath;
        arm.elbow += 2 * nod;
    }
    return pose;
}

Actor::Body Actor::unreaching(f32 time) const {
    const Matrix ground = acting.groundAt(time);
    Pose pose = livingPose(time);
    Body body(*this, ground);

    f32 stride = 0;  // metres by which the right foot leads more than the pose has it
    for (const Side side : {Left, Right}) {
        const Footwork::Foot foot = footwork.at(side, time);
        body.placeFoot(side, foot.sole, foot.heel + pose.feet[side].heel);
        stride += signOf(side) *
                  (dot(foot.sole.r3 - ground.r3, ground.r2) - pose.feet[side].ahead * physique.scale());
        pose.hips.x -= signOf(side) * 0.018f * foot.unload;  // over the foot that carries the weight
        pose.pelvis.roll += signOf(side) * 2 * foot.unload;
        pose.chest.roll -= signOf(side) * 2.5f * foot.unload;
    }
    // Hips follow the legs; shoulders and hanging arms swing against them.
    pose.pelvis.yaw -= 9 * stride;
    pose.chest.yaw += 16 * stride;
    pose.head.yaw -= 7 * stride;
    body.placeTrunk(pose);
    for (const Side side : {Left, Right}) {
        Pose::Arm& arm = pose.arms[side];
        const f32 forwards = -signOf(side) * stride * smoothStep(50, 15, arm.swing);
        arm.swing += 30 * forwards;
        arm.elbow += 16 * forwards + 30 * forwards * forwards;
        body.solveLeg(side);
        body.swingArm(side, arm);
    }
    return body;
}

Place Actor::on(Bone bone, const Matrix& offset) const {
    return [this, bone, offset](f32 time) { return offset * unreaching(time).bones[bone]; };
}

std::vector<Matrix> Actor::bonesAt(f32 time) const {
    constexpr f32 tolerance = 0.01f;
    Body body = unreaching(time);
    for (const Reach& r : reaches) {
        const f32 share =
            smoothStep(r.from - r.ease, r.from, time) * smoothStep(r.until + r.ease, r.until, time);
        if (share == 0)
            continue;
        // While it moves there and back, a hand aims at where it will take hold, or where it has let go.
        const f32 missing = body.reach(r.side, r.grip(std::clamp(time, r.from, r.until)), share);
        if (share == 1 && missing > tolerance)
            throw std::runtime_error("track " + name + " at " + std::to_string(time) + " s: the " +
                                     (r.side == Left ? "left" : "right") + " hand is " +
                                     std::to_string(missing) + " m short of its place");
    }

    const std::vector<Matrix> atRest = rig.inParents(rig.restPose());
    for (int bone = figureBones; bone < int(rig.bones.size()); bone++) {
        const int parent = rig.bones[bone].parent;
        body.bones[bone] = driven.contains(bone) ? driven.at(bone)(time)
                           : parent < 0          ? atRest[bone]
                                                 : atRest[bone] * body.bones[parent];
    }
    return body.bones;
}

}  // namespace corvanta::samplegen::people
