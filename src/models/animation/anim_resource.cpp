#include "models/animation/anim_resource.h"

#include "models/skin/skin_file.h"

namespace corvanta {

namespace {

constexpr f32 leastKeyScale = 0.2f, keyScaleStep = 0.0140625f, keyScaleSteps = 71.111115f;  // steps in 1

template <class T, class Quantise>
std::array<T, 3> readQuantised(ValueReader& file, Quantise quantise) {
    std::array<T, 3> packed;
    for (T& part : packed)
        part = T(platform::truncToInt(quantise(file.get<f32>())));
    return packed;
}

template <class T>
v4f unpackKey(const std::array<T, 3>& key, f32 step, f32 least) {
    return {f32(key[0]) * step + least, f32(key[1]) * step + least, f32(key[2]) * step + least, 1};
}

f32 squaredNorm(v4f q) { return dot(q, q) + q.w * q.w; }

}  // namespace

void AnimChannel::Read(ValueReader& file) {
    constexpr i32 versionWithScale = 101;
    nameHash = BoneHash(ReadName(file));
    const i32 version = file.get<i32>();
    const u32 keys = file.get<u32>();
    const bool moves = file.get<i32>() != 0, turns = file.get<i32>() != 0;
    const bool grows = version >= versionWithScale && file.get<i32>() != 0;
    restTranslation = file.get<v4f>();
    restTranslation.w = 1;
    restRotation = file.get<Quaternion>();

    isConstant = !moves && !turns && !grows;
    for (u32 key = 0; key < keys && !isConstant && !file.damaged; key++) {
        frames.push_back(u16(platform::truncToInt(file.get<f32>() * keysPerSecond)));
        if (turns)
            rotations.push_back(PackedQuat::Pack(file.get<Quaternion>()));
        if (moves)
            translations.push_back(readQuantised<i16>(file, [](f32 x) { return x / translationUnit; }));
        if (grows)
            scales.push_back(
                readQuantised<u8>(file, [](f32 x) { return (x - leastKeyScale) * keyScaleSteps; }));
    }
}

void AnimChannel::Reset(ChannelState& state) const {
    state = {state.bone, state.cursor, 0, 0, 0, restRotation, {}, restTranslation, {}, {1, 1, 1, 1}, {}};
    if (frames.empty())
        return;
    const int first = state.cursor, second = std::min(first + 1, int(frames.size()) - 1);
    state.t0 = keyTime(first);
    state.t1 = keyTime(second);
    state.invSpan = state.t1 > state.t0 ? 1 / (state.t1 - state.t0) : 0;
    if (!rotations.empty()) {
        const v4f q0 = rotations[first].Unpack(), q1 = rotations[second].Unpack();
        state.rotation0 = squaredNorm(q1 + q0) < squaredNorm(q1 - q0) ? -q0 : q0;  // the shorter arc
        state.rotationDelta = q1 - state.rotation0;
    }
    if (!translations.empty()) {
        state.translation0 = unpackKey(translations[first], translationUnit, 0);
        state.translationDelta = unpackKey(translations[second], translationUnit, 0) - state.translation0;
    }
    if (!scales.empty()) {
        state.scale0 = unpackKey(scales[first], keyScaleStep, leastKeyScale);
        state.scaleDelta = unpackKey(scales[second], keyScaleStep, leastKeyScale) - state.scale0;
    }
}

// Searches from the last place: in steady play that is one step at most.
void AnimChannel::seek(ChannelState& state, f32 time) const {
    int cursor = state.cursor;
    while (cursor > 0 && time < keyTime(cursor))
        cursor--;
    while (cursor + 2 < int(frames.size()) && keyTime(cursor + 1) < time)
        cursor++;
    if (std::exchange(state.cursor, cursor) != cursor)
        Reset(state);
}

void AnimChannel::Evaluate(ChannelState& state, f32 weight, f32 time) const {
    if (!state.bone)
        return;
    if (time < state.t0 || time > state.t1)
        seek(state, time);
    const f32 u = (std::min(std::max(time, state.t0), state.t1) - state.t0) * state.invSpan;

    QuatBone& bone = *state.bone;
    bone.rotation = {state.rotation0 + state.rotationDelta * u};
    bone.translation = state.translation0 + state.translationDelta * u;
    if (!translations.empty())
        bone.translation.y *= weight;
    if (!isConstant)
        bone.scale = state.scale0 + state.scaleDelta * u;
}

void AnimResource::Load(StringRef path) {
    constexpr size_t leastChannelBytes = 1 + 4 * sizeof(i32) + 2 * sizeof(v4f);
    name = path.afterLast("\\").beforeLast(".anim");
    const bool isSound = ReadSkinFile(path, [this](ValueReader& file) {
        file.get<i32>();
        length = file.get<f32>();
        channels.resize(file.count(leastChannelBytes));
        for (AnimChannel& channel : channels)
            channel.Read(file);
    });
    if (!isSound) {
        length = 0;
        channels.clear();
    }
}

}  // namespace corvanta
