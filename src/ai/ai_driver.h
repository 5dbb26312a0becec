#pragma once

#include <cmath>

#include "ai/ai_driver_state.h"
#include "ai/guide_line.h"
#include "race/car/car_logic.h"

namespace corvanta {

class RacingField;

// What a driver works out anew in each step.
struct AIWorkArea {
    const GuideLine* line = nullptr;  // the line that he follows
    const BendRecord *currentSection = nullptr, *nextSection = nullptr;
    int exitIndex = 0;           // the point where he leaves the current section
    bool exitGateAhead = false;  // his car points at the road there

    MapVector forward;  // the car's direction on the map

    // In the frame of the line at the car.
    MapVector heading;
    MapVector lineRelative;  // the car's position relative to the nearest point
    MapVector lineVelocity;
    f32 lineAcceleration = 0;  // along the line

    LateralRange edges;
    LateralRange band;             // the offsets that the car's middle may have
    LateralRange speedBand;        // the part of `band` that his speed allows
    LateralRange room;             // that the cars beside him leave at present
    LateralRange roomSoon;         // that they will leave in a moment; he aims for it
    LateralRange roomWithoutCars;  // what he would aim for if there were no cars beside him
    LateralRange extent;           // of the car's body
    f32 wake = 0;                  // how deep he is in the wake of the cars ahead, 0 to 1
    f32 distanceInLane = 0;        // m to the next car in his lane; very large without one
    bool outbrakes = false;        // he brakes late to get past a car beside his lane
    bool outbrakesPlayer = false;  // that car is a player's, who makes no room for him
    LateralGapSet gaps;
};

// The driver of one car. While a player drives it, this driver only observes and plans, so that the others
// know the car and the computer can take over at any time. RacingField runs the stages in their order.
class AIDriver : public AIDriverState, private DataComponent {
public:
    AIDriver(RacingField& owner, CarLogic& ownCar);
    ~AIDriver() override;

    void Reset();  // for a car that was put somewhere else
    void LocateAfresh() { place.line = LinePlace::unlocated; }
    bool IsLocated() const { return place.line == LineToFollow(); }

    void UpdatePosition();   // position_stage.cpp
    void UpdateRaceState();  // ai_driver.cpp
    void ScanNearbyCars();   // following.cpp
    void GapStage();         // lateral_stage.cpp
    f32 Pace() const;        // passing.cpp: his speed in bends, as a share of what his level allows
    bool IsQuickerThan(const AIDriver& other, f32 margin = 0) const;  // the margin is a share of the pace
    bool IsClearlyQuickerThan(const AIDriver& other) const;
    bool WantsPast(const AIDriver& other) const;
    bool LeavesDoorOpenTo(const AIDriver& other) const;
    bool HasToGetRound(const AIDriver& other) const;
    f32 BendSpeedShare() const;  // racing_speed_stage.cpp
    f32 PaceDeficit() const { return 1 - Pace(); }
    f32 NextBendSpeed() const;  // passing.cpp
    f32 UsualSpeed() const;
    f32 Braking() const;  // m/s2 that he expects to brake with
    void Drive();         // ai_driver.cpp: from all of the above to the controls

    const AISkill& Skill() const { return AISkill::OfLevel(skillLevel); }
    bool IsRacing() const { return !car.IsOut(); }
    bool IsOnTrack() const { return place.line == LinePlace::racingLine; }
    bool IsUnderYellow() const { return car.state.status & CarStatus::AnyYellow; }
    bool IsInTrouble() const;
    bool IsComingIn() const;       // passing.cpp
    bool IsInPitTraffic() const {  // at racing speed, where the pit line is on the road or beside it
        return place.line == RacingLine::pitLine && !car.dynamics.pitLimitRule && car.IsPresent();
    }
    bool IsInLapOne() const { return IsOnTrack() && car.state.laps == 0; }
    f32 PointsRaced() const { return f32(car.RaceDistance() * work.line->Count()); }  // below 0 on the grid
    bool IsQueueing() const { return plan.queueTime > 0; }
    bool IsObstacle() const;                     // it is out, comes backwards, or is slow without queueing
    bool MovesBackwards() const;                 // towards the cars behind it
    int PointsTo(const AIDriver& other) const {  // only if both are on the same line
        return work.line->Distance(place.nearestIndex, other.place.nearestIndex);
    }
    f32 DistanceTo(const AIDriver& other) const {
        return f32(PointsTo(other)) + other.place.lineFraction - place.lineFraction;
    }
    f32 DistanceToNextSection() const {
        return f32(std::max(work.line->Distance(place.nearestIndex, work.exitIndex), 0));
    }
    f32 OffsetFrom(const AIDriver& other) const {
        return std::abs(place.lateralOffset - other.place.lateralOffset);
    }
    f32 FollowSpeed(const AIDriver& leader) const;               // following.cpp
    bool Outbrakes(const AIDriver& player, f32 distance) const;  // guards.cpp

    CarLogic& car;
    AIWorkArea work;

private:
    void AfterLoad() override;
    void SlowForTroubles();
    f32 SectionSpeed() const;  // passing.cpp: the speed that the track allows here
    i32 LineToFollow() const { return car.IsInPitSequence() ? car.pit.RouteEntry() : LinePlace::racingLine; }
    const GuideLine::Point& NearestPoint() const { return (*work.line)[place.nearestIndex]; }

    // position_stage.cpp
    void LocateOnLine(bool afresh);
    MapVector LineFrame() const;
    void UpdateFootprint();

    // passing.cpp
    f32 OwnPace() const;  // his pace when the computer drives the car
    bool IsBeforeEndOfFirstBend() const;
    bool QueuesForTightBendBehind(const AIDriver& other) const;
    bool MeetsPitTraffic() const;
    void LearnPlayersStyle();
    bool IsTiredOf(const AIDriver& player) const;
    bool GoesForPlayer(const AIDriver& other) const;
    bool IsGettingPastPlayer() const;  // on a straight
    void WeighCarsAhead();
    bool IsInBendSoon() const;
    bool GivesWayTo(const AIDriver& other) const;
    void GiveWay();

    // lateral_stage.cpp
    LateralRange BandToPassIn() const;
    LateralRange RoomTakenBy(const AIDriver& other, LateralRange band, const LateralGapSet& gaps,
                             LateralGapSet::Code previous) const;
    bool FollowsObstacle() const;
    bool IsEvading() const;
    void LateralStage();
    bool KeepBesideNeighbours(f32& target) const;
    void FindRoom();
    void KeepToGridSide(f32& target, bool closesLane);
    bool ClosesLaneToFirstBend() const;
    void GetAwayLikePlayer();
    void GridStage();

    // following.cpp
    void UpdateCarsAheadLimit();
    f32 CarAheadLimit(const NearbyZoneRecord& record, f32 reach) const;

    // guards.cpp
    bool IsThirdBeside(const AIDriver& other) const;
    f32 SpeedToFallBackAt(const AIDriver& other) const;
    void KeepDistance();
    void KeepDistanceToPitLine();
    void KeepDistanceOnPitLine();

    // racing_speed_stage.cpp
    void RacingSpeedStage();
    void TurnRoundSlowly();

    // pit_stages.cpp
    void UpdatePitRouteSections();
    void UpdatePitLaneLimit();
    bool IsPullingOut() const;  // he has left his box, but isn't in the lane yet
    void PitSpeedStage();
    f32 PitRouteSpeeds(AISpeedRecord& record) const;
    f32 PitDistanceToPoint(int target) const;

    // steering_stage.cpp
    void RacingSteeringStage();
    void PitSteeringStage();
    void SteerToPitPath(int entry, int index, f32 fraction);
    f32 SteerThrough(MapVector first, MapVector second, f32 fullDistance) const;
    void SetSteering(f32 target);

    // pedals.cpp
    void UpdateControls();
    void ChoosePedal();
    f32 BrakeAmount() const;
    f32 GripLeftForBraking() const;
    void PublishControls();

    RacingField& field;
    const AIDriverTuning& tuning;
    const f32 skillLoss, worstDayLoss;  // shares of a lap's time, as in lap times that are made up
    const HString blockHash;
};

}  // namespace corvanta
