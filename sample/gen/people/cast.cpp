#include "sample/gen/people/cast.h"

#include "sample/gen/people/props.h"

namespace corvanta::samplegen::people {

namespace {

CastMember castAs(const std::string& name, Figure figure, const char* main, const char* second,
                  const char* accent, const char* lettering) {
    const std::string stem = name.substr(0, 3);
    figure.torso = stem + "torso";
    figure.arms = stem + "arms";
    figure.legs = stem + "legs";
    figure.head = stem + "head";
    return {name,
            figure,
            {figure.clothes, parseColour(main), parseColour(second), parseColour(accent), lettering}};
}

// Walks forwards, turns about, walks back and turns about again. Returns the time at which this is over.
f32 strollAndReturn(Acting& acting, const PoseBook& poses, f32 start, f32 turn) {
    constexpr f32 way = 1.7f;
    acting.play(poses.movement("walk"), start);
    const auto at = [&](f32 time, f32 z, f32 heading) {
        acting.path.push_back({start + time, {0, 0, z}, heading});
    };
    at(0.5f, 0, 0);
    at(2.5f, way, 0);
    at(3.7f, way, turn / 2);
    at(5.7f, 0, turn / 2);
    at(6.9f, 0, turn);
    return start + 6.5f;
}

}  // namespace

std::vector<CastMember> showCast() {
    using enum Figure::Top;
    const Face hers{Sex::Woman,
                    1,
                    0.95f,
                    0.7f,
                    Hair::Ponytail,
                    Beard::None,
                    parseColour("F0C0A0"),
                    parseColour("7A4422"),
                    parseColour("4C7C5C")};
    return {castAs("mechanic", {{Sex::Man, 1.78f, 1.08f}, Clothes::Overalls, Helmet}, "C8102E", "F4F4F0",
                   "1A1A1E", "KOVO"),
            castAs("woman", {{Sex::Woman, 1.72f, 1}, Clothes::Jacket, OwnHead, hers}, "1E7FD0", "FFFFFF",
                   "0B2545", "LUMO"),
            castAs("man", {{Sex::Man, 1.84f, 1}, Clothes::Jacket, OwnHead, genericFace(4)}, "0E6A3A",
                   "F2D21F", "0A0A0A", "LUMO"),
            castAs("driver", {}, "F5C400", "161616", "FFFFFF", "KOVO")};
}

void stageShow(Timeline& timeline, const PoseBook& poses) {
    // All go through the same movements, each in its own order.
    const std::vector<std::vector<std::string>> orders = {
        {"drill", "hose", "stand", "walk", "look", "wave", "breathe", "crouch", "lift"},
        {"wave", "walk", "breathe", "look", "crouch", "lift", "hose", "drill"},
        {"walk", "look", "crouch", "lift", "drill", "hose", "stand", "wave", "breathe"},
        {"breathe", "look", "wave", "crouch", "lift", "hose", "drill", "walk"}};
    constexpr f32 pace = 1.28f;
    const std::vector<CastMember> cast = showCast();
    for (size_t i = 0; i < cast.size(); i++) {
        const bool hasGun = i == 0;
        Acting acting(poses["stand"]);
        std::vector<std::pair<f32, f32>> twoHanded;
        f32 time = 1 + 0.15f * f32(i);
        for (const std::string& name : orders[i]) {
            const f32 start = time;
            time = name == "walk" ? strollAndReturn(acting, poses, start, i % 2 ? -360 : 360)
                                  : acting.play(poses.movement(name), start, pace, hasGun && name == "wave");
            if (name == "drill")
                twoHanded.emplace_back(start + 0.9f, time + 1.3f);
        }
        acting.take(poses["stand"], time, 0.9f);

        Actor& actor = timeline.addActor(cast[i].name, cast[i].figure.physique, acting);
        if (!hasGun)
            continue;
        timeline.addProp("gun", Rig::OfOneBone(), actor.inFist(Right));
        for (const auto& [from, until] : twoHanded)
            actor.reach({Left, from, until, carriedBy(actor.inFist(Right), wheelGunSecondGrip())});
    }
}

}  // namespace corvanta::samplegen::people
