#include <gtest/gtest.h>

#include "models/animation/anim_stream.h"
#include "models/skin/character.h"
#include "platform/testing.h"
#include "sample/gen/people/face.h"
#include "sample/gen/people/skin_files.h"
#include "sample/gen/people/timeline.h"
#include "tests/support/console.h"
#include "tests/support/paths.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

using namespace samplegen::people;

class Animations : public testing::Test {
protected:
    Animations() {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        Acting walking(poses["walk"]), waving(poses["stand"]), crouching(poses["stand"]);
        walking.path = {{0.5f, {}}, {3.5f, {1, 0, 3}, 40}};
        waving.play(poses.movement("wave"), 0.2f);
        crouching.play(poses.movement("crouch"), 0.5f);
        timeline.addActor("walk", {}, walking);
        timeline.addActor("wave", {}, waving);
        timeline.addActor("crouch", {}, crouching);
    }

    template <class Kind = AnimatedModel>
    static std::unique_ptr<Kind> figure() {
        auto model = std::make_unique<Kind>();
        model->SetSkeleton("figure.skel");
        return model;
    }
    static v4f placeOf(SkeletonPose& pose, Bone bone) {
        pose.EnsurePose();
        return pose.matrices[bone + 1].r3;
    }
    f32 missOf(SkeletonPose& pose, const char* track, f32 time, Bone bone = RightHand) const {
        return length(placeOf(pose, bone) - pose.matrices[0].r3 - timeline.bonesAt(track, time)[bone].r3);
    }
    static void settle(AnimStream& stream) {
        while (!stream.Update())
            Thread::Sleep(1);
    }

    const PoseBook poses{sourcePath("sample/tables/poses.txt")};
    Timeline timeline{4};
    const TextFiles skeleton{{"figure.skel", skeletonFile(figureRig({}))}};
    SkinResourceManager manager{nullptr};
};

TEST_F(Animations, KeysAndStreamPutAHandWhereTheGeneratorHadIt) {
    for (const char* track : {"walk", "wave"}) {
        const TextFiles files{{"a\\one.anim", timeline.animFile(track)},
                              {"all.stream", timeline.streamFile()}};
        const auto keyed = figure(), streamed = figure();
        const auto older = figure<SkinnedModel>();
        keyed->AddAnimation("a\\one.anim");
        keyed->PlayAnimation("ONE");
        AnimStream stream(1);
        stream.Load("all.stream");
        stream.AttachModel(track, *streamed);
        stream.AttachModel(track, *older);
        stream.AttachModel("nobody", *keyed);
        for (int frame = 0; frame < 230; frame++) {
            keyed->player.Advance();
            keyed->SetAnimTime(keyed->player.time);
            ASSERT_TRUE(stream.Update());
            ASSERT_LT(missOf(*keyed, track, keyed->player.time), 0.01f) << track << frame;
            ASSERT_LT(missOf(*streamed, track, stream.time), 0.01f) << track << frame;
            ASSERT_LT(missOf(*older, track, stream.time), 0.01f) << track << frame;
        }
    }
}

TEST_F(Animations, AWaveOverAWalkMovesTheArmAndLeavesTheLegs) {
    const TextFiles files{
        {"walk.anim", timeline.animFile("walk")},
        {"wave.anim", timeline.animFile("wave", 0, 2, {"right_upperarm", "right_forearm", "right_hand"})}};
    const auto model = figure();
    model->AddAnimation("walk.anim");
    model->AddAnimation("wave.anim");
    model->PlayAnimation(0);
    AnimBlendLayer layer(model->QuatBones(), model->animations[1]);
    const auto handAndFoot = [&](f32 blend) {
        model->SetAnimTime(2);
        layer.player.time = 1;
        layer.Update(blend);
        return std::pair(placeOf(*model, RightHand), placeOf(*model, RightFoot));
    };
    const auto [none, half, full] = std::tuple(handAndFoot(0), handAndFoot(0.5f), handAndFoot(1));
    EXPECT_LT(length(none.first - timeline.bonesAt("walk", 2)[RightHand].r3), 0.01f);
    EXPECT_GT(half.first.y, none.first.y + 0.15f);
    EXPECT_GT(full.first.y, 1.55f);
    EXPECT_EQ(full.second, none.second);
}

TEST_F(Animations, KeysHoldAtTheirEndsAndAreQuantised) {
    struct Key {
        f32 time, y, scale = 1;
    };
    const auto file = [](const std::vector<Key>& keys) {
        std::string channel = bytesOf(101, u32(keys.size()), 1, 0, 1, v4f{0, 7, 0}, noRotation);
        for (const Key& key : keys)
            channel += bytesOf(key.time, 0.0f, key.y, 0.0f, key.scale, key.scale, key.scale);
        return bytesOf(0, 3.0f, 2) + storedName("tail") + channel + storedName("root") + channel;
    };
    const struct {
        const char* name;
        std::vector<Key> keys;
        f32 time, y, scale = 0.9875f, weight = 1;
    } cases[] = {{"before", {{1, 1}, {2, 3}}, 0, 1},
                 {"between", {{0, 0}, {1, 1, 1}, {2, 3, 2}}, 1.5f, 2, 1.49375f},
                 {"weighted", {{1, 1}, {2, 3}}, 1.5f, 1, 0.9875f, 0.5f},
                 {"after", {{0, 0}, {1, 1}, {2, 3}}, 9, 3},
                 {"on one frame", {{1, 1}, {1.01f, 3}}, 2, 1},
                 {"one key", {{1, 0.0015f}}, 2, 0.001f},
                 {"none", {}, 2, 7, 1}};
    for (const auto& c : cases) {
        const TextFiles files{{"keys.anim", file(c.keys)}};
        const auto model = figure();
        model->AddAnimation("keys.anim");
        model->PlayAnimation(0);
        model->SetAnimTime(5);  // the keys are found on the way back too
        model->player.time = c.time;
        model->player.Evaluate(c.weight);
        EXPECT_NEAR(model->QuatBones()->bones[Root].translation.y, c.y, c.y > 0.5f ? 0.002f : 1e-6f)
            << c.name;
        EXPECT_NEAR(model->QuatBones()->bones[Root].scale.x, c.scale, 1e-4f) << c.name;
    }
}

TEST_F(Animations, ALoopRestartsAtZeroAndABadFileKeepsItsNumber) {
    const std::string wave = timeline.animFile("wave", 0, 1);
    const TextFiles files{{"a\\cut.anim", wave.substr(0, wave.size() - 1)}, {"a\\wave.anim", wave}};
    const auto model = figure();
    EXPECT_EQ(printed([&] { model->AddAnimation("a\\cut.anim"); }), "a\\cut.anim is damaged\n");
    model->AddAnimation("a\\wave.anim");
    EXPECT_EQ(model->FindAnimation("wave"), 1);
    EXPECT_EQ(model->FindAnimation("other"), 0);

    model->PlayAnimation(1);
    model->PlayAnimation(2);
    model->player.loop = true;
    manager.Tick(0.6f);
    model->player.Advance();
    EXPECT_TRUE(model->player.WillFinish(0.5f) && !model->player.IsFinished());
    model->player.Advance();
    EXPECT_EQ(model->player.time, 0);

    manager.Tick(0.1f);  // a clock that went back
    EXPECT_EQ(manager.timeStep, SkinResourceManager::usualStep);
}

TEST_F(Animations, AStreamHasOnePoseForATimeHoweverItGotThere) {
    const TextFiles files{{"all.stream", timeline.streamFile()}};
    const auto model = figure();
    AnimStream stream(0.5f);
    const auto open = [&](f32 at, f32 blockSeconds) {
        stream.SetTime(at);
        stream.Open("all.stream", blockSeconds);
        stream.AttachModel("walk", *model);
    };
    open(0, 0.5f);
    std::map<f32, v4f> played;
    while (!stream.IsFinished()) {
        ASSERT_TRUE(stream.Update());
        played[stream.time] = placeOf(*model, LeftHand);
    }

    stream.SetLoop(true);
    settle(stream);
    EXPECT_EQ(stream.time, 0);
    for (int frame = 0; frame < 500; frame++) {
        ASSERT_TRUE(stream.Update());
        ASSERT_TRUE(stream.time == 0 || played.at(stream.time) == placeOf(*model, LeftHand)) << stream.time;
    }

    stream.SetLoop(false);
    stream.speed = 0;
    for (const int index : {200, 13, 14, 120, 60, 238, 0, int(played.size()) - 1}) {
        const auto [time, hand] = *std::next(played.begin(), index);
        stream.SetTime(time);
        settle(stream);
        EXPECT_EQ(placeOf(*model, LeftHand), hand) << "set to " << time;
        for (const f32 blockSeconds : {0.0f, 9.0f, 0.5f}) {
            model->QuatBones()->bones[Root].translation.x = 99;
            model->SetChanged(true);
            open(time, blockSeconds);
            ASSERT_TRUE(stream.Update());
            EXPECT_EQ(placeOf(*model, LeftHand), hand) << "opened at " << time;
        }
    }
}

TEST_F(Animations, FiguresKeepTheirOwnTracksPoseWhenTheirRootsAreSet) {
    const char* const tracks[] = {"walk", "wave", "crouch"};
    const TextFiles files{{"all.stream", timeline.streamFile()}};
    std::vector<std::unique_ptr<AnimatedModel>> models;
    AnimStream stream(1);
    stream.SetTime(1.4f);
    stream.Load("all.stream");
    for (int i = 0; i < 20; i++)
        stream.AttachModel(tracks[i % 3], *models.emplace_back(figure()));
    ASSERT_TRUE(stream.Update());
    for (int i = 0; i < 20; i++) {
        models[i]->SetRootMatrix(placed({f32(i), 0, 0}));
        EXPECT_LT(missOf(*models[i], tracks[i % 3], stream.time), 0.01f) << i;
    }
}

TEST_F(Animations, ModelsSpreadOverTracksOfOneName) {
    Timeline twins(1);
    for (const f32 x : {0.0f, 1.0f})
        twins.addProp("twin", Rig::OfOneBone(), fixedAt(placed({x, 0, 0})));
    const TextFiles files{{"still.stream", twins.streamFile()}};  // it has no frame data
    const std::array models{figure(), figure(), figure()};
    AnimStream stream(1);
    stream.Load("still.stream");
    for (const auto& model : models)
        stream.AttachModel("Twin", *model);
    ASSERT_TRUE(stream.Update());
    EXPECT_EQ(
        (std::array{placeOf(*models[0], Root).x, placeOf(*models[1], Root).x, placeOf(*models[2], Root).x}),
        (std::array{1.0f, 0.0f, 0.0f}));
}

TEST_F(Animations, EachKindOfStreamedBoneHasItsPlaceInAFrame) {
    const std::string unused(6, 'x'), point = bytesOf(1.0f, 2.0f, 3.0f), scale = bytesOf(4.0f, 5.0f, 6.0f);
    const Quaternion turn{{0, 0.6f, 0, 0.8f}};
    const std::string packed = unused + bytesOf(PackedQuat::Pack(turn)),
                      whole = std::string(16, 'x') + bytesOf(turn);
    const std::string records[] = {
        "", point, packed, packed + point, scale, point + scale, packed + scale, packed + point + scale,
        "", "",    whole,  whole + point,  ""};
    const Rig rig = figureRig({});
    std::string bytes =
                    bytesOf(0, 2.0f, 1.0f, 1) + storedName("all") + bytesOf(u32(std::size(records)), 0, 0),
                frame;
    for (u32 kind = 0; kind < std::size(records); kind++) {
        bytes += bytesOf(kind, noRotation, v4f{9, 9, 9}, v4f{}, 0) + storedName(rig.bones[kind].name);
        frame += records[kind];
    }
    const TextFiles files{{"kinds.stream", bytes + frame + frame}};
    const auto model = figure();
    AnimStream stream(1);
    stream.Load("kinds.stream");
    stream.AttachModel("all", *model);
    ASSERT_TRUE(stream.Update());
    for (size_t kind = 0; kind < std::size(records); kind++) {
        const QuatBone& bone = model->QuatBones()->bones[kind];
        EXPECT_NEAR(bone.rotation.y, records[kind].starts_with('x') ? 0.6f : 0, 1e-3f) << kind;
        EXPECT_EQ(bone.translation.z, records[kind].find(point) != std::string::npos ? 3 : 9) << kind;
        EXPECT_EQ(bone.scale.z, records[kind].ends_with(scale) ? 6 : 1) << kind;
    }
}

TEST_F(Animations, AFailedStreamIsEmptyAndFinished) {
    const std::string good = timeline.streamFile();
    const TextFiles files{{"good", good},
                          {"header", good.substr(0, 300)},
                          {"frames", good.substr(0, good.size() - 1)},
                          {"timeless", good.substr(0, 8) + bytesOf(0.0f) + good.substr(12)},
                          {"tracks", good.substr(0, 12) + bytesOf(-1) + good.substr(16)}};
    AnimStream stream(1);
    for (const std::string name : {"header", "frames", "timeless", "tracks", "none"}) {
        stream.Load("good");
        EXPECT_EQ(printed([&] { stream.Load(name.c_str()); }),
                  name + (name == "none" ? " is missing\n" : " is damaged\n"));
        EXPECT_TRUE(stream.Update() && stream.IsFinished()) << name;
        EXPECT_EQ(stream.FindTrack("walk"), -1);
    }
}

class Faces : public Animations {
protected:
    void load(const std::string& poseFile) {
        const TextFiles files{{"a/loHead.skelps2", packedSkeletonFile(headRig())},
                              {"a/loHead.skin", shapeFile(headRig(), {})},
                              {"a/loHead.poses", poseFile}};
        Character().Load("a\\Head.dmk", "lo", head, library);
        player.SetModel(&head);
        player.SetPoses(&library);
    }
    const Matrix& bone(FaceBone which) {
        head.EnsurePose();
        return head.matrices[which + 1];
    }

    AnimatedModel head;
    PoseLibrary library;
    PosePlayer player;
};

TEST_F(Faces, PosesTurnTheHeadByFifteenthsOfARadianAndKeepItsSize) {
    load(facePosesFile());
    const struct {
        int pose;
        v4f Matrix::*axis;
        f32 v4f::*falls;
    } cases[] = {{library.poseHEDB, &Matrix::r2, &v4f::y},
                 {library.poseHEDT, &Matrix::r2, &v4f::x},
                 {library.poseHEDS, &Matrix::r1, &v4f::x}};
    for (const auto& [pose, axis, falls] : cases) {
        player.Update(true);
        player.ApplyPose(pose, 12);
        player.ApplyPose(-1, 1);
        player.ApplyPose(7, 1);
        EXPECT_NEAR(bone(Skull).*axis.*falls, -std::sin(12.0f / 15), 0.03f) << pose;
        EXPECT_NEAR(length(bone(Skull).*axis), 1, 1e-4f);
        EXPECT_EQ(bone(NeckBase), Matrix());
    }
}

TEST_F(Faces, SpeechFadesInAndScaleDoesntPileUp) {
    const TextFiles sets{{"Skins\\Poses.txt", "GROW"}};  // without "end", and with an empty second set
    const auto key = [](u8 scale) {
        return bytesOf(std::array<u16, 4>{32767, 32767, 32767, 65535}, std::array<i16, 3>{},
                       std::array{scale, scale, scale});
    };
    load(bytesOf(2, StringToChunkTag("REST"), StringToChunkTag("GROW"), 2, StringToChunkTag("TAIL")) +
         key(0) + key(0) + bytesOf(StringToChunkTag("SKBA")) + key(0) + key(128));
    LoadPoseSets();
    const auto sizeAfter = [&](int updates, bool animate) {
        for (int i = 0; i < updates; i++)
            player.Update(animate);
        return length(bone(Skull).r0);
    };
    EXPECT_NEAR(sizeAfter(100, false), 1, 1e-4f);
    EXPECT_NEAR(sizeAfter(51, true), 1, 1e-4f);
    EXPECT_NEAR(sizeAfter(25, true), 1.5f, 1e-4f);
    EXPECT_NEAR(sizeAfter(500, true), 2, 1e-4f);
}

}  // namespace
}  // namespace corvanta
