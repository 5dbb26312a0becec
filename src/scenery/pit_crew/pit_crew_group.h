#pragma once

#include <deque>

#include "cars/car_model.h"
#include "scenery/pit_crew/crew_model.h"
#include "scenery/pit_crew/crew_script.h"

namespace corvanta {

// The state of a stop, for the crew's groups and overlays.
struct PitStop {
    CarModel* car = nullptr;  // null between stops
    PitCrewSequence sequence;
    bool carInBox = false;  // it has come to rest there; it may have left again
    bool holdsCar = false;  // copies stand in for its parts
    f32 settled = 0;        // 0 while the crew stands at the box's marks, 1 once it has moved up to the car
    Matrix lift;            // how the jacks move the car, in the world
};

Matrix BlendFrames(const Matrix& from, const Matrix& to, f32 share);  // neither may be mirrored

// People and frames that work at one point of the car. While the crew holds the car, a group hides the parts
// there and carries copies of them. A copy moves as its frame has moved since the start of the stop, so it
// appears and disappears exactly where the car has the part.
class PitCrewGroup {
public:
    explicit PitCrewGroup(PitStop& crewStop) : stop(crewStop) {}
    virtual ~PitCrewGroup() = default;

    virtual void Load() = 0;
    void SetTransform(const Matrix& root);

    // Called at the start of a stop, with the frames in their first pose. Adds the group's copies to the set.
    virtual void AttachToCar(CarDrawSet& copies) = 0;
    virtual void UpdateNodes() = 0;
    virtual void UpdateVisibility() = 0;

    std::deque<CrewModel> models;

protected:
    void Seat(CrewModel& frame);                // its present place is where the part sits on the car
    Matrix MovementOf(CrewModel& frame) const;  // from that place, in the world

    PitStop& stop;

private:
    Matrix seat;  // in the group's space
};

// The jacks' work: it carries body and rear wing.
class PitCrewFuelCar final : public PitCrewGroup {
public:
    using PitCrewGroup::PitCrewGroup;

    void Load() override;
    void AttachToCar(CarDrawSet& copies) override;
    void UpdateNodes() override;  // must come first: it sets the stop's lift
    void UpdateVisibility() override;

private:
    CarMeshInstance bodyCopy, wingCopy;
};

// Changes nose and front wing, or lets them rise with the car.
class PitCrewNoseTeam final : public PitCrewGroup {
public:
    using PitCrewGroup::PitCrewGroup;

    void Load() override;
    void AttachToCar(CarDrawSet& copies) override;
    void UpdateNodes() override;
    void UpdateVisibility() override;

private:
    enum Member { OffMan, OnMan, ScrewMan, OldFrame, NewFrame };

    v4f PartPosition(CarModel::Part part) const;        // in the body's mesh
    Matrix PartWorldMatrix(CarModel::Part part) const;  // where the part is on the car, or would be
    Matrix NewPartMatrix(CarModel::Part part);

    CarMeshInstance oldNose, newNose, newWing;
    bool hasOldNose = false;
};

class PitCrewWheelTeam final : public PitCrewGroup {
public:
    PitCrewWheelTeam(PitStop& crewStop, int wheel) : PitCrewGroup(crewStop), index(wheel) {}

    void Load() override;
    void AttachToCar(CarDrawSet& copies) override;
    void UpdateNodes() override;
    void UpdateVisibility() override;

private:
    enum Member { OffMan, OnMan, GunMan, Gun, OldFrame, NewFrame };

    const int index;  // among the car's wheels
    CarWheelInstance oldWheel, newWheel;
    bool hasOldWheel = false;
};

}  // namespace corvanta
