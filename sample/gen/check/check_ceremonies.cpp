#include "sample/gen/check/check_ceremonies.h"

#include <cstdio>

#include "models/animation/anim_stream.h"
#include "models/skin/posed_model.h"
#include "render/renderer.h"
#include "sample/gen/ceremony/ceremony_files.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/common/tables.h"
#include "scenery/set_pieces/ceremony_script.h"

namespace corvanta::samplegen {
namespace {

class MadeCeremonies : public MadeFiles {
public:
    using MadeFiles::MadeFiles;

    std::unique_ptr<Input> open(StringRef path) override {
        return MadeFiles::open(path.startsWith("Skins") ? madeCeremonyFile(path).c_str() : path);
    }
};

class CeremonyCheck {
public:
    void gridWalk() {
        using namespace grid_walk;
        AnimStream stream(1);
        stream.Load(streamFile);
        const int people = int(readTables("tables/ceremony.txt").at("girls").size());
        for (int person = 0; person < people; person++) {
            for (const char* const skin : {bodySkin, hairSkin, lowSkin})
                model(FileOf(skeletonFile, person), FileOf(skin, person),
                      {"head", "left_foot", "right_foot"});
            for (const char* const track : {KindOf(person).track, KindOf(person).board})
                expect(stream.FindTrack(TrackOf(track, person)) >= 0, streamFile, TrackOf(track, person));
        }
        model(skeletonFile, midSkin, {"head", "left_foot", "right_foot"});
        for (const Kind& kind : kinds)
            prop(stream, boardFolder, kind.board);
    }

    void podiumOf(int variant) {
        using namespace podium;
        const StringRef folder = FolderOf(variant);
        AnimStream stream(1);
        stream.Load(String(folder, streamFile));
        expect(stream.Duration() - 1 > TimingOf(variant).end, folder, "the frames up to its end");
        for (int figure = 0; figure < figures; figure++)
            expect(stream.FindTrack(FigureTrack(figure)) >= 0, folder, FigureTrack(figure));
        const String skeleton(folder, skeletonFile);
        model(skeleton, String(folder, overallsSkin), {"head", "neck"},
              {torsoTexture, armsTexture, legsTexture});
        model(skeleton, String(folder, suitSkin), {"head", "neck"});
        for (const String& name : PropsOf(variant))
            prop(stream, folder, name);
    }

    void headsAndCaps() {
        model(podium::capSkeleton, podium::capSkin, {}, {podium::capTexture});
        expect(Input::open(podium::otherCapTextureFile) != nullptr, "The podium",
               podium::otherCapTextureFile);
        const Table drivers = readTables("tables/world.txt").at("drivers");
        for (const Row& driver : drivers)
            expect(driver["list"] == "driversCareer" ||
                       Input::open(String("Drivers/", driver["key"].c_str(), "/Podium/Head/Head.dmk")),
                   driver["key"].c_str(), "a head");
    }

    int faults = 0;

private:
    void expect(bool holds, StringRef owner, StringRef lacked) {
        if (!holds)
            std::fprintf(stderr, "%.*s lacks %.*s\n", owner.length, owner.text, lacked.length, lacked.text);
        faults += !holds;
    }

    void model(StringRef skeleton, StringRef skin, std::initializer_list<StringRef> bones,
               std::initializer_list<StringRef> textures = {}) {
        AnimatedModel loaded;
        loaded.SetSkeleton(skeleton);
        loaded.Load(skin);
        expect(!loaded.skins.empty() || !loaded.jointParts.empty(), skin, "a shape that fits its skeleton");
        for (const StringRef bone : bones)
            expect(loaded.HasBone(BoneHash(bone)), skeleton, bone);
        for (const StringRef texture : textures) {
            const auto has = [texture](const auto& part) { return part.materials.Contains(texture); };
            expect(std::ranges::any_of(loaded.skins, has) || std::ranges::any_of(loaded.jointParts, has),
                   skin, texture);
        }
    }

    void prop(const AnimStream& stream, StringRef folder, StringRef name) {
        expect(stream.FindTrack(name) >= 0, folder, name);
        model(PropSkeletonFile(folder, name), PropSkinFile(folder, name), {"root"});
    }

    const SkinResourceManager manager{Renderer::textureManager};
};

}  // namespace

int checkCeremonies(const std::string& made) {
    const MadeCeremonies files(made);
    CeremonyCheck check;
    check.gridWalk();
    check.podiumOf(1);
    check.podiumOf(2);
    check.headsAndCaps();
    return check.faults;
}

}  // namespace corvanta::samplegen
