#include "models/skin/character.h"

#include <algorithm>

#include "core/maths/random_range.h"
#include "core/streams/stream_readers.h"
#include "models/skin/skin_file.h"
#include "platform/numbers.h"

namespace corvanta {

namespace {

constexpr StringRef poseSetKeywords[] = {"speechposes", "microposes", "happyposes", "sadposes", "boredposes"};
constinit std::vector<u32> poseSets[std::size(poseSetKeywords)];
constinit bool poseSetsLoaded = false;

v4f hamiltonProduct(v4f a, v4f b) {
    v4f product = a * b.w + b * a.w + cross(a, b);
    product.w = a.w * b.w - dot(a, b);
    return product;
}

void applyPoseKey(QuatBone& bone, const PoseKey& key, f32 weight) {
    const auto vector = [](const auto& parts) { return v4f{f32(parts[0]), f32(parts[1]), f32(parts[2]), 0}; };
    bone.translation += vector(key.translation) * (weight / PoseKey::translationSteps);
    bone.scale += vector(key.scale) * (weight / PoseKey::scaleSteps);

    // The conjugate serves as the inverse, since the result is normalised: weights far above 1 need that.
    const Quaternion rest = bone.restRotation;
    const v4f delta =
        hamiltonProduct(Quaternion::Slerp(rest, key.Rotation(), weight), {-rest.x, -rest.y, -rest.z, rest.w});
    const v4f turned = hamiltonProduct(bone.rotation, delta);
    bone.rotation = {turned * platform::safeReciprocalRoot(dot(turned, turned) + turned.w * turned.w)};
}

}  // namespace

Quaternion PoseKey::Rotation() const {
    constexpr f32 step = 1.0f / 32767, stepOfW = 1.0f / 65535;
    return {{rotation[0] * step - 1, rotation[1] * step - 1, rotation[2] * step - 1, rotation[3] * stepOfW}};
}

void PoseLibrary::Read(StringRef path) {
    constexpr size_t keyBytes = 17;
    const bool isSound = ReadSkinFile(path, [this](ValueReader& file) {
        poseTags = file.list<u32>();
        channels.resize(file.count(sizeof(HString) + keyBytes * poseTags.size()));
        for (PoseChannel& channel : channels) {
            channel.boneKey = file.get<HString>();
            channel.keys.resize(poseTags.size());
            for (PoseKey& key : channel.keys)
                key = {file.get<std::array<u16, 4>>(), file.get<std::array<i16, 3>>(),
                       file.get<std::array<u8, 3>>()};
        }
    });
    if (!isSound)
        *this = {};
}

int PoseLibrary::IndexOfPose(u32 tag) const {
    const auto found = std::ranges::find(poseTags, tag);
    return found == poseTags.end() ? -1 : int(found - poseTags.begin());
}

// Keywords and "end" count as tags too. No head has poses of these names, so they give a face its pauses.
void LoadPoseSets() {
    poseSetsLoaded = true;
    for (std::vector<u32>& set : poseSets)
        set.clear();
    ReadSkinFile("Skins\\Poses.txt", [](ValueReader& file) {
        std::vector<u32>* set = poseSets;
        for (String token; token != "end" && file.stream.remaining() > 0;) {
            token = readToken(file.stream, true);
            if (token.empty())
                break;
            if (const auto keyword = std::ranges::find(poseSetKeywords, StringRef(token));
                keyword != std::end(poseSetKeywords))
                set = poseSets + (keyword - poseSetKeywords);
            set->push_back(StringToChunkTag(token));
        }
    });
}

u32 RandomPoseTag(PoseSet set) {
    const std::vector<u32>& tags = poseSets[int(set)];
    return tags.empty() ? 0
                        : tags[std::min(size_t(RandomRange(0, f32(tags.size()) - 0.01f)), tags.size() - 1)];
}

Character::Character() {
    if (!poseSetsLoaded)
        LoadPoseSets();
}

void Character::Load(StringRef fileName, StringRef prefix, AnimatedModel& model, PoseLibrary& poses) const {
    String name = fileName;
    name.replaceCharExact('\\', '/');
    const int start = name.findLastChar('/') + 1;
    const String stem(name.slice(0, start), prefix, CleanMaterialName(name.slice(start, name.length)));

    model.SetSkeletonBinary(String(stem, ".skelps2"));
    model.Load(String(stem, ".skin"));
    model.applyBoneScale = true;
    poses.Read(String(stem, ".poses"));
    poses.poseHEDT = poses.IndexOfPoseName("HEDT");
    poses.poseHEDB = poses.IndexOfPoseName("HEDB");
    poses.poseHEDS = poses.IndexOfPoseName("HEDS");
}

void PosePlayer::SetPoses(const PoseLibrary* library) {
    poses = library;
    bind();
    speech.previous = speech.next = 0;
}

void PosePlayer::SetModel(AnimatedModel* head) {
    model = head;
    bind();
}

void PosePlayer::bind() {
    bones.clear();
    if (poses && model && model->skeleton)
        for (const PoseChannel& channel : poses->channels)
            bones.push_back(model->skeleton->FindQuatBone(channel.boneKey));
}

void PosePlayer::advance(Fade& fade, f32 step, PoseSet set) const {
    fade.timer += step;
    if (fade.timer >= 1)
        fade = {fade.next, std::max(poses->IndexOfPose(RandomPoseTag(set)), 0)};
}

void PosePlayer::Update(bool animate) {
    constexpr f32 speechStep = 0.02f, microStep = 0.05f;
    if (bones.empty())
        return;
    advance(speech, speechStep, PoseSet::Speech);
    advance(micro, microStep, PoseSet::Micro);
    if (!animate)
        speech.timer = micro.timer = 0;

    for (QuatBone* bone : bones)
        if (bone) {
            bone->rotation = bone->restRotation;
            bone->translation = bone->restTranslation;
            bone->scale = bone->restScale;
        }
    for (const Fade& fade : {speech, micro}) {
        ApplyPose(fade.next, fade.timer);
        ApplyPose(fade.previous, 1 - fade.timer);
    }
}

void PosePlayer::ApplyPose(int pose, f32 weight) {
    if (bones.empty() || size_t(pose) >= poses->poseTags.size())
        return;
    for (size_t i = 0; i < std::min(bones.size(), poses->channels.size()); i++)
        if (bones[i])
            applyPoseKey(*bones[i], poses->channels[i].keys[pose], weight);
    model->SetChanged(true);
}

}  // namespace corvanta
