#include "sample/gen/people/clothes.h"

#include "sample/gen/image/noise.h"
#include "sample/gen/people/painting.h"

namespace corvanta::samplegen::people {

namespace {

constexpr Colour trouserCloth{0.15f, 0.16f, 0.2f}, shoeLeather{0.1f, 0.09f, 0.09f},
    zipMetal{0.7f, 0.7f, 0.72f};

f32 brightnessOf(Colour c) { return 0.3f * c.r + 0.6f * c.g + 0.1f * c.b; }

// Dark cloth shows its folds by its sheen.
Colour lit(Colour cloth, f32 light) {
    return mix(shade(cloth, 0.95f * std::min(light, 1.05f)), {1, 1, 1}, std::max(light - 0.97f, 0.0f) * 0.3f);
}

// Ridges and furrows across the direction in which `phase` grows, one for each 1 of it; -1 to 1.
f32 folds(f32 phase, f32 s, f32 t) {
    const f32 wave = std::sin(2 * pi * (phase + 1.6f * noise(s, t, 5, 1, 11)));
    return (wave + 0.35f - 0.7f * wave * wave) * smoothStep(0.2f, 0.7f, noise(s, t, 6, 1, 12));
}

f32 seam(f32 metres) { return 0.26f * bell(metres / 0.0045f); }

// Paints in metres of a figure of standard height.
class Tailor {
public:
    Tailor(const Outfit& what, const Glyphs& glyphs)
        : outfit(what), word(glyphs, what.lettering, 2.1f, 0.12f) {}

    Colour torso(f32 s, f32 t) const {
        constexpr f32 girth = 1.02f;
        const bool isFront = s < 0.5f;
        const f32 x = (s - (isFront ? 0.25f : 0.75f)) * girth,
                  aside = std::abs(x);  // x grows to an onlooker's right
        const f32 y = std::lerp(layout::torsoTop, layout::torsoBottom, t);
        const Spot spot{x, aside, y, isFront};
        Colour colour = is(Clothes::Overalls)     ? overalls(spot)
                        : is(Clothes::RacingSuit) ? racingSuit(spot)
                        : is(Clothes::Jacket)     ? jacket(spot)
                                                  : suit(spot);

        f32 light = 1 - seam(aside - girth / 4) - seam(y - collar);
        light += 0.15f * folds((y - 0.55f * aside) / 0.065f, s, t) * smoothStep(0.02f, 0.14f, aside) *
                 bell((y - 1.17f) / 0.15f);
        light += 0.1f * folds((y - 0.7f * aside) / 0.05f, s, t) * smoothStep(1.02f, 0.95f, y);
        light -= 0.3f * bell((aside - girth / 4) / 0.07f, (y - 1.3f) / 0.1f);  // under the arms
        light -= 0.2f * isFront * bell(x / 0.1f, (y - 1.53f) / 0.035f);        // under the chin
        light -= 0.22f * bell(x / 0.05f, (y - 0.88f) / 0.05f);
        return lit(colour, light);
    }

    Colour arm(f32 s, f32 t) const {
        constexpr f32 girth = 0.3f, cuff = 0.495f;
        const f32 way = std::lerp(layout::armTop, layout::fingertips, t),
                  fromOutside = std::abs(s - 0.5f) * girth;
        if (way > layout::wrist)
            return lit(outfit.hands,
                       lightOnHand(s, (way - layout::wrist) / (layout::fingertips - layout::wrist)) - 0.03f);

        Colour colour = outfit.main;
        if (is(Clothes::Suit))
            colour = way > 0.525f ? outfit.second : colour;
        else if (is(Clothes::RacingSuit))
            colour = way > 0.525f           ? outfit.accent
                     : fromOutside < 0.042f ? outfit.second
                     : fromOutside < 0.05f  ? outfit.accent
                                            : colour;
        else if (way > cuff)
            colour = outfit.accent;
        else if (is(Clothes::Jacket) ? fromOutside < 0.022f + 0.13f * smoothStep(0.07f, -0.01f, way)
                                     : within(way, 0.1f, 0.155f))
            colour = outfit.second;
        else if (is(Clothes::Jacket) ? fromOutside < 0.031f : within(way, 0.155f, 0.172f))
            colour = outfit.accent;

        f32 light = 1 - seam(way + 0.02f) - seam(way - cuff) - seam(fromOutside - girth / 2);
        light +=
            folds((way + 0.4f * fromOutside) / 0.045f, s, t) *
            (0.05f + 0.16f * bell((way - standard::upperArm) / 0.07f) + 0.1f * bell((way - 0.46f) / 0.04f));
        light -= 0.3f * smoothStep(0.07f, 0.15f, fromOutside) * smoothStep(0.3f, 0.05f, way);
        return lit(colour, light);
    }

    Colour leg(f32 s, f32 t) const {
        constexpr f32 girth = 0.42f;
        const f32 y = std::lerp(layout::legTop, layout::legBottom, t),
                  fromOutside = std::abs(s - 0.5f) * girth;
        const f32 fromFront = std::abs(s - 0.25f) * girth;
        if (y < layout::trouserHem - 0.012f)
            return shoe(fromFront, y);

        Colour colour = trousers();
        f32 light = 1 - seam(fromOutside - girth / 2);
        if (is(Clothes::Overalls)) {
            colour = y < 0.145f             ? outfit.accent
                     : fromOutside < 0.017f ? outfit.second
                     : fromOutside < 0.026f ? outfit.accent
                                            : colour;
            light -= 0.7f * seam(std::max(fromFront - 0.055f,
                                          std::abs(y - standard::kneeHeight) - 0.085f));  // a knee patch
        } else if (is(Clothes::RacingSuit)) {
            const f32 flash = 0.03f + 0.05f * smoothStep(0.45f, 0.95f, y);
            colour = fromOutside < flash           ? outfit.second
                     : fromOutside < flash + 0.01f ? outfit.accent
                                                   : colour;
        } else {
            light += 0.12f * bell(fromFront / 0.006f) - seam(fromOutside);  // the crease
        }
        light += folds((y + 0.5f * fromFront) / 0.06f, s, t) *
                 (0.05f + 0.13f * bell((y - 0.48f) / 0.08f) + 0.14f * bell((y - 0.18f) / 0.06f) +
                  0.1f * bell((y - 0.85f) / 0.07f));
        light -= 0.26f * smoothStep(0.12f, 0.21f, fromOutside) * smoothStep(0.5f, 0.88f, y);
        return lit(colour, light);
    }

private:
    struct Spot {
        f32 x, aside, y;
        bool isFront;
    };
    static constexpr f32 collar = 1.524f;

    bool is(Clothes kind) const { return outfit.clothes == kind; }
    Colour trousers() const { return is(Clothes::Jacket) ? trouserCloth : outfit.main; }

    bool lettered(const Spot& at, f32 baseline, f32 height, f32 widest) const {
        const f32 unit = std::min(height / 10, widest / std::max(word.width(), 1.0f));
        return word.covers(at.x / unit + word.width() / 2, (at.y - baseline) / unit);
    }

    // The colour of the team that stands out most from the ground.
    Colour inkOn(Colour ground) const {
        return std::max({outfit.main, outfit.second, outfit.accent}, [ground](Colour a, Colour b) {
            return std::abs(brightnessOf(a) - brightnessOf(ground)) <
                   std::abs(brightnessOf(b) - brightnessOf(ground));
        });
    }

    // A shield over the heart.
    Colour withBadge(Colour ground, const Spot& at, f32 height) const {
        const f32 across = std::abs(at.x - 0.085f) / 0.03f, up = (at.y - height) / 0.028f;
        const f32 size = std::max({across, up, across * 0.6f - up});
        return !at.isFront || size > 1 ? ground
               : size > 0.62f          ? inkOn(ground)
               : up > across - 0.4f    ? outfit.accent
                                       : outfit.main;
    }

    Colour overalls(const Spot& at) const {
        constexpr f32 bandLow = 1.262f, bandHigh = 1.372f, beltLow = 1.035f, beltHigh = 1.082f;
        if (at.y > collar)
            return outfit.second;
        if (within(at.y, beltLow, beltHigh))
            return at.isFront && at.aside < 0.022f ? zipMetal : outfit.accent;
        if (within(at.y, bandLow, bandHigh))
            return lettered(at, 1.285f, 0.066f, 0.22f) ? inkOn(outfit.second) : outfit.second;
        if (within(at.y, bandLow - 0.014f, bandLow) || (at.aside > 0.228f && at.y > 1.47f))
            return outfit.accent;
        if (at.aside > 0.238f && at.y < bandLow)
            return outfit.second;
        if (at.isFront && within(at.x, -0.125f, -0.045f) && within(at.y, 1.41f, 1.435f))  // a name tag
            return outfit.second;
        const f32 quilting =
            seam(std::remainder(at.y + at.x, 0.07f)) + seam(std::remainder(at.y - at.x, 0.07f));
        return withBadge(shade(outfit.main, 1 - 0.2f * quilting - 1.6f * at.isFront * seam(at.x)), at,
                         1.425f);
    }

    // A driver's suit: one piece from neck to ankle, with a flash down its sides and his sponsor on the
    // chest.
    Colour racingSuit(const Spot& at) const {
        if (at.y > collar)
            return outfit.accent;
        const f32 flash =
            along({{0.86f, 0.175f}, {1.1f, 0.2f}, {1.3f, 0.21f}, {1.44f, 0.13f}, {1.53f, 0.1f}}, at.y);
        if (at.aside > flash)
            return outfit.second;
        if (at.aside > flash - 0.012f)
            return outfit.accent;
        if (lettered(at, 1.3f, 0.085f, 0.3f))
            return inkOn(outfit.main);
        const f32 waist = bell((at.y - 1.06f) / 0.02f);
        return shade(outfit.main, 1 - 0.16f * waist - seam(at.y - 1.082f) - seam(at.y - 1.038f) -
                                      1.6f * at.isFront * seam(at.x) * (at.y < 1.28f));
    }

    Colour jacket(const Spot& at) const {
        constexpr f32 hem = 0.955f;
        const f32 yoke = 1.385f + 0.22f * at.aside;
        if (at.y < hem)
            return shade(trouserCloth, 1 - 0.4f * smoothStep(hem - 0.03f, hem, at.y));
        if (at.isFront && at.aside < 0.005f)
            return zipMetal;
        if (at.y > collar || at.y < hem + 0.04f || within(at.y, yoke - 0.014f, yoke))
            return outfit.accent;
        if (at.y > yoke)
            return outfit.second;
        if (!at.isFront)
            return lettered(at, 1.27f, 0.075f, 0.3f) ? inkOn(outfit.main) : outfit.main;
        if (within(at.x, -0.125f, -0.045f) && within(at.y, 1.33f, 1.35f))
            return inkOn(outfit.main);
        const f32 pocket = within(at.y, 1.04f, 1.15f) * seam(at.aside - 0.13f + 0.35f * (at.y - 1.04f));
        return withBadge(shade(outfit.main, 1 - 2 * pocket - seam(at.aside - 0.014f)), at, 1.335f);
    }

    Colour suit(const Spot& at) const {
        constexpr f32 button = 1.16f, hem = 0.92f;
        if (at.y > collar + 0.015f)
            return outfit.second;
        if (!at.isFront)
            return shade(outfit.main, 1 - seam(at.x) - seam(at.y - hem));
        const f32 opening = along({{button, 0}, {1.47f, 0.06f}, {collar, 0.13f}}, at.y);
        if (at.aside < opening)
            return at.aside < along({{1.25f, 0.024f}, {1.48f, 0.013f}, {collar, 0.035f}}, at.y)
                       ? outfit.accent
                       : outfit.second;
        const f32 lapel = (at.y > button) * seam(at.aside - 1.8f * opening),
                  edge = (at.y < button) * seam(at.x);
        const f32 pocket = within(at.aside, 0.08f, 0.17f) * seam(at.y - 1.04f);
        const bool handkerchief = within(at.x, 0.09f, 0.14f) && within(at.y, 1.34f, 1.355f);
        return handkerchief ? outfit.second
                            : shade(outfit.main, 1 - 2 * (lapel + edge + pocket + seam(at.y - hem)));
    }

    Colour shoe(f32 fromFront, f32 y) const {
        const bool isSporty = !is(Clothes::Suit);
        if (y < 0.014f)
            return isSporty ? Colour{0.72f, 0.71f, 0.68f} : shade(shoeLeather, 0.6f);
        if (isSporty && within(fromFront - y, 0.04f, 0.058f))
            return outfit.second;
        const bool laces = fromFront < 0.022f && y > 0.058f && std::fmod(y, 0.015f) < 0.007f;
        return lit(shoeLeather, laces ? 1.9f : 1 + 0.4f * bell(fromFront / 0.04f, (y - 0.045f) / 0.012f));
    }

    const Outfit& outfit;
    const Lettering word;
};

}  // namespace

ClothesPictures paintClothes(const Outfit& outfit, const Glyphs& glyphs) {
    const Tailor tailor(outfit, glyphs);
    const auto paint = [&tailor](Colour (Tailor::*part)(f32, f32) const) {
        return drawPicture(skinTexels, skinTexels, [&](f32 s, f32 t) { return (tailor.*part)(s, t); });
    };
    return {paint(&Tailor::torso), paint(&Tailor::arm), paint(&Tailor::leg)};
}

void writeClothes(const std::string& folder, const Figure& figure, const ClothesPictures& pictures) {
    writeTexture(folder + '/' + figure.torso + ".mip", pictures.torso, Levels::One);
    writeTexture(folder + '/' + figure.arms + ".mip", pictures.arms, Levels::One);
    writeTexture(folder + '/' + figure.legs + ".mip", pictures.legs, Levels::One);
}

}  // namespace corvanta::samplegen::people
