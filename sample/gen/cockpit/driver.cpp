#include "render/scene/camera.h"
#include "sample/gen/cockpit/cockpit.h"
#include "sample/gen/common/files.h"
#include "sample/gen/image/noise.h"
#include "sample/gen/people/painting.h"
#include "sample/gen/people/timeline.h"

namespace corvanta::samplegen::people {

namespace {

// The hands hang on the wheel and not on the arms, so that no blend of two movements takes them off its rim.
enum DriverBone { Seat, Wheel, Elbow, Hand, Fingers, Thumb };
constexpr int bonesOfArm = 4;
constexpr const char* armBoneNames[bonesOfArm] = {"elbow", "hand", "fingers", "thumb"};

// Joints of the right arm: in the seat's space, and in the hand's.
constexpr v4f shoulderAt{0.16f, 0.41f, -0.03f}, elbowAt{0.165f, 0.35f, 0.15f};
constexpr v4f wristAt{0.026f, -0.024f, -0.078f}, knucklesAt{0.03f, 0, 0.012f},
    thumbRootAt{0.018f, 0.004f, -0.052f};

// Where the parts lie in the picture, from its top.
constexpr f32 sleeveTop = 0.25f, cuffTop = 0.5f, gloveTop = 0.62f, fingerTop = 0.82f;

const Matrix facingBack = turned(0, 180);

std::string armBoneName(Side side, int bone) {
    return std::string(side == Left ? "left_" : "right_") + armBoneNames[bone - Elbow];
}

// What a right hand does apart from steering; a left one does its mirror image.
struct HandPose {
    Matrix place = placed(rightGrip);      // on the wheel's bone
    f32 fingersOpen = 0, thumbLifted = 0;  // degrees
};

Matrix mirrorImage(const Matrix& m) {
    const Matrix mirror{.r0 = {-1, 0, 0, 0}};
    return mirror * m * mirror;
}

// The bones in the seat's space. The wheel's angle is to the right.
std::vector<Matrix> driverBones(f32 wheelAngle, const HandPose& left = {}, const HandPose& right = {}) {
    constexpr f32 elbowFollows = 0.35f, forearmTwist = 0.7f;  // shares of the wrist's way and turn
    const v4f restingWrist = point(wristAt) * HandPose().place * wheelAtRest();
    std::vector<Matrix> bones{{}, turned(0, 0, wheelAngle) * wheelAtRest()};
    for (const Side side : {Right, Left}) {
        const HandPose& pose = side == Right ? right : left;
        const f32 angle = signOf(side) * wheelAngle;
        const Matrix hand = pose.place * turned(0, 0, angle) * wheelAtRest();
        const v4f elbow = elbowAt + (point(wristAt) * hand - restingWrist) * elbowFollows;
        const Matrix arm[bonesOfArm] = {
            placed(elbow, turned(0, 0, angle * forearmTwist)), hand,
            placed(knucklesAt, turned(0, pose.fingersOpen)) * hand,
            placed(thumbRootAt, turned(0, -pose.thumbLifted, pose.thumbLifted)) * hand};
        for (const Matrix& bone : arm)
            bones.push_back(side == Right ? bone : mirrorImage(bone));
    }
    return bones;
}

std::vector<Matrix> turnedBack(std::vector<Matrix> bones) {
    for (Matrix& bone : bones)
        bone = bone * facingBack;
    return bones;
}

// Chaikin's corner cutting: two rings between neighbours take their place, and follow the bones of both.
std::vector<TubeRing> rounded(const std::vector<TubeRing>& rings) {
    std::vector<TubeRing> cut{rings.front()};
    for (size_t i = 1; i < rings.size(); i++)
        for (const f32 share : {0.25f, 0.75f}) {
            const TubeRing &a = rings[i - 1], &b = rings[i];
            cut.push_back({a.centre + (b.centre - a.centre) * share,
                           std::lerp(a.halfWidth, b.halfWidth, share),
                           std::lerp(a.halfHeight, b.halfHeight, share), std::lerp(a.t, b.t, share), a.bone,
                           b.bone, share});
        }
    cut.push_back(rings.back());
    return cut;
}

Surface rightGlove() {
    constexpr v4f up{0, 1, 0, 0};
    const v4f forearm = unit(point(elbowAt) * RigidInverse(driverBones(0)[Hand]) - wristAt);
    Surface glove = tube({{wristAt + forearm * 0.062f, 0.03f, 0.032f, cuffTop, Hand},
                          {wristAt + forearm * 0.06f, 0.035f, 0.038f, cuffTop + 0.01f, Hand},
                          {wristAt + forearm * 0.025f, 0.03f, 0.034f, gloveTop - 0.04f, Hand},
                          {wristAt, 0.026f, 0.031f, gloveTop, Hand},
                          {{0.031f, -0.009f, -0.042f}, 0.021f, 0.039f, 0.7f, Hand},
                          {{0.033f, -0.001f, -0.006f}, 0.017f, 0.044f, 0.77f, Hand},
                          {{0.031f, 0, 0.018f}, 0.012f, 0.041f, fingerTop - 0.02f, Hand},
                          {{0.029f, 0, 0.024f}, 0, 0, fingerTop - 0.01f, Hand}},
                         up, 12);
    for (const f32 y : {0.033f, 0.011f, -0.011f, -0.032f})
        glove.add(tube({{{0.032f, y * 0.9f, -0.004f}, 0.012f, 0.012f, fingerTop + 0.01f, Hand},
                        {{0.029f, y, 0.02f}, 0.0125f, 0.012f, 0.86f, Fingers},
                        {{0.011f, y, 0.035f}, 0.0115f, 0.0115f, 0.9f, Fingers},
                        {{-0.012f, y, 0.032f}, 0.0105f, 0.011f, 0.94f, Fingers},
                        {{-0.023f, y, 0.02f}, 0.0105f, 0.011f, 0.965f, Fingers},
                        {{-0.026f, y, 0.014f}, 0.007f, 0.008f, 0.98f, Fingers},
                        {{-0.027f, y, 0.012f}, 0, 0, 0.99f, Fingers}},
                       up, 8));
    glove.add(tube(rounded({{{0.024f, -0.012f, -0.066f}, 0.016f, 0.018f, fingerTop + 0.01f, Hand},
                            {{0.014f, 0.01f, -0.046f}, 0.017f, 0.018f, 0.85f, Thumb},
                            {{0.001f, 0.026f, -0.033f}, 0.0125f, 0.013f, 0.89f, Thumb},
                            {{-0.017f, 0.031f, -0.028f}, 0.011f, 0.0118f, 0.93f, Thumb},
                            {{-0.033f, 0.029f, -0.025f}, 0.0115f, 0.012f, 0.98f, Thumb},
                            {{-0.037f, 0.028f, -0.024f}, 0, 0, 0.99f, Thumb}}),
                   up, 8));
    glove.move(driverBones(0)[Hand]);
    return glove;
}

Surface rightSleeve() {
    const v4f wrist = point(wristAt) * driverBones(0)[Hand], forearm = unit(elbowAt - wrist);
    return tube(rounded({{shoulderAt - v4f{0.02f, 0, 0.05f}, 0, 0, sleeveTop + 0.01f, Seat},
                         {shoulderAt, 0.055f, 0.058f, 0.28f, Seat},
                         {elbowAt - v4f{0, -0.008f, 0.04f}, 0.045f, 0.048f, 0.36f, Elbow},
                         {elbowAt - forearm * 0.04f, 0.043f, 0.046f, 0.39f, Elbow},
                         {wrist + forearm * 0.05f, 0.031f, 0.033f, cuffTop - 0.01f, Hand}}),
                {0, 1, 0, 0}, 12);
}

// The driver half lies. His torso goes from the lap up to the collar.
Surface lyingTorso() {
    return tube({{{0, 0.2f, 0.42f}, 0.16f, 0.08f, sleeveTop - 0.01f},
                 {{0, 0.26f, 0.12f}, 0.16f, 0.1f, 0.17f},
                 {{0, 0.39f, -0.03f}, 0.19f, 0.1f, 0.08f},
                 {{0, 0.46f, -0.05f}, 0.15f, 0.08f, 0.04f},
                 {{0, 0.5f, -0.04f}, 0.05f, 0.05f, 0.01f}},
                {0, 1, 1, 0}, 12);
}

struct HandKey {
    f32 time;
    HandPose pose = {};
};

HandPose handPoseAt(const std::vector<HandKey>& keys, f32 time) {
    const KeySpan span(keys, time);
    const HandPose &from = span.from->pose, &to = span.to->pose;
    return {blend(from.place, to.place, span.eased), std::lerp(from.fingersOpen, to.fingersOpen, span.eased),
            std::lerp(from.thumbLifted, to.thumbLifted, span.eased)};
}

// A gesture moves one hand while the steering goes on; if it moves a whole arm, the wheel is held straight.
std::string gestureFile(Side side, const std::vector<HandKey>& keys, DriverBone firstMoved) {
    Timeline timeline(keys.back().time);
    timeline.addTrack("driver", driverRig(), [&keys](f32 time) {
        const HandPose pose = handPoseAt(keys, time);
        return turnedBack(driverBones(0, pose, pose));
    });
    std::vector<std::string> moved;
    for (int bone = firstMoved; bone <= Thumb; bone++)
        moved.push_back(armBoneName(side, bone));
    if (firstMoved == Elbow)
        moved.insert(moved.end(), {"Wheel", armBoneName(side == Left ? Right : Left, Elbow)});
    return timeline.animFile("driver", 0, timeline.duration, moved);
}

// The wheel turns from right to left. Full lock is half-way to either end, and the wheel is quickest about
// the middle.
std::string steeringFile() {
    constexpr f32 seconds = 4, widestAngle = 80, quickness = 2.8f;
    Timeline timeline(seconds);
    timeline.addTrack("driver", driverRig(), [](f32 time) {
        return turnedBack(driverBones(widestAngle * std::tanh(quickness * (1 - 2 * time / seconds))));
    });
    return timeline.animFile("driver");
}

}  // namespace

Surface tube(const std::vector<TubeRing>& rings, v4f upwards, int sides) {
    std::vector<Ring> rows;
    for (size_t i = 0; i < rings.size(); i++) {
        const TubeRing& ring = rings[i];
        const v4f way = unit(rings[std::min(i + 1, rings.size() - 1)].centre - rings[i ? i - 1 : 0].centre);
        const Matrix axes = Matrix::FromDirections(way, upwards);
        const Weights weights = Weights::Between(ring.bone, ring.otherBone, ring.otherShare);
        Ring& row = rows.emplace_back();
        for (int corner = 0; corner <= sides; corner++) {
            const f32 s = f32(corner) / f32(sides);
            const v4f out = onRing(s, ring.halfWidth, ring.halfHeight, -ring.halfHeight);
            row.push_back({point(ring.centre - axes.r0 * out.x + axes.r1 * out.z), s, ring.t, weights});
        }
    }
    Surface surface;
    surface.loft(rows);
    smoothNormals(surface);
    return surface;
}

Rig driverRig() {
    const std::vector<Matrix> rest = turnedBack(driverBones(0));
    Rig rig;
    const auto add = [&](const std::string& name, int parent) {
        return rig.add(name, parent, rest[rig.bones.size()]);
    };
    add("root", -1);
    add("Wheel", Seat);
    for (const Side side : {Right, Left}) {
        add(armBoneName(side, Elbow), Seat);
        const int hand = add(armBoneName(side, Hand), Wheel);
        add(armBoneName(side, Fingers), hand);
        add(armBoneName(side, Thumb), hand);
    }
    return rig;
}

Shape driverShape() {
    Surface body = rightGlove();
    body.add(rightSleeve());
    body.add(body.mirrored([](int bone) { return bone < Elbow ? bone : bone + bonesOfArm; }));
    body.add(lyingTorso());
    body.move(facingBack);
    body.brighten({0, 0.7f, 0}, 1.35f);
    body.finish = {"overalls_driver"};
    return {{body}, {}};
}

// The gloves take the lighter of the team's colours: little light reaches them.
Picture paintInCarOveralls(const Outfit& outfit) {
    const bool mainIsLighter = outfit.main.r + 2 * outfit.main.g > outfit.second.r + 2 * outfit.second.g;
    const Colour glove = mainIsLighter ? outfit.main : outfit.second,
                 trim = mainIsLighter ? outfit.second : outfit.main;
    return drawPicture(skinTexels, skinTexels, [&](f32 s, f32 t) {
        constexpr Colour belt{0.12f, 0.12f, 0.14f}, suede{0.3f, 0.3f, 0.32f};
        const f32 fromTop = std::abs(std::remainder(s - 0.25f, 1.0f));  // 0 to 0.5
        const f32 crease = std::sin(2 * pi * (t * 26 + 2.5f * noise(s, t, 6, 1, 3)));
        const f32 light = (1 - 0.2f * smoothStep(0.15f, 0.5f, fromTop)) * (0.95f + 0.05f * crease);
        if (t < sleeveTop)
            return shade(within(fromTop, 0.05f, 0.1f) ? belt : outfit.main, light);
        if (t < cuffTop)
            return shade(fromTop < 0.05f    ? outfit.second
                         : fromTop < 0.075f ? outfit.accent
                                            : outfit.main,
                         light + 0.06f * crease);
        if (t < gloveTop)
            return shade(within(t, 0.525f, 0.555f) ? trim : glove, light);
        if (t < fingerTop) {
            const bool isPalm = s < 0.13f || s > 0.87f,
                       isFlash = within(s + (t - gloveTop) * 0.5f, 0.3f, 0.4f);
            return shade(isPalm ? suede : isFlash ? trim : glove, light);
        }
        const f32 joints = bell((t - 0.895f) / 0.006f) + bell((t - 0.935f) / 0.005f),
                  stitches = bell((fromTop - 0.17f) / 0.015f);
        return shade(glove, light * (1 - 0.25f * joints - 0.25f * stitches));
    });
}

void writeDriverMovements(const std::string& folder) {
    const auto offGrip = [](v4f by, const Matrix& turn = {}) { return placed(rightGrip + by, turn); };
    const auto inSeat = [](v4f at, const Matrix& turn) {
        return placed(at, turn) * RigidInverse(wheelAtRest());
    };
    const HandPose loose{offGrip({0.012f, 0.012f, -0.012f}, turned(-14, 6)), 75, 25};
    const HandPose overButton{offGrip({-0.008f, 0.012f, -0.006f}), 8, 22},
        onButton{offGrip({-0.012f, 0.012f, 0}), 8, 0};
    const HandPose atTab{inSeat({-0.1f, 0.6f, 0.29f}, turned(-48, -38)), 45, 20};
    const HandPose tornOff{inSeat({0.17f, 0.61f, 0.29f}, turned(-55, 12))};
    const HandPose fistUp{inSeat({0.13f, 0.78f, 0.22f}, turned(-70, 0))},
        fistDown{inSeat({0.13f, 0.68f, 0.24f}, turned(-55, 0))};

    // At 1 s the hand of a release is back on the rim: the game holds that pose under every gesture.
    const std::vector<HandKey> release{{0}, {0.5f, loose}, {0.95f}, {1.05f}, {1.45f, loose}, {2}};
    const std::vector<HandKey> button{
        {0}, {0.45f, overButton}, {0.6f, onButton}, {0.75f, overButton}, {0.9f, onButton}, {1.4f}};
    // The strip crosses the screen from 0.6 to 0.9 s.
    const std::vector<HandKey> visor{{0},   {0.15f, loose}, {0.55f, atTab}, {0.95f, tornOff}, {1.35f, loose},
                                     {1.6f}};
    const std::vector<HandKey> victory{
        {0}, {0.2f, loose}, {0.7f, fistUp}, {1, fistDown}, {1.3f, fistUp}, {1.9f, loose}, {2.2f}};

    writeFile(folder + "steer.anim", steeringFile());
    for (const auto& [side, name] : {std::pair(Left, "Left.anim"), {Right, "Right.anim"}}) {
        writeFile(folder + "Release" + name, gestureFile(side, release, Hand));
        writeFile(folder + "Button" + name, gestureFile(side, button, Hand));
    }
    writeFile(folder + "Visor.anim", gestureFile(Right, visor, Elbow));
    writeFile(folder + "Victory.anim", gestureFile(Right, victory, Elbow));
}

}  // namespace corvanta::samplegen::people
