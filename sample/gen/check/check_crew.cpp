#include "sample/gen/check/check_crew.h"

#include <cstdio>

#include "models/animation/anim_stream.h"
#include "models/skin/posed_model.h"
#include "render/renderer.h"
#include "sample/gen/common/made_files.h"
#include "scenery/pit_crew/crew_script.h"

namespace corvanta::samplegen {
namespace {

class MadeCrew : public MadeFiles {
public:
    using MadeFiles::MadeFiles;

    std::unique_ptr<Input> open(StringRef path) override {
        constexpr StringRef archived = "Skins\\PitCrew";
        return path.startsWith(archived) ? MadeFiles::open(String("pitcrew", path.after(archived))) : nullptr;
    }
};

std::vector<const char*> tracksOf(const PitChoreography& plan) {
    using namespace crew_track;
    std::vector<const char*> tracks{crew_track::car, visorMan,    frontJackMan,
                                    frontJack,       rearJackMan, rearJack};
    for (const crew_track::Wheel& w : {frontWheel, rearWheel})
        tracks.insert(tracks.end(), {w.offMan, w.onMan, w.gunMan, w.gun, w.oldWheel, w.newWheel});
    if (&plan == &noseChoreography)
        tracks.insert(tracks.end(), {noseOffMan, noseOnMan, noseScrewMan, oldNose, newNose});
    return tracks;
}

}  // namespace

int checkCrew(const std::string& made) {
    const MadeCrew files(made);
    const SkinResourceManager manager(Renderer::textureManager);
    int faults = 0;
    const auto expect = [&faults](bool holds, const char* owner, const char* lacked) {
        if (!holds)
            std::fprintf(stderr, "%s lacks %s\n", owner, lacked);
        faults += !holds;
    };

    for (const PitChoreography* const plan : {&fuelChoreography, &noseChoreography}) {
        AnimStream stream(1);
        stream.Load(plan->streamFile);
        expect(stream.Duration() > plan->holdTime, plan->streamFile, "the frames up to its hold");
        for (const char* const track : tracksOf(*plan))
            expect(stream.FindTrack(track) >= 0, plan->streamFile, track);
    }

    AnimatedModel markers, man;
    markers.SetSkeleton("Skins\\PitCrew\\carPositionMarkers\\skeleton.skel");
    for (const char* const name :
         {crew_marker::frontAxle, crew_marker::rearAxle, crew_marker::nose, crew_marker::body})
        expect(markers.QuatBones() && std::ranges::count(markers.QuatBones()->markers, StringRef(name).hash(),
                                                         &SkeletonMarker::nameHash),
               "carPositionMarkers", name);

    man.SetSkeleton("Skins\\PitCrew\\pitguy\\skeleton.skel");
    man.Load("Skins\\PitCrew\\pitguy\\pitguyskin04.skin");
    for (const char* const name : {crew_texture::arms, crew_texture::legs, crew_texture::torso})
        expect(!man.skins.empty() && man.skins[0].materials.Contains(name), "pitguy", name);
    return faults;
}

}  // namespace corvanta::samplegen
