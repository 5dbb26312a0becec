#include "sample/gen/check/check_people.h"

#include <cstdio>

#include "models/animation/anim_stream.h"
#include "models/skin/character.h"
#include "render/renderer.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/people/cast.h"

namespace corvanta::samplegen {
namespace {

// The game asks for this folder with a capital.
class MadeSkins : public MadeFiles {
public:
    using MadeFiles::MadeFiles;

    std::unique_ptr<Input> open(StringRef path) override {
        return path.startsWith("skins") ? MadeFiles::open(String("skins", path.after("skins"))) : nullptr;
    }
};

bool hasDressedSkin(const PosedModel& model) {
    return model.skins.size() == 1 && std::ranges::all_of(model.skins[0].skin->materials,
                                                          [](const auto& m) { return m.texture != nullptr; });
}

// Checks that the driver and the marshal have the bones that the game asks for, and that their movements use
// only bones that they have.
template <class Expect>
void checkMovers(const Expect& expect) {
    const std::vector<StringRef> driving{"steer",   "ReleaseLeft", "ReleaseRight", "Visor",
                                         "Victory", "ButtonLeft",  "ButtonRight"};
    const struct {
        StringRef folder, skeleton, skin, bone;
        std::vector<StringRef> movements;
    } movers[] = {{"Skins\\Cockpit\\driver\\", "skeleton.skel", "DriverSkin.skin", "Wheel", driving},
                  {"Skins\\Cockpit\\driverclassic\\", "skeleton.skel", "DriverSkin.skin", "Wheel", driving},
                  {"Skins\\Marshal\\Marshal\\",
                   "Skeleton.skel",
                   "Body.skin",
                   "flagpole",
                   {"Idle", "Steady", "Wave", "Down"}}};
    for (const auto& mover : movers) {
        AnimatedModel model;
        model.SetSkeleton(String(mover.folder, mover.skeleton));
        model.Load(String(mover.folder, mover.skin));
        expect(hasDressedSkin(model) && model.HasBone(BoneHash(mover.bone)), mover.folder,
               "lacks bones or textures");
        for (const StringRef movement : mover.movements) {
            const String path(mover.folder, movement, ".anim");
            model.AddAnimation(path);
            const std::vector<AnimChannel>& channels = model.animations.back()->channels;
            const auto fits = [&model](const AnimChannel& channel) {
                return model.HasBone(channel.nameHash);
            };
            expect(!channels.empty() && std::ranges::all_of(channels, fits), path, "doesn't fit its figure");
        }
    }
}

}  // namespace

int checkPeople(const std::string& made) {
    constexpr int mostNear = 1400, mostFar = 400;  // triangles
    const MadeSkins files(made);
    const SkinResourceManager manager(Renderer::textureManager);
    int faults = 0;
    const auto expect = [&faults](bool holds, StringRef name, const char* fault) {
        if (!holds)
            std::fprintf(stderr, "%.*s %s\n", name.length, name.text, fault);
        faults += !holds;
    };

    checkMovers(expect);

    AnimStream stream(1);
    stream.Load("Skins\\People\\Show.stream");
    for (const people::CastMember& member : people::showCast()) {
        const String folder("Skins\\People\\", member.name.c_str(), "\\");
        expect(stream.FindTrack(member.name.c_str()) >= 0, folder, "has no track");
        for (const bool isNear : {true, false}) {
            const String skin(folder, isNear ? "near.skin" : "far.skin");
            AnimatedModel model;
            model.SetSkeleton(String(folder, "skeleton.skel"));
            model.Load(skin);
            expect(hasDressedSkin(model), skin, "lacks bones or textures");
            const people::Shape shape =
                figureShape(member.figure, isNear ? people::Detail::Near : people::Detail::Far);
            expect(shape.triangleCount() <= (isNear ? mostNear : mostFar), skin, "has too many triangles");
        }
    }

    for (int number = 0; number < people::genericFaces; number++)
        for (const char* prefix : {"lo", "hi"}) {
            const String name("Skins\\Podium\\Heads\\Generic", dec(number), ".dmk");
            AnimatedModel head;
            PoseLibrary poses;
            Character().Load(name, prefix, head, poses);
            expect(Input::open(name) && hasDressedSkin(head), name, "lacks files, bones or its texture");
            expect(std::min({poses.poseHEDT, poses.poseHEDB, poses.poseHEDS}) >= 0, name, "can't turn");
            for (const PoseChannel& channel : poses.channels)
                expect(head.HasBone(channel.boneKey), name, "poses a bone that it lacks");
        }
    return faults;
}

}  // namespace corvanta::samplegen
