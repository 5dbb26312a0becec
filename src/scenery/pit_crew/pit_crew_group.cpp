#include "scenery/pit_crew/pit_crew_group.h"

#include <cmath>

#include "render/scene/camera.h"

namespace corvanta {
namespace {

// A piece that the car hasn't got gets no copy.
template <class Instance>
void makeCopy(Instance& copy, const CarPiece<Instance>& piece, CarDrawSet& copies) {
    copy = piece.instance;
    copy.renderFlags = 0;
    if (piece.IsPresent())
        copies.instances.push_back(&copy);
}

void showCopy(CarMeshInstance& copy, bool shown) {
    copy.renderFlags = shown ? u32(CarMeshInstance::Shown) : 0;
}

// Hides the car's own piece, unless it has come off: then it stays where it is.
template <class Slot>
void hideOwn(Slot& slot, bool hidden) {
    slot.instance.renderFlags |= CarMeshInstance::Built;
    if (hidden && !slot.state->loose)
        slot.instance.renderFlags &= ~u32(CarMeshInstance::Built);
}

void carry(CarMeshInstance& copy, const CarMeshInstance& own, const Matrix& movement) {
    copy.worldMatrix = own.worldMatrix * movement;
    for (const int i : {0, 1})
        copy.auxMatrices[i] = own.auxMatrices[i] * movement;
}

// The parts that a mirrored group carries aren't mirrored themselves.
Matrix unmirrored(Matrix frame) {
    if (dot(cross(frame.r0, frame.r1), frame.r2) < 0)
        frame.r0 = -frame.r0;
    return frame;
}

}  // namespace

Matrix BlendFrames(const Matrix& from, const Matrix& to, f32 share) {
    const v4f turn = Quaternion::Slerp(Quaternion::FromMatrix(from), Quaternion::FromMatrix(to), share);
    Matrix frame = Matrix::FromQuaternion({turn * (1 / std::sqrt(dot(turn, turn) + turn.w * turn.w))});
    frame.r3 = from.r3 + (to.r3 - from.r3) * share;
    return frame;
}

void PitCrewGroup::SetTransform(const Matrix& root) {
    for (CrewModel& model : models)
        model.SetRootMatrix(root);
}

void PitCrewGroup::Seat(CrewModel& frame) { seat = frame.FirstBone() * RigidInverse(frame.Root()); }

Matrix PitCrewGroup::MovementOf(CrewModel& frame) const {
    return RigidInverse(seat * frame.Root()) * frame.FirstBone();
}

void PitCrewFuelCar::Load() { models.emplace_back(crew_track::car).LoadFrame("FuelCar"); }

void PitCrewFuelCar::AttachToCar(CarDrawSet& copies) {
    makeCopy(bodyCopy, stop.car->parts[CarModel::Body], copies);
    makeCopy(wingCopy, stop.car->parts[CarModel::RearWingPart], copies);
    Seat(models[0]);
}

void PitCrewFuelCar::UpdateNodes() {
    stop.lift = stop.holdsCar ? MovementOf(models[0]) : Matrix();
    carry(bodyCopy, stop.car->parts[CarModel::Body].instance, stop.lift);
    carry(wingCopy, stop.car->parts[CarModel::RearWingPart].instance, stop.lift);
    bodyCopy.rearLight = stop.car->parts[CarModel::Body].instance.rearLight;
}

void PitCrewFuelCar::UpdateVisibility() {
    CarPartSlot& wing = stop.car->parts[CarModel::RearWingPart];
    showCopy(bodyCopy, stop.holdsCar);
    showCopy(wingCopy, stop.holdsCar && !wing.state->loose);
    hideOwn(stop.car->parts[CarModel::Body], stop.holdsCar);
    hideOwn(wing, stop.holdsCar);
}

void PitCrewNoseTeam::Load() {
    for (const char* const track : {crew_track::noseOffMan, crew_track::noseOnMan, crew_track::noseScrewMan})
        models.emplace_back(track).LoadCrewMember();
    models.emplace_back(crew_track::oldNose).LoadFrame("NoseRemove");
    models.emplace_back(crew_track::newNose).LoadFrame("NoseAttach");
}

void PitCrewNoseTeam::AttachToCar(CarDrawSet& copies) {
    makeCopy(oldNose, stop.car->parts[CarModel::NosePart], copies);
    makeCopy(newNose, stop.car->parts[CarModel::NosePart], copies);
    makeCopy(newWing, stop.car->parts[CarModel::FrontWingPart], copies);
    hasOldNose = false;
    Seat(models[OldFrame]);
}

v4f PitCrewNoseTeam::PartPosition(CarModel::Part part) const {
    const MeshEntry* const entry = stop.car->parts[part].meshEntry;
    return entry ? v4f{entry->position.x, entry->position.y, entry->position.z, 0} : v4f{};
}

Matrix PitCrewNoseTeam::PartWorldMatrix(CarModel::Part part) const {
    Matrix place = stop.car->bodyInstanceMatrix;
    place.r3 += PartPosition(part) * place;
    return place;
}

// Until the car has arrived, the frame is the nose's middle.
Matrix PitCrewNoseTeam::NewPartMatrix(CarModel::Part part) {
    Matrix waiting = unmirrored(models[NewFrame].FirstBone());
    waiting.r3 += (PartPosition(part) - PartPosition(CarModel::NosePart)) * waiting;
    return BlendFrames(waiting, PartWorldMatrix(part) * MovementOf(models[NewFrame]), stop.settled);
}

void PitCrewNoseTeam::UpdateNodes() {
    if (!stop.sequence.noseChange) {
        newNose.worldMatrix = PartWorldMatrix(CarModel::NosePart) * stop.lift;
        newWing.worldMatrix = PartWorldMatrix(CarModel::FrontWingPart) * stop.lift;
        return;
    }
    newNose.worldMatrix = NewPartMatrix(CarModel::NosePart);
    newWing.worldMatrix = NewPartMatrix(CarModel::FrontWingPart);
    if (stop.holdsCar) {
        oldNose.worldMatrix = PartWorldMatrix(CarModel::NosePart) * MovementOf(models[OldFrame]);
        hasOldNose = stop.sequence.noseRemoved;
    }
}

void PitCrewNoseTeam::UpdateVisibility() {
    const auto show = [this](CarMeshInstance& copy, CarPartSlot& own) {
        showCopy(copy, stop.sequence.noseChange ? stop.holdsCar || !stop.carInBox
                                                : stop.holdsCar && !own.state->loose);
        hideOwn(own, stop.holdsCar);
    };
    show(newNose, stop.car->parts[CarModel::NosePart]);
    show(newWing, stop.car->parts[CarModel::FrontWingPart]);
    showCopy(oldNose, hasOldNose);
}

void PitCrewWheelTeam::Load() {
    const crew_track::Wheel& tracks = isFront(index) ? crew_track::frontWheel : crew_track::rearWheel;
    for (const char* const track : {tracks.offMan, tracks.onMan, tracks.gunMan})
        models.emplace_back(track).LoadCrewMember();
    models.emplace_back(tracks.gun).LoadTool("Drill", "Drill");
    for (const char* const track : {tracks.oldWheel, tracks.newWheel})
        models.emplace_back(track).LoadFrame("FrontWheelAttach");
}

// The copies get sharp wheels: the car is still at speed, and its own are blurred.
void PitCrewWheelTeam::AttachToCar(CarDrawSet& copies) {
    for (CarWheelInstance* const copy : {&oldWheel, &newWheel}) {
        makeCopy(*copy, stop.car->wheels[index], copies);
        copy->meshIndex = u32(copy->compound * CarMeshCatalogue::blurLevels);
        copy->alloyBlurred = false;
        copy->tyreBlend = {};
    }
    hasOldWheel = false;
    Seat(models[OldFrame]);
}

// When the car has left, the old wheel stays where it was last.
void PitCrewWheelTeam::UpdateNodes() {
    const CarWheelSlot& slot = stop.car->wheels[index];
    const Matrix& hub = slot.instance.auxMatrices[0];
    const Matrix waiting = unmirrored(models[NewFrame].FirstBone()), fitting = MovementOf(models[NewFrame]);
    newWheel.hubFrame = newWheel.auxMatrices[0] = BlendFrames(waiting, hub * fitting, stop.settled);
    newWheel.worldMatrix =
        BlendFrames(waiting, (slot.state->loose ? hub : slot.instance.worldMatrix) * fitting, stop.settled);
    if (!stop.holdsCar)
        return;
    carry(oldWheel, slot.instance, MovementOf(models[OldFrame]));
    oldWheel.hubFrame = oldWheel.auxMatrices[0];
    oldWheel.tyreBlend = slot.instance.tyreBlend;
    hasOldWheel = !slot.state->loose;
}

void PitCrewWheelTeam::UpdateVisibility() {
    showCopy(oldWheel, hasOldWheel);
    showCopy(newWheel, stop.sequence.tyres && (stop.holdsCar || !stop.carInBox));
    hideOwn(stop.car->wheels[index], stop.holdsCar);
}

}  // namespace corvanta
