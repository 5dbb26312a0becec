#pragma once

#include <optional>

#include "models/cloth_flag.h"
#include "models/skin/posed_model.h"

namespace corvanta {

struct MarshalPost {
    int trackPoint = 0;  // the nearest of the racing line
    Matrix transform;    // z faces the track, and x the approaching cars; it may be a mirror image
    f32 brightness = 1;  // of the ground beside it
    bool startLine = false;
    bool hasBox = false;  // to stand on
};

enum class MarshalFlag { Chequered, Yellow, Blue, Black, Green };

struct FlagSignal {
    bool operator==(const FlagSignal&) const = default;

    MarshalFlag flag;
    bool waved = false;
};

// A marshal with his flag and his box.
class MarshalFigure {
public:
    enum Animation { Idle, Steady, Wave, Down };

    explicit MarshalFigure(bool wearsShades);

    void MoveTo(int postIndex, const MarshalPost& place);  // he starts idle there
    void Refresh(const MarshalPost& place, v4f eye);       // two frames' worth of his movement

    bool IsReadyForSignal() const;                // his movement is about to end
    void Signal(std::optional<FlagSignal> call);  // he lowers one flag before he takes another
    std::optional<MarshalFlag> ShownFlag() const;

    bool IsInView() { return body.IsVisible() >= 0; }
    void DrawBody(const MarshalPost& place);
    void DrawCloth() const { cloth.Draw(); }

    int post = 0;
    int awayCount = 0;           // checks in a row that found him out of sight or too far away
    int viewIndex = 0;           // of the last view that found him near
    bool needsPlacement = true;  // he hasn't been refreshed at this post yet

private:
    void PlayAnimation(Animation next);
    bool IsFlagDown() const { return animation == Idle || animation == Down; }

    AnimatedModel body, box;
    ClothFlag cloth;
    MarshalFlag flag = MarshalFlag::Chequered;
    Animation animation = Idle;
};

}  // namespace corvanta
