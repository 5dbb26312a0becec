#include "sample/gen/image/noise.h"
#include "sample/gen/people/head_form.h"

namespace corvanta::samplegen::people {

using namespace headForm;

namespace {

// Shade on skin is warm.
Colour inShade(Colour skin, f32 depth) {
    return {skin.r * (1 - 0.8f * depth), skin.g * (1 - depth), skin.b * (1 - depth)};
}

// One place on a head, painted layer by layer.
class FaceSpot {
public:
    FaceSpot(const Face& whose, f32 s, f32 t)
        : face(whose),
          isWoman(face.sex == Sex::Woman),
          angle(backAlong(columns, s * skinTexels)),
          y(backAlong(rows, (1 - t) * skinTexels)),
          x(-skullAt(face, angle, y).x),
          colour(face.skin) {
        paintSkin();
        paintBeard();
        if (angle < 70) {
            paintNose();
            paintEye();
            paintBrow();
            paintMouth();
        }
        paintHair();
        if (!hasLooseHair(face))
            paintEar();
    }

    Colour painted() const { return colour; }

private:
    void darken(f32 depth) { colour = inShade(colour, depth); }
    void cover(Colour with, f32 share) { colour = mix(colour, with, std::clamp(share, 0.0f, 1.0f)); }
    Colour blush() const { return {face.skin.r * 0.95f, face.skin.g * 0.68f, face.skin.b * 0.72f}; }
    f32 aboveJawline() const {
        return y - along({{0, -56}, {35, -52}, {65, -38}, {88, -16}, {98, 18}}, angle);
    }

    void paintSkin() {
        const f32 inFront = smoothStep(85, 60, angle);
        cover(blush(), inFront * (isWoman ? 0.42f : 0.2f) * bell((x - 44) / 20, (y - 26) / 20));
        darken(0.26f * smoothStep(5, -7, aboveJawline()) * smoothStep(125, 90, angle) *
               smoothStep(-130, -70, y));
        darken(0.07f * smoothStep(35, 75, angle));
        if (!isWoman) {
            darken(0.13f * bell((x - 56) / 13, (y - 8 - 0.5f * (x - 56)) / 15));  // under the cheekbone
            darken(0.1f * inFront * bell((x - 30) / 14, (y - eyeY + 12) / 3.5f));
            darken(0.06f * bell(x / 38) * (bell((y - 97) / 2) + bell((y - 107) / 2)));  // furrows
            darken(0.1f * (noise(angle / 180, y / 400 + 0.5f, 20, 3, 9) - 0.4f));
        }
        darken(inFront * (isWoman ? 0.13f : 0.3f) * bell((x - 25) / 19, (y - eyeY - 4) / 11));
        darken(inFront * 0.14f * bell(x / 15, (y + 27) / 4));  // under the lip
        colour = shade(
            colour, 1 + 0.06f * inFront * (bell(x / 35, (y - 102) / 16) + bell((x - 40) / 14, (y - 42) / 8)));
    }

    void paintNose() {
        const f32 flank = along({{12, 19}, {24, 15}, {45, 10}, {66, 11}}, y);
        darken((isWoman ? 0.07f : 0.13f) * bell((x - flank) / 4.5f) * smoothStep(6, 14, y) *
               smoothStep(72, 50, y));
        cover(blush(), 0.25f * bell(x / 13, (y - 20) / 9));
        darken(0.22f * bell(x / 15, (y - 10.5f) / 4));
        darken(0.5f * bell((x - 9) / 4.2f, (y - 12) / 2.2f));
        const f32 fold = along({{-14, 32}, {0, 28}, {15, 20}}, y);  // from the nose to the mouth
        darken((isWoman ? 0.04f : 0.11f) * bell((x - fold) / 2.5f, (y - 2) / 14));
    }

    // The upper lid covers some of the iris, or the eye would stare.
    void paintEye() {
        constexpr f32 halfWidth = 14.5f, irisRadius = 6.3f, pupilRadius = 2.7f;
        constexpr Colour white{0.86f, 0.82f, 0.78f}, lashes{0.1f, 0.06f, 0.05f};
        const f32 across = (x - eyeX) / halfWidth, up = y - eyeY - across * 0.8f;
        const f32 opening = std::max(1 - across * across, 0.0f);
        const f32 upperLid = (isWoman ? 5.8f : 4.2f) * std::pow(opening, 0.7f),
                  lowerLid = (isWoman ? -4.2f : -3.4f) * opening;
        const f32 alongLid = smoothStep(1.2f, 0.9f, std::abs(across));
        darken(0.2f * alongLid * bell((up - upperLid - 4) / 1.3f));
        darken(0.22f * alongLid * bell((up - lowerLid + 0.5f) / 1.3f));
        if (opening > 0 && within(up, lowerLid, upperLid)) {
            const f32 fromMiddle = std::hypot(x - eyeX + 0.5f, y - eyeY - 1);
            colour = fromMiddle < pupilRadius ? lashes
                     : fromMiddle < irisRadius
                         ? shade(face.eyes, 1.15f - 0.55f * smoothStep(4, irisRadius, fromMiddle))
                         : mix(white, face.skin, 0.15f + 0.4f * across * across);
            colour = shade(colour, 1 - 0.25f * smoothStep(upperLid - 3, upperLid, up));
        }
        if (within(up - upperLid, -0.3f, isWoman ? 2.1f : 1.4f))
            cover(lashes, 0.9f * smoothStep(-1.1f, -0.6f, across) *
                              smoothStep(isWoman ? 1.3f : 1.15f, 0.95f, across));
    }

    void paintBrow() {
        const f32 middle = browY + along({{10, 0}, {24, 2}, {38, 3}, {54, -2}}, x) +
                           (isWoman ? 1.5f + 2 * bell((x - 20) / 18) : -3.5f);
        const f32 half = along({{9, 0}, {14, 3}, {36, 2.8f}, {55, 0.4f}}, x) * (isWoman ? 0.6f : 1.2f);
        cover(shade(face.hairColour, 0.55f), 0.9f * smoothStep(half + 1, half - 0.8f, std::abs(y - middle)) *
                                                 smoothStep(8, 14, x) * smoothStep(57, 50, x));
    }

    void paintMouth() {
        constexpr Colour teeth{0.86f, 0.83f, 0.78f}, throat{0.24f, 0.07f, 0.08f};
        const Colour lips =
            isWoman ? mix(blush(), {0.76f, 0.26f, 0.3f}, 0.5f) : shade(mix(blush(), face.skin, 0.45f), 0.86f);
        const f32 across = x / mouthHalfWidth, up = y - mouthY,
                  fullness = std::max(1 - across * across, 0.0f) * (isWoman ? 1.15f : 0.8f);
        const f32 edge = up > 0 ? 6.2f * fullness - 1.3f * bell(x / 3) : 8.2f * std::pow(fullness, 0.8f);
        cover(shade(lips, up > 0 ? 0.88f : 1 + 0.12f * bell(x / 10, (up + 4.5f) / 2)),
              smoothStep(edge + 0.8f, edge - 0.8f, std::abs(up)) * (across < 1));
        cover(throat, 0.7f * bell(up / 1.1f) * smoothStep(1.12f, 0.85f, across));
        if (std::abs(up) < slit && across < 0.9f)
            colour =
                mix(throat, teeth, smoothStep(-0.5f, -0.1f, up / slit) * smoothStep(0.85f, 0.45f, across));
    }

    void paintBeard() {
        const f32 cheekLine = along({{0, 7}, {20, 6}, {34, 2}, {55, 14}, {76, 42}}, angle);
        const f32 whole = smoothStep(5, -9, y - cheekLine) * smoothStep(-16, -6, aboveJawline()) *
                          smoothStep(92, 84, angle);
        const f32 inFront = angle < 70;
        const f32 moustache = inFront * smoothStep(31, 26, x) * smoothStep(8, 5, y + x * x / 90) *
                              smoothStep(-7, -4, y + x * x / 110);
        const f32 chin = inFront * smoothStep(1.1f, 0.85f, std::hypot(x / 29, (y + 22) / 36)) *
                         smoothStep(-24, -30, y - x * x / 36);
        const f32 byStyle[] = {isWoman ? 0 : 0.15f * whole, 0.3f * whole,
                               std::max(0.9f * moustache, 0.08f * whole), 0.88f * std::max(moustache, chin),
                               0.85f * whole * (1 - 0.7f * inFront * bell(x / 20, (y + 22) / 7))};
        cover(shade(face.hairColour, 0.7f + 0.4f * noise(angle / 180, y / 600 + 0.5f, 48, 1, 5)),
              byStyle[int(face.beard)]);
    }

    void paintHair() {
        const f32 swept = angle / 180 + (face.hair == Hair::Cropped ? 0 : y / 700 * smoothStep(0, 40, angle));
        const f32 strands = noise(swept, y / 1400 + 0.5f, 44, 2, 3) - 0.5f;
        const f32 inside = aboveHairline(face, angle, y) + strands * (face.hair == Hair::Full ? 11 : 4);
        darken(0.16f * smoothStep(-9, 0, inside));
        const f32 light = 0.72f + 0.7f * strands + 0.4f * bell((y - 142) / 22);
        const Colour hair =
            mix(shade(face.hairColour, light), {0.6f, 0.6f, 0.62f}, 0.07f * bell((y - 142) / 16));
        const f32 density = face.hair == Hair::Cropped ? 0.72f + 0.23f * smoothStep(70, 130, y) : 1;
        cover(hair, density * smoothStep(-2, 3, inside));
    }

    void paintEar() {
        const f32 back = ((angle - 90) * 2 + earZ) / earHalfWidth, up = (y - earY) / earHalfHeight;
        const f32 radius = std::hypot(back / (1 + 0.2f * up), up);
        const Colour ear =
            inShade(mix(face.skin, blush(), 0.3f),
                    0.06f + 0.22f * bell((radius - 0.6f) / 0.14f) * smoothStep(-0.6f, 0, back) +
                        0.4f * bell((back + 0.2f) / 0.35f, (up + 0.12f) / 0.25f));
        cover(ear, smoothStep(1.15f, 1.05f, radius) * smoothStep(-1.1f, -0.7f, back));
    }

    const Face& face;
    const bool isWoman;
    const f32 angle, y, x;  // x from the middle of the face, to either side
    Colour colour;
};

}  // namespace

Picture paintFace(const Face& face) {
    return drawPicture(skinTexels, skinTexels, [&face](f32 s, f32 t) {
        constexpr f32 margin = 1.5f / skinTexels;
        if (t < faceLayout::handTop - margin)
            return FaceSpot(face, s, t).painted();
        const f32 down = (t - faceLayout::handTop) / (faceLayout::handBottom - faceLayout::handTop);
        return inShade(face.skin, 1.06f - lightOnHand(s, down));
    });
}

Face genericFace(int number) {
    constexpr int shapes = 4;
    constexpr Face forms[shapes] = {{.hair = Hair::Swept},
                                    {.width = 1.05f, .jaw = 1.22f, .nose = 0.9f, .hair = Hair::Cropped},
                                    {.width = 0.95f, .jaw = 0.92f, .nose = 1.2f, .hair = Hair::Receding},
                                    {.width = 1, .jaw = 0.88f, .nose = 0.85f, .hair = Hair::Full}};
    constexpr struct {
        const char *skin, *hair, *eyes;
        Beard beard;
    } colourings[genericFaces] = {
        {"E6B694", "8E6E40", "54748E", Beard::None},      {"EDBA9C", "9C5428", "5C8458", Beard::Stubble},
        {"EDC0A6", "A09C98", "68849C", Beard::None},      {"F2C6A8", "6C4626", "54789C", Beard::None},
        {"DCA67E", "30221A", "5C3C22", Beard::Stubble},   {"D8A47C", "3C2A1C", "60542C", Beard::Full},
        {"DAA884", "46301E", "54381E", Beard::Moustache}, {"E4B88C", "1C1A1C", "3C281A", Beard::None},
        {"B47C54", "201A18", "462C18", Beard::Goatee},    {"8C5C3E", "1A1614", "3C2616", Beard::None},
        {"A46E4A", "747070", "402A18", Beard::Full},      {"9C6846", "221A16", "442C1A", Beard::Stubble}};
    const auto& colouring = colourings[number % genericFaces];
    Face face = forms[number % shapes];
    face.skin = parseColour(colouring.skin);
    face.hairColour = parseColour(colouring.hair);
    face.eyes = parseColour(colouring.eyes);
    face.beard = colouring.beard;
    return face;
}

}  // namespace corvanta::samplegen::people
