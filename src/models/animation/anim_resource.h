#pragma once

#include <array>

#include "core/streams/stored_values.h"
#include "models/animation/packed_quat.h"
#include "models/skin/skeleton.h"

namespace corvanta {

// A player's place in a channel: the two keys around it, unpacked.
struct ChannelState {
    QuatBone* bone = nullptr;  // null when the skeleton lacks it
    i32 cursor = 0;            // index of the first key
    f32 t0 = 0, t1 = 0, invSpan = 0;
    v4f rotation0, rotationDelta, translation0, translationDelta, scale0, scaleDelta;
};

// The keys of one bone, for any of its rotation, translation and scale. Whatever has no keys stays at rest.
class AnimChannel {
public:
    static constexpr f32 keysPerSecond = 60;
    static constexpr f32 translationUnit = 0.001f;

    void Read(ValueReader& file);

    void Reset(ChannelState& state) const;  // after a change of the state's cursor
    // Before the first key and after the last one, that key holds. The weight scales the height only.
    void Evaluate(ChannelState& state, f32 weight, f32 time) const;

    HString nameHash = noName;

private:
    f32 keyTime(int key) const { return f32(frames[key]) * (1 / keysPerSecond); }
    void seek(ChannelState& state, f32 time) const;

    Quaternion restRotation = noRotation;
    v4f restTranslation{0, 0, 0, 1};
    bool isConstant = true;  // without any keys; then the bone's scale is left alone
    std::vector<u16> frames;
    std::vector<PackedQuat> rotations;  // each of the three has a value for every frame, or none
    std::vector<std::array<i16, 3>> translations;
    std::vector<std::array<u8, 3>> scales;
};

// An ".anim" file.
class AnimResource : public SkinResource {
public:
    void Load(StringRef path);  // a file that can't be read gives no channels and no length

    String name;     // between the path's last backslash and ".anim"
    f32 length = 0;  // seconds
    std::vector<AnimChannel> channels;
};

}  // namespace corvanta
