#pragma once

#include <array>

#include "core/maths/matrix.h"
#include "effects/roster.h"

namespace corvanta {

class PrimStream;

// A thin trail of mist from a tip of the rear wing: two crossed ribbons through the last few places of the
// tip.
class VortexStream : public Listed<VortexStream> {
public:
    struct Air {
        f32 speed = 0;  // of the car, m/s
        bool skidding = false;
        f32 rainLevel = 0;
        bool closeUp = false;  // a view rides with the car
    };

    static constexpr int maxPoints = 7;
    static constexpr int maxVertices = 8 * maxPoints;

    // The tip in the body's frame; `outwards` is -1 for the left one and 1 for the right.
    VortexStream(v4f tip, f32 outwards);

    void Feed(const Matrix& body, const Air& air);  // once a frame
    void End();

    int Opacity(f32 depth) const;  // of the head, 0 to 13 of 128, at `depth` metres from the eye
    void Write(PrimStream& strips, f32 depth) const;

    bool active = false;
    v4f position;  // of the tip, in the world

private:
    static constexpr int fullLife = 100;

    void AddPoint(const Matrix& body, f32 strength);

    const v4f source, side;
    int life = 0;                       // frames until it ends
    f32 phase = 0;                      // of the texture
    f32 alpha = 0;                      // -1 to 1
    f32 width = 0;                      // m from the tip to the first point
    v4f velocity, previousVelocity;     // where the air swirls to
    std::array<v4f, maxPoints> points;  // the newest first; w is its alpha
    int count = 0;
};

}  // namespace corvanta
