#include "cameras/cinematic/shot_keys.h"

#include "cameras/cinematic/cinematic_director.h"
#include "cars/car_model.h"
#include "core/streams/stored_values.h"
#include "models/skin/posed_model.h"

namespace corvanta {

bool AttachCar::IsValid(const FunkyShot& shot) const { return shot.camera.targetCar; }

Matrix AttachCar::GetMatrix(const FunkyShot& shot) const {
    return shot.camera.targetCar ? shot.camera.targetCar->bodyMatrix : Matrix();
}

Matrix AttachSpline::GetMatrix(const FunkyShot& shot) const {
    Matrix place;
    if (path) {
        v4f point = path->Evaluate(path->length * shot.Fraction());
        point.w = 1;
        place.r3 = path->local ? point * shot.camera.director.GetFrame() : point;
    }
    return place;
}

bool AttachModel::IsValid(const FunkyShot& shot) const {
    const AnimatedModel* const model = shot.camera.director.GetModel(index);
    return model && model->HasBone(bone);
}

Matrix AttachModel::GetMatrix(const FunkyShot& shot) const {
    AnimatedModel* const model = shot.camera.director.GetModel(index);
    if (!model)
        return {};
    model->EnsurePose();
    const Matrix* const found = model->GetBoneMatrix(bone);
    return found ? *found : model->matrices.front();
}

// A relative key limits only the shot that is running, not one that has yet to begin.
bool RangeTime::IsActive(const FunkyShot& shot) const {
    if (absolute)
        return start <= shot.camera.Time() && shot.camera.Time() <= end;
    return !shot.IsCurrent() || (shot.camera.TimeInShot() >= 0 && shot.camera.TimeInShot() < end);
}

f32 RangeTime::TimeRemaining(const FunkyShot& shot) const {
    return end - (absolute ? shot.camera.Time() : shot.IsCurrent() ? shot.camera.TimeInShot() : 0);
}

f32 RangeTime::Fraction(const FunkyShot& shot) const {
    const f32 length = absolute ? end - start : end;
    return length == 0 ? 0 : (absolute ? shot.camera.Time() - start : shot.camera.TimeInShot()) / length;
}

String RangeTime::Describe() const {
    return {"RangeTime ", absolute ? String(dec(start, 2), " - ") : String(), dec(end, 2)};
}

std::unique_ptr<AttachKey> ReadAttachKey(const CinematicDirector& director, ValueReader& file) {
    const HString type = file.get<HString>();
    file.get<i32>();  // its version
    if (type == StringRef("Car").hash())
        return std::make_unique<AttachCar>();
    if (type == StringRef("Spline").hash())
        return std::make_unique<AttachSpline>(director.FindPath(file.get<HString>()));
    if (type == StringRef("Model").hash()) {
        const i32 index = file.get<i32>();
        return std::make_unique<AttachModel>(index, file.get<HString>());
    }
    file.damaged = true;
    return nullptr;
}

RangeTime ReadTimeKey(ValueReader& file) {
    constexpr i32 firstVersionWithRelativeKeys = 101;
    const HString type = file.get<HString>();
    file.damaged |= type != StringRef("Time").hash();
    const i32 version = file.get<i32>();
    RangeTime key;
    key.start = finiteOrZero(file.get<f32>());
    key.end = finiteOrZero(file.get<f32>());
    key.absolute = version < firstVersionWithRelativeKeys || file.get<i32>() != 0;
    return key;
}

}  // namespace corvanta
