#include "sample/gen/people/figure.h"

#include "sample/gen/common/shaping.h"
#include "sample/gen/people/helmet.h"

namespace corvanta::samplegen::people {

namespace {

// A cut through trunk or limb, in millimetres.
struct Cut {
    f32 halfWidth, front, back;
};

struct Section {
    f32 at;  // its height, or on an arm the distance from the shoulder
    Cut man, woman;
    bool far;  // the far level has it too
    Bone bone, other = bone;
    f32 share = 0;  // of the other bone
    f32 shift = 0;  // millimetres outwards
    f32 roundness = 2.2f;
    f32 tilt = 0;  // degrees; raises its outer side
};

constexpr f32 armpit = 1.325f, shoulderTop = 1.474f;  // the arms grow out of the trunk between them

constexpr Section trunkSections[] = {
    {0.900f, {178, 100, -118}, {194, 92, -128}, true, Pelvis},
    {0.985f, {174, 108, -118}, {182, 96, -122}, false, Pelvis},
    {1.070f, {157, 108, -98}, {142, 88, -86}, true, Pelvis, Torso, 0.3f},
    {1.150f, {160, 114, -100}, {130, 88, -80}, false, Pelvis, Torso, 0.75f},
    {1.245f, {171, 124, -112}, {144, 108, -90}, false, Torso},
    {armpit, {178, 130, -122}, {154, 140, -98}, true, Torso, Torso, 0, 0, 2.6f},
    {1.405f, {180, 114, -124}, {155, 104, -102}, false, Torso, Torso, 0, 0, 2.6f},
    {shoulderTop, {174, 70, -104}, {150, 58, -88}, true, Torso},
    {1.530f, {78, 56, -88}, {66, 48, -78}, false, Torso, Neck, 0.2f, 0, 2},  // the collar
    {1.564f, {69, 58, -82}, {59, 52, -76}, true, Torso, Neck, 0.6f, 0, 2},
    {1.535f, {0, -15, -15}, {0, -15, -15}, true, Neck},
};

constexpr Section legSections[] = {
    {0.780f, {88, 92, -96}, {93, 88, -98}, true, RightThigh, Pelvis, 0.08f, 3},
    {0.585f, {68, 74, -66}, {63, 68, -60}, false, RightThigh},
    {standard::kneeHeight, {60, 68, -58}, {53, 60, -50}, true, RightThigh, RightShin, 0.5f},
    {0.375f, {61, 54, -76}, {55, 46, -70}, true, RightShin},
    {0.220f, {50, 48, -56}, {42, 40, -46}, false, RightShin},
    {layout::trouserHem, {46, 54, -52}, {38, 44, -44}, true, RightShin, RightFoot, 0.3f},
    {0.072f, {40, 96, -58}, {34, 84, -52}, false, RightFoot},  // the shoe
    {0.040f, {50, 192, -68}, {42, 172, -60}, true, RightFoot, RightFoot, 0, 0, 2.9f},
    {0.000f, {52, 204, -66}, {43, 184, -56}, true, RightFoot, RightFoot, 0, 0, 2.9f},
    {-0.001f, {0, 60, 60}, {0, 60, 60}, true, RightFoot},
};

constexpr Section armSections[] = {
    {0.020f, {66, 66, -66}, {60, 54, -54}, true, RightUpperArm, Torso, 0.4f, 0, 2.2f, 38},
    {0.062f, {59, 63, -63}, {51, 52, -52}, false, RightUpperArm, Torso, 0.12f, 0, 2.2f, 14},
    {0.145f, {52, 57, -57}, {44, 47, -47}, false, RightUpperArm},
    {0.235f, {46, 50, -50}, {38, 40, -40}, false, RightUpperArm},
    {standard::upperArm, {45, 44, -50}, {36, 36, -40}, true, RightUpperArm, RightForearm, 0.5f},
    {0.360f, {45, 48, -46}, {36, 39, -37}, false, RightForearm},
    {0.535f, {32, 36, -36}, {26, 29, -29}, false, RightForearm, RightHand, 0.15f},  // the cuff
    {layout::wrist, {21, 29, -29}, {18, 25, -25}, true, RightForearm, RightHand, 0.6f},
};

constexpr Section handSections[] = {
    armSections[std::size(armSections) - 1],
    {0.640f, {18, 47, -44}, {15, 41, -38}, true, RightHand, RightHand, 0, 2, 3},
    {0.692f, {13, 44, -39}, {11, 38, -34}, false, RightHand, RightHand, 0, -14, 3, -18},
    {0.718f, {9, 32, -24}, {8, 28, -20}, false, RightHand, RightHand, 0, -42, 3, -55},
    {0.720f, {0, 4, 4}, {0, 4, 4}, true, RightHand, RightHand, 0, -46, 2, -60},
};

int oppositeBone(int bone) { return bone >= RightUpperArm ? bone - (RightUpperArm - LeftUpperArm) : bone; }

// Builds a body of standard height: the trunk is a tube out of whose holes the limbs grow.
class BodyBuilder {
public:
    BodyBuilder(const Figure& who, Detail detail)
        : figure(who),
          isFar(detail == Detail::Far),
          rig(figureRig({who.physique.sex, Physique::standardHeight, who.physique.girth})) {}

    Shape build() {
        Surface torso = trunk(), arms = bothSides(arm()), legs = bothSides(leg()), hands = bothSides(hand());
        smoothNormals(std::array{&torso, &arms, &legs, &hands});
        torso.finish = {figure.torso};
        arms.finish = {figure.arms};
        legs.finish = {figure.legs};
        if (figure.top != Figure::Top::OwnHead) {
            arms.add(hands);
            return {{torso, arms, legs}, {}};
        }
        hands.finish = {figure.head};
        hands.change([](SkinVertex& v) {
            const f32 wrist = alongArm(layout::wrist);
            v.t = std::lerp(faceLayout::handTop, faceLayout::handBottom, (v.t - wrist) / (1 - wrist));
        });
        hands.add(ownHead());
        return {{torso, arms, legs, hands}, {}};
    }

private:
    static f32 alongArm(f32 way) { return (way - layout::armTop) / (layout::fingertips - layout::armTop); }
    static f32 alongLeg(f32 height) {
        return (layout::legTop - height) / (layout::legTop - layout::legBottom);
    }

    static Surface bothSides(Surface right) {
        right.add(right.mirrored(oppositeBone));
        return right;
    }

    // A ring about the y axis, from +x over +z. Few corners are further out, so that they enclose as much as
    // many.
    Ring ringOf(const Section& section, int corners, f32 girth) const {
        const Cut& cut = figure.physique.sex == Sex::Man ? section.man : section.woman;
        const f32 metres = 0.001f * girth * (corners < 6 ? 1.1f : 1);
        Ring ring;
        for (int i = 0; i <= corners; i++) {
            const f32 s = f32(i) / f32(corners);
            ring.push_back(
                {onRing(s, cut.halfWidth * metres, cut.front * metres, cut.back * metres, section.roundness),
                 s, 0, Weights::Between(section.bone, section.other, section.share)});
        }
        return ring;
    }

    // A ring of a right limb that hangs down, from the inside over +z.
    Ring limbRing(const Section& section, int corners, f32 girth, f32 t) const {
        constexpr f32 fullness = 0.5f;  // of a bent joint
        Ring ring = ringOf(section, corners, girth);
        for (SkinVertex& v : ring) {
            v.position.x = section.shift * 0.001f - v.position.x;
            v.t = t;
            if (section.share == 0.5f)  // knees bend to the back and elbows to the front
                v.overshoot.y = fullness * (section.bone == RightThigh ? -v.position.z : v.position.z);
        }
        return ring;
    }

    static void append(std::vector<Ring>& rings, Ring ring, const Matrix& place) {
        for (SkinVertex& v : ring) {
            v.position = v.position * place;
            v.overshoot = v.overshoot * place;
        }
        rings.push_back(std::move(ring));
    }

    // The edge of a hole in the trunk, as a limb's first ring.
    static Ring asLimbRing(Ring edge, f32 t) {
        edge.push_back(edge.front());
        for (size_t i = 0; i < edge.size(); i++) {
            edge[i].s = f32(i) / f32(edge.size() - 1);
            edge[i].t = t;
        }
        return edge;
    }

    Ring trunkRing(const Section& section, int corners) const {
        const bool hangsLoose =
            figure.clothes > Clothes::RacingSuit && section.at > 0.95f && section.at < 1.2f;
        const f32 girth = section.at > shoulderTop ? 1
                          : section.at >= armpit   ? 0.5f + figure.physique.girth / 2
                                                   : figure.physique.girth;
        Ring ring = ringOf(section, corners, girth * (hangsLoose ? 1.05f : 1));
        for (SkinVertex& v : ring) {
            const f32 aside = std::abs(onRing(v.s, 1, 1, -1).x), ahead = onRing(v.s, 1, 1, -1).z;
            const Side side = v.position.x > 0 ? Right : Left;
            v.position.y = section.at;
            v.t = (layout::torsoTop - section.at) / (layout::torsoTop - layout::torsoBottom);
            if (section.at > shoulderTop)  // a collar is lower under the chin
                v.position.y -= 0.017f * (ahead + 0.3f) * (section.man.halfWidth > 0);
            else if (section.at >= armpit && aside > 0.7f)
                v.weights =
                    Weights::Between(Torso, onSide(side, LeftUpperArm), section.at == armpit ? 0.08f : 0.16f);
            else if (&section == trunkSections && aside > 0.1f)
                v.weights = Weights::Between(Pelvis, onSide(side, LeftThigh), 0.36f + 0.18f * ahead);
        }
        return ring;
    }

    Surface trunk() {
        const int corners = isFar ? 8 : 12, half = corners / 2;
        Surface surface;
        Ring below, holeBack;
        for (const Section& section : trunkSections) {
            if (isFar && !section.far)
                continue;
            const Ring ring = trunkRing(section, corners);
            if (below.empty()) {
                SkinVertex crotch{{0, 0.835f, -0.008f, 1}, 0, 0, Weights::Of(Pelvis)};
                legHole = {crotch};
                for (int i = corners / 4; i >= -corners / 4; i--)
                    legHole.push_back(ring[(i + corners) % corners]);
            } else if (section.at > armpit && section.at <= shoulderTop) {
                for (const int first : {1, half + 1})
                    surface.stitch(std::span(below).subspan(first, half - 1),
                                   std::span(ring).subspan(first, half - 1));
            } else {
                surface.stitch(below, ring);
            }
            if (section.at >= armpit && section.at <= shoulderTop) {
                if (section.at == armpit)
                    armHole.push_back(ring[0]);
                armHole.push_back(ring[1]);
                holeBack.push_back(ring[corners - 1]);
                if (section.at == shoulderTop)
                    armHole.push_back(ring[0]);
            }
            below = ring;
        }
        armHole.insert(armHole.end(), holeBack.rbegin(), holeBack.rend());
        return surface;
    }

    Surface leg() const {
        std::vector<Ring> rings{asLimbRing(legHole, alongLeg(trunkSections[0].at))};
        for (const Section& section : legSections) {
            const bool isShoe = section.at < layout::trouserHem;
            if (!isFar || section.far)
                append(rings,
                       limbRing(section, isFar ? 5 : 8, isShoe ? 1 : figure.physique.girth,
                                alongLeg(section.at)),
                       placed({rig.bones[RightThigh].rest.r3.x, section.at, 0}));
        }
        Surface surface;
        surface.loft(rings);
        return surface;
    }

    Matrix onArm(f32 way) const {
        return placed({0, -way, 0}) * placed(rig.bones[RightUpperArm].rest.r3, armAxes(Right));
    }
    int handCorners() const { return isFar ? 4 : 6; }

    Surface arm() const {
        std::vector<Ring> rings{asLimbRing(armHole, alongArm(-0.03f))};
        for (const Section& section : armSections) {
            const bool isWrist = section.at == layout::wrist;
            if (!isFar || section.far)
                append(rings,
                       limbRing(section,
                                isWrist ? handCorners()
                                : isFar ? 5
                                        : 8,
                                isWrist ? 1 : figure.physique.girth, alongArm(section.at)),
                       turned(0, 0, -section.tilt) * onArm(section.at));
        }
        Surface surface;
        surface.loft(rings);
        return surface;
    }

    // A mitten with bent fingers, and a thumb that grows out of the palm.
    Surface hand() const {
        std::vector<Ring> rings, thumb;
        for (const Section& section : handSections)
            if (!isFar || section.far)
                append(rings, limbRing(section, handCorners(), 1, alongArm(section.at)),
                       turned(0, 0, -section.tilt) * onArm(section.at));
        Surface surface;
        surface.loft(rings);
        if (isFar)
            return surface;

        constexpr struct {
            v4f middle;
            f32 radius;  // millimetres
        } thumbJoints[] = {{{-0.004f, -0.018f, 0.012f}, 19},
                           {{-0.022f, -0.066f, 0.05f}, 14},
                           {{-0.036f, -0.108f, 0.056f}, 10},
                           {{-0.038f, -0.116f, 0.056f}, 0}};
        for (const auto& [middle, radius] : thumbJoints) {
            const Cut cut{radius, radius, -radius};
            append(thumb, limbRing({0, cut, cut, false, RightHand}, 4, 1, alongArm(layout::wrist + 0.05f)),
                   placed(middle, turned(-25, 0)) * onArm(layout::wrist));
        }
        surface.loft(thumb);
        return surface;
    }

    Surface ownHead() const {
        Surface head = headSurface(figure.face, isFar ? Detail::Far : Detail::Near);
        head.move(placed(standard::head));
        head.change([](SkinVertex& v) {
            const auto bone = [](int ofFace) { return ofFace == NeckBase ? Neck : Head; };
            v.weights = {bone(v.weights.boneA), bone(v.weights.boneB), v.weights.weightA};
        });
        return head;
    }

    const Figure& figure;
    const bool isFar;
    const Rig rig;
    Ring armHole, legHole;  // on the right
};

}  // namespace

Shape figureShape(const Figure& figure, Detail detail) {
    Shape shape = BodyBuilder(figure, detail).build();
    if (figure.top == Figure::Top::Helmet)
        shape.parts.push_back({"head", helmetSurface({figure.head}, detail)});

    const f32 scale = figure.physique.scale();
    const Matrix toHeight{{scale, 0, 0, 0}, {0, scale, 0, 0}, {0, 0, scale, 0}};
    for (Surface& surface : shape.skin)
        surface.move(toHeight);
    for (Shape::Part& part : shape.parts)
        part.surface.move(toHeight);
    return shape;
}

}  // namespace corvanta::samplegen::people
