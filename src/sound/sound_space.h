#pragma once

#include "core/maths/matrix.h"
#include "sound/sound_client.h"

// Where voices sound and where they are heard, in metres and metres a second. Numbers that aren't finite
// count as 0.
namespace corvanta {

class SoundEmitter3D {
public:
    SoundEmitter3D(int voiceCount, f32 minimum, f32 maximum);
    ~SoundEmitter3D();
    SoundEmitter3D(const SoundEmitter3D&) = delete;
    SoundEmitter3D& operator=(const SoundEmitter3D&) = delete;

    void setPosition(v4f position);
    void setVelocity(v4f velocity);
    // At full level up to the minimum, silent beyond the maximum.
    void setDistances(f32 minimum, f32 maximum);
    void commit();  // position, velocity and distances take effect together

    const i32 id;

private:
    f32 minDistance, maxDistance;
};

// A listener hears nothing until it is enabled.
class SoundListener {
public:
    SoundListener();
    ~SoundListener();
    SoundListener(const SoundListener&) = delete;
    SoundListener& operator=(const SoundListener&) = delete;

    void setEnabled(bool enabled);
    void setPosition(v4f position);
    void setVelocity(v4f velocity);
    void setOrientation(const Matrix& axes);  // row 0 points to the right, row 2 forward

    const i32 id;
};

}  // namespace corvanta
