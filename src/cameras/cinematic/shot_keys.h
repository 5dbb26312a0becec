#pragma once

#include <memory>

#include "core/maths/matrix.h"
#include "core/text/string.h"

// The keys of a scripted shot: where it stands, what it looks at, and when it may run.

namespace corvanta {

class CinematicDirector;
class FunkyShot;
class SplinePath;
class ValueReader;

// A place in the world.
class AttachKey {
public:
    virtual ~AttachKey() = default;

    virtual bool IsValid(const FunkyShot&) const { return true; }
    virtual Matrix GetMatrix(const FunkyShot& shot) const = 0;
    virtual String Describe() const { return {}; }
};

// The camera's car.
class AttachCar : public AttachKey {
public:
    bool IsValid(const FunkyShot& shot) const override;
    Matrix GetMatrix(const FunkyShot& shot) const override;
    String Describe() const override { return "AttachCar"; }
};

// Goes along a path while the shot's first time key runs. Without a path it stays at the origin.
class AttachSpline : public AttachKey {
public:
    explicit AttachSpline(const SplinePath* boundPath) : path(boundPath) {}

    Matrix GetMatrix(const FunkyShot& shot) const override;

private:
    const SplinePath* const path;
};

// A bone of one of the director's models.
class AttachModel : public AttachKey {
public:
    AttachModel(i32 modelIndex, HString boneName) : index(modelIndex), bone(boneName) {}

    bool IsValid(const FunkyShot& shot) const override;
    Matrix GetMatrix(const FunkyShot& shot) const override;
    String Describe() const override { return {"AttachModel ", dec(index)}; }

private:
    const i32 index;
    const HString bone;
};

// When a shot may run, in seconds: a stretch of the director's time, or a length from the shot's beginning.
struct RangeTime {
    bool IsActive(const FunkyShot& shot) const;
    f32 TimeRemaining(const FunkyShot& shot) const;
    f32 Fraction(const FunkyShot& shot) const;  // 0 at its start and 1 at its end; 0 without a length
    String Describe() const;

    f32 start = 0;  // only of an absolute key
    f32 end = 10;
    bool absolute = true;
};

// Records carry no length, so a key of unknown type damages the file.
std::unique_ptr<AttachKey> ReadAttachKey(const CinematicDirector& director, ValueReader& file);
RangeTime ReadTimeKey(ValueReader& file);

}  // namespace corvanta
