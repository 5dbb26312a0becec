#include "sample/gen/people/head_form.h"

namespace corvanta::samplegen::people {

using namespace headForm;

namespace {

struct SkullCut {
    f32 y, halfWidth, front, back;
    f32 taper;     // narrower towards the front: the jaw
    Detail least;  // that has a ring here
};

using enum Detail;
constexpr SkullCut skullCuts[] = {
    {-125, 57, 44, -70, 0, Far},
    {-90, 54, 43, -66, 0, Close},
    {-66, 53, 48, -64, 0, Near},
    {-57, 55, 74, -63, 0.3f, Close},
    {-50, 57, 90, -63, 0.4f, Far},
    {-39, 61, 96, -63, 0.36f, Close},
    {-26, 65, 94, -64, 0.27f, Near},
    {-18, 67, 96, -66, 0.22f, Close},
    {mouthY - slit, 67.97f, 96, -67.96f, 0.1905f,
     Near},  // in line with their neighbours, or the cheek gets a crease
    {mouthY + slit, 68.03f, 96, -68.04f, 0.1895f, Near},
    {-6, 69, 98, -71, 0.16f, Close},
    {2, 70, 97, -75, 0.13f, Close},
    {10, 71, 96, -80, 0.1f, Far},
    {15, 72, 95, -83, 0.08f, Close},
    {21, 72, 95, -86, 0.06f, Near},
    {33, 74, 94, -91, 0.03f, Close},
    {46, 75, 93, -95, 0, Near},
    {55, 75, 93, -97, 0, Close},
    {63, 75, 93, -98, 0, Far},
    {71, 75, 94, -99, 0.02f, Close},
    {80, 76, 96, -99, 0.04f, Near},
    {95, 76, 95, -99, 0.06f, Close},
    {112, 75, 91, -96, 0.07f, Close},
    {128, 71, 84, -91, 0.07f, Far},
    {144, 63, 72, -81, 0.06f, Close},
    {158, 50, 54, -67, 0.04f, Far},
    {169, 30, 29, -44, 0, Close},
    {175, 0, -8, -8, 0, Far},
};

std::vector<f32> anglesOf(Detail detail) {
    if (detail == Far)
        return {0, 28, 56, 105, 180};
    if (detail == Near)
        return {0, 11, 22, 38, 56, 80, 105, 140, 180};
    return {0, 4, 8.5f, 13, 18, 24, 32, 43, 56, 72, 88, 105, 128, 154, 180};
}

// How far nose, lips, cheeks and brows stand out to the front.
f32 relief(const Face& face, f32 x, f32 y) {
    const f32 bold = face.sex == Sex::Man ? 1 : 0.5f;
    const f32 noseHeight =
        along({{3, 0}, {10, 7}, {15, 19}, {21, 23}, {33, 18}, {46, 11}, {63, 2}, {72, 0}}, y);
    const f32 noseWidth = along({{10, 17}, {21, 15}, {33, 12}, {63, 9}}, y);
    const f32 lips =
        3.5f * bell(x / 20, (y - mouthY) / 13) + 2 * bell(x / 18) * (bell((y + 6) / 3) + bell((y + 18) / 3));
    return noseHeight * face.nose * bell(x / noseWidth) + lips - 5.5f * bell((x - 27) / 18, (y - eyeY) / 12) +
           3 * bell((x - 46) / 17, (y - 34) / 18) + 2.5f * bold * bell((x - 25) / 28, (y - 80) / 8);
}

f32 hairThickness(const Face& face, f32 angle, f32 y) {
    const f32 onTop = smoothStep(70, 150, y), inFront = smoothStep(80, 10, angle) * smoothStep(175, 150, y);
    const f32 byStyle[] = {2 + 2 * onTop,  5 + onTop,     5 + onTop * (8 + 9 * inFront),
                           12 + 7 * onTop, 9 + 6 * onTop, 7 + 5 * onTop,
                           11 + 6 * onTop, 9 + 7 * onTop};
    return byStyle[int(face.hair)] * smoothStep(-4, 16, aboveHairline(face, angle, y));
}

Weights faceWeights(f32 angle, f32 x, f32 y) {
    const f32 neck =
        smoothStep(along({{40, -58}, {110, 0}}, angle), along({{40, -80}, {110, -100}}, angle), y);
    // The lips part sharply; beside the mouth the cheek stretches.
    const f32 stretch = slit / 2 + 1.3f * std::max(x - 15, 0.0f);
    const f32 jaw =
        smoothStep(mouthY + stretch, mouthY - stretch, y) * smoothStep(100, 35, angle) * (1 - neck);
    const f32 inFront = smoothStep(75, 50, angle);
    const f32 corner = inFront * bell((x - 28) / 15, (y - mouthY - 3) / 17);
    const f32 brows = inFront * along({{64, 0}, {78, 1}, {90, 0.9f}, {128, 0}}, y);
    const f32 rest = 1 - corner;
    return Weights::Strongest({{NeckBase, neck},
                               {Jaw, jaw * rest},
                               {LeftCorner, corner * 0.8f},
                               {Brows, brows},
                               {Skull, std::max(1 - neck - jaw - brows, 0.0f) * rest}});
}

SkinVertex headVertex(v4f millimetres, f32 angle, f32 y, Weights weights) {
    return {point(millimetres * 0.001f), along(columns, angle) / skinTexels, 1 - along(rows, y) / skinTexels,
            weights};
}

SkinVertex skinOfHead(const Face& face, Detail detail, f32 angle, f32 y) {
    v4f p = skullAt(face, angle, y);
    const f32 x = -p.x, inFront = smoothStep(90, 60, angle);
    if (detail != Far) {
        p.z += inFront * relief(face, x, y);
        p.y += inFront * (face.sex == Sex::Woman ? 3.6f : 2.4f) *
               bell((x - 27) / 12, (y - mouthY) / 10);  // a friendly mouth
    }
    const f32 hair = hairThickness(face, angle, y);
    constexpr f32 widest = 46;
    if (hasLooseHair(face) && y < widest) {  // it falls from where the head is widest
        const v4f above = skullAt(face, angle, widest);
        const f32 share = smoothStep(2, 9, hair);
        p.x = std::lerp(p.x, above.x, share);
        p.z = std::lerp(p.z, above.z, share);
    }
    p += unit(p - v4f{0, std::min(y, 80.0f), -8}) * hair;
    return headVertex(p, angle, y, faceWeights(angle, x, y));
}

// A shell whose front edge lies in the skin. It shows the ear that is painted on the side of the head.
Surface ear(const Face& face, Detail detail) {
    const int corners = detail == Close ? 10 : 6;
    const auto ringOf = [&](f32 size, f32 standOff) {
        Ring ring;
        for (int i = 0; i <= corners; i++) {
            const v4f round = onRing(f32(i) / f32(corners), 1, 1, -1);
            const f32 up = round.x * size, back = round.z * size;
            const f32 y = earY + up * earHalfHeight, z = earZ - back * earHalfWidth * (1 + 0.2f * up);
            const f32 angle = 90 - z * 0.5f;
            ring.push_back(headVertex({skullAt(face, 95, y).x + 2 - standOff * (1 + back + 0.2f * up), y, z},
                                      angle, y, Weights::Of(Skull)));
        }
        return ring;
    };
    const Ring root = ringOf(0.6f, 0), rim = ringOf(1, 8), hollow = ringOf(0, 5);
    Surface surface;
    for (int i = 0; i < corners; i++) {
        surface.triangles.push_back({rim[i], rim[i + 1], hollow[0]});
        if (i < corners / 2) {
            surface.triangles.push_back({root[i], root[i + 1], rim[i]});
            surface.triangles.push_back({rim[i], root[i + 1], rim[i + 1]});
        }
    }
    return surface;
}

struct HairCut {
    f32 y, z, halfWidth, halfDepth;
    bool far;
};
constexpr HairCut ponytail[] = {{-75, -128, 0, 0, true},
                                {-10, -140, 22, 22, false},
                                {60, -146, 31, 31, true},
                                {108, -122, 21, 21, false},
                                {112, -84, 20, 20, true}};
constexpr HairCut knot[] = {{62, -112, 0, 0, true},
                            {76, -122, 27, 21, false},
                            {100, -126, 36, 28, true},
                            {124, -114, 28, 22, false},
                            {136, -98, 0, 0, true}};
constexpr HairCut mane[] = {{-205, -128, 18, 4, true},
                            {-150, -124, 56, 14, false},
                            {-80, -112, 70, 20, true},
                            {0, -88, 66, 18, false},
                            {40, -80, 40, 10, true}};

// The hair behind the head; only its half on the side of -x.
Surface hairBehind(std::span<const HairCut> cuts, Detail detail) {
    const int corners = detail == Far ? 2 : 3;
    std::vector<Ring> rings;
    for (const auto& [y, z, halfWidth, halfDepth, inFar] : cuts) {
        if (detail == Far && !inFar)
            continue;
        const bool isTied = cuts.data() == ponytail && y > 100;
        const Matrix place = placed({0, y, z}, turned(isTied ? 75 : 0, 0));
        Ring& ring = rings.emplace_back();
        for (int i = 0; i <= corners; i++) {
            const f32 half = f32(i) / f32(corners);
            ring.push_back(headVertex(onRing(0.25f + half / 2, halfWidth, halfDepth, -halfDepth) * place,
                                      135 + 45 * half, 80 + y / 2, Weights::Of(Skull)));
        }
    }
    Surface surface;
    surface.loft(rings);
    return surface;
}

}  // namespace

v4f headForm::skullAt(const Face& face, f32 angle, f32 y) {
    const SkullCut* below = skullCuts;
    while (below + 2 < std::end(skullCuts) && below[1].y < y)
        below++;
    const f32 share = std::clamp((y - below[0].y) / (below[1].y - below[0].y), 0.0f, 1.0f);
    const auto value = [&](f32 SkullCut::*member) {
        return std::lerp(below[0].*member, below[1].*member, share);
    };

    const f32 ofHead = smoothStep(-70, -40, y), ofJaw = ofHead * smoothStep(40, -30, y);
    const f32 slender = face.sex == Sex::Woman ? std::lerp(0.9f, 1.04f, smoothStep(-70, 20, y)) : 1.04f;
    const f32 width = value(&SkullCut::halfWidth) * slender * std::lerp(1.0f, face.width, ofHead) *
                      std::lerp(1.0f, face.jaw, ofJaw / 2);
    v4f p = onRing(0.25f + angle / 360, width, value(&SkullCut::front), value(&SkullCut::back),
                   std::lerp(2.0f, 2.3f, ofHead));
    p.x *= 1 - value(&SkullCut::taper) * (2 - face.jaw) * std::max(std::cos(angle * pi / 180), 0.0f);
    p.y = y;
    return p;
}

f32 headForm::aboveHairline(const Face& face, f32 angle, f32 y) {
    if (hasLooseHair(face))
        return y -
               along({{0, 124}, {14, 118}, {40, 98}, {56, 72}, {66, 20}, {72, -30}, {78, -62}, {180, -66}},
                     angle);
    if (face.hair >= Hair::Ponytail)
        return y - along({{0, 128},
                          {14, 122},
                          {40, 104},
                          {58, 78},
                          {78, 46},
                          {92, 74},
                          {106, 70},
                          {120, 24},
                          {150, 2},
                          {180, 0}},
                         angle);
    const struct { f32 middle, temple; } fronts[] = {{126, 128}, {146, 158}, {125, 132}, {108, 110}};
    const auto [middle, temple] = fronts[int(face.hair)];
    const f32 nape = face.hair == Hair::Full ? -28 : -6;
    return y - along({{0, middle},
                      {36, temple},
                      {50, temple - 14},
                      {60, 92},
                      {70, 70},
                      {74, 38},
                      {84, 38},
                      {88, 76},
                      {106, 76},
                      {118, 30},
                      {145, nape + 6},
                      {180, nape}},
                     angle);
}

Surface headSurface(const Face& face, Detail detail) {
    std::vector<Ring> rings;
    for (const SkullCut& cut : skullCuts)
        if (cut.least <= detail) {
            Ring& ring = rings.emplace_back();
            for (const f32 angle : anglesOf(detail))
                ring.push_back(skinOfHead(face, detail, angle, cut.y));
        }
    Surface head;
    head.loft(rings);
    if (detail != Far && !hasLooseHair(face))
        head.add(ear(face, detail));
    if (face.hair == Hair::Ponytail)
        head.add(hairBehind(ponytail, detail));
    if (face.hair == Hair::Knot)
        head.add(hairBehind(knot, detail));
    if (face.hair == Hair::Long)
        head.add(hairBehind(mane, detail));
    head.add(head.mirrored([](int bone) { return bone == LeftCorner ? RightCorner : bone; }));
    smoothNormals(head);
    return head;
}

}  // namespace corvanta::samplegen::people
