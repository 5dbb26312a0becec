#include "ai/ai_driver.h"
#include "ai/racing_field.h"

namespace corvanta {
namespace {

// The share that the track's bend speeds lose on a fully wet road. The AI's tyres don't feel the water.
constexpr f32 lossInTheWet = 0.2f;

// Close behind another car there is less downforce. The faster the bend, the more that matters.
f32 gripInWake(f32 wake, f32 speed) {
    constexpr f32 mostLoss = 0.125f, halfwaySpeed = 63;  // halfwaySpeed in m/s
    const f32 byDownforce = speed * speed / (speed * speed + halfwaySpeed * halfwaySpeed);
    return 1 - mostLoss * wake * byDownforce;
}

// At `halfwaySpeed` the front wing provides half of the front wheels' grip. Without it the car runs wide.
f32 speedWithoutFrontWing(f32 speed) {
    constexpr f32 halfwaySpeed = 62;  // m/s
    return speed / std::sqrt(1 + speed * speed / (halfwaySpeed * halfwaySpeed));
}

// The racing line uses the full width of the road to make a bend wider. A driver beside another car can't do
// that, and has to turn as tightly as the edges of the road. Returns a share of the line's speed.
f32 speedInOwnLane(const BendRecord& section) {
    constexpr f32 least = 0.7f;
    if (section.speeds[BendRecord::firstSimulationSpeed] >= BendRecord::flatOutSpeed)
        return 1;
    const f32 edges = (std::abs(section.inner.radius) + std::abs(section.outer.radius)) / 2;
    return std::clamp(std::sqrt(edges / std::max(std::abs(section.own.radius), 1.0f)), least, 1.0f);
}

// Plans a driver's speed for one step, at any offset: either with his own skill and flaws, or as the best
// driver would.
class SpeedPlanner {
public:
    enum Standard { OwnSkill, FullSkill };

    SpeedPlanner(const AIDriver& planning, const AIDriverTuning& tuning, Standard planningStandard)
        : driver(planning),
          work(planning.work),
          standard(planningStandard),
          skill(standard == OwnSkill ? planning.Skill() : AISkill()),
          deceleration(work.outbrakesPlayer   ? tuning.latestBraking * tuning.braking
                       : work.outbrakes       ? outbraking * tuning.braking
                       : standard == OwnSkill ? -planning.Braking()
                                              : tuning.braking),
          brakingMargin(work.outbrakes ? 0 : Flaw(AIDriverVariability::BrakingMargin)),
          sectionSpeeds(SpeedsOf(*work.currentSection, tuning)),
          nextSpeeds(SpeedsOf(*work.nextSection, tuning)) {}

    // The car's position in its section, which is the same for both standards.
    struct Approach {
        f32 lateral;
        f32 pointsToExit;
        AISpeedRecord record;
    };
    static Approach Measure(const AIDriver& driver, f32 lateral);

    AISpeedRecord PlanSpeed(const Approach& approach) const {
        AISpeedRecord record = approach.record;
        SectionSpeeds(record, approach.lateral);
        record.nextFaster = driver.motion.forwardSpeed < record.nextSectionSpeed;
        BrakeTest(record, approach.pointsToExit);
        record.ComputeSpeedBounds(work.exitGateAhead, skill.minimumSpeed, skill.topSpeed);
        if (standard == OwnSkill && !record.braking)
            HoldBendSpeed(record, approach.lateral);
        return record;
    }

    // What the previous step's plan would give at another offset.
    f32 SpeedAt(f32 lateral) const {
        AISpeedRecord record{driver.plan.progress};
        SectionSpeeds(record, lateral);
        record.ComputeSpeedBounds(work.exitGateAhead, skill.minimumSpeed, skill.topSpeed);
        return record.planSpeed;
    }

    static LateralValues TrackSpeeds(const BendRecord& section, const AIDriverTuning& tuning) {
        const f32* const speeds = section.speeds + (tuning.arcade ? 0 : BendRecord::firstSimulationSpeed);
        return {speeds[0], speeds[1], speeds[2]};
    }

private:
    static constexpr f32 outbraking = 1.1f;  // times the usual deceleration

    f32 Flaw(AIDriverVariability::Channel channel) const {
        return standard == OwnSkill ? driver.variability[channel] : 0;
    }

    // The speed on the line is always a little higher than at the edges.
    LateralValues SpeedsOf(const BendRecord& section, const AIDriverTuning& tuning) const {
        const f32 grip = driver.BendSpeedShare();
        const f32 pace = standard == OwnSkill ? driver.Pace() : 1;
        const f32 caution = Flaw(AIDriverVariability::BendSpeed);
        const bool hasFrontWing = driver.car.dynamics.telemetry.Has(Nose | FrontWing);
        const auto dare = [&](f32 speed) {
            if (speed >= tuning.flatOutSpeed)
                return skill.Scale(speed);
            const f32 possible = hasFrontWing ? speed : speedWithoutFrontWing(speed);
            return skill.Scale(possible * grip * pace * gripInWake(work.wake, speed) - caution);
        };
        const LateralValues track = TrackSpeeds(section, tuning);
        const bool isAbreast = standard == OwnSkill && !driver.traffic.IsNobodyAlongside();
        const f32 centre = dare(track.centre) * (isAbreast ? speedInOwnLane(section) : 1);
        const f32 fastestSide = centre - 0.0001f;
        return {centre, std::min(dare(track.positive), fastestSide),
                std::min(dare(track.negative), fastestSide)};
    }

    void SectionSpeeds(AISpeedRecord& record, f32 lateral) const {
        constexpr f32 margin = AIDriverTuning::lateralMargin, minimumBendSpeed = 5;
        const LateralRange band{std::min(work.band.negative, -margin), std::max(work.band.positive, margin)};
        const f32 share = std::abs(lateral) <= margin ? 0 : NormaliseBySign(band, lateral);
        record.sectionSpeed = std::max(minimumBendSpeed, LateralLerp(sectionSpeeds, share));
        record.nextSectionSpeed = std::max(minimumBendSpeed, LateralLerp(nextSpeeds, share));
    }

    // Only for a driver on the racing line does the road open up towards the exit of a bend. Beside the line,
    // or far from the offset that he aims for, he keeps the bend's speed to its end.
    void HoldBendSpeed(AISpeedRecord& record, f32 lateral) const {
        constexpr f32 nearLine = 0.9f, farFromLine = 3.9f, nearAim = 0.7f, farFromAim = 2.2f;  // m
        const auto share = [](f32 offset, f32 none, f32 all) {
            return std::clamp((offset - none) / (all - none), 0.0f, 1.0f);
        };
        const f32 fromAim = std::abs(driver.place.lateralOffset - driver.lane.lateralTarget);
        const f32 held =
            std::max(share(std::abs(lateral), nearLine, farFromLine), share(fromAim, nearAim, farFromAim));
        record.planSpeed -= held * std::max(record.planSpeed - record.sectionSpeed, 0.0f);
    }

    // How much earlier a driver brakes behind a car in his lane, in metres. Two cars that pass each point at
    // the same speed close up as they slow down, so he makes sure that some distance is left at the next
    // section's speed.
    f32 EarlierInLane(f32 nextSpeed) const {
        constexpr f32 headway = 2, mostEarlier = 15;  // m
        const f32 share = nextSpeed / std::max(driver.motion.forwardSpeed, 1.0f);
        if (standard != OwnSkill || share >= 1)
            return 0;
        const f32 missing = AIDriverTuning::carLength + headway - work.distanceInLane * share;
        return std::clamp(missing / (1 - share), 0.0f, mostEarlier);
    }

    void BrakeTest(AISpeedRecord& record, f32 pointsToExit) const {
        const Kinematics& motion = driver.motion;
        if (record.brakedForSection == work.currentSection->number) {
            record.braking = false;
            record.brakedForSection = work.nextSection->number;
        } else if (pointsToExit - driver.place.lineFraction - brakingMargin -
                       EarlierInLane(record.nextSectionSpeed) <
                   record.BrakingDistance(motion.forwardSpeed, motion.forwardAcceleration, deceleration)) {
            record.BrakeFor(work.nextSection->number);
        }
    }

    const AIDriver& driver;
    const AIWorkArea& work;
    const Standard standard;
    const AISkill skill;
    const f32 deceleration, brakingMargin;
    const LateralValues sectionSpeeds, nextSpeeds;
};

SpeedPlanner::Approach SpeedPlanner::Measure(const AIDriver& driver, f32 lateral) {
    const GuideLine& line = *driver.work.line;
    const BendRecord& section = *driver.work.currentSection;
    const int index = driver.place.nearestIndex;
    const GuideLine::Point &here = line[index], &exit = line[section.own.end];
    const f32 share = NormaliseBySign(here.edges, lateral);

    const LateralValues distances{f32(line.Distance(index, section.own.end)),
                                  f32(line.Distance(here.positiveIndex, exit.positiveIndex)),
                                  f32(line.Distance(here.negativeIndex, exit.negativeIndex))};
    const int pointsToExit = std::max(RoundInward(LateralLerp(distances, share)), 0);
    const int lookAhead = RoundInward(LateralLerp(here.lookAhead, share));
    AISpeedRecord record{driver.plan.progress};
    record.MeasureSectionDistance(
        pointsToExit, lookAhead, section.own.span,
        LateralLerp({section.own.span, section.inner.span, section.outer.span}, share));

    const int entry = section.own.start;
    const int brakingPoint = line.Advance(entry, RoundInward(LateralLerp(line[entry].lookAhead, share)));
    const int aim = line.Advance(index, std::min(lookAhead, int(here.lookAhead.centre)));
    record.pastBrakingPoint = line.Distance(index, brakingPoint) < 1;
    record.lookAheadPastExit = line.Distance(aim, section.own.end) < 0;
    return {lateral, f32(pointsToExit), record};
}

// The share of one side of the band that the driver can use: all of it at the speed that its edge allows,
// none at the speed that only the line allows.
f32 usableShare(f32 atLine, f32 atEdge, f32 speed, bool isUnlimited) {
    constexpr f32 farOffTheRoad = 1000;
    if (atLine == atEdge)
        return speed < atLine;
    return std::clamp((atLine - speed) / (atLine - atEdge), 0.0f, isUnlimited ? farOffTheRoad : 1);
}

}  // namespace

// As a share of the speed on a dry road with new tyres.
f32 AIDriver::BendSpeedShare() const {
    const f32 inTheWet = 1 - lossInTheWet * car.world.weather.state.wetlevel;
    return inTheWet * std::sqrt(car.dynamics.WornGrip());
}

// The driver plans for his present offset and for the one that he aims for, and takes the slower speed.
void AIDriver::RacingSpeedStage() {
    const SpeedPlanner own(*this, tuning, SpeedPlanner::OwnSkill);
    const SpeedPlanner::Approach here = SpeedPlanner::Measure(*this, place.lateralOffset);
    AISpeedRecord record = own.PlanSpeed(here);

    if (car.IsAutoDriven()) {
        const f32 wanted = lane.lateralTarget + variability[AIDriverVariability::Lateral];
        const f32 atTarget = own.PlanSpeed(SpeedPlanner::Measure(*this, wanted)).planSpeed;
        const bool targetIsSlower = atTarget < record.planSpeed;
        record.planSpeed = std::min(record.planSpeed, atTarget);

        const SpeedPlanner best(*this, tuning, SpeedPlanner::FullSkill);
        const f32 possible =
            best.PlanSpeed(targetIsSlower ? SpeedPlanner::Measure(*this, lane.lateralTarget) : here)
                .planSpeed;
        const f32 speed = std::min(possible, motion.forwardSpeed);
        const f32 atLine = best.PlanSpeed(SpeedPlanner::Measure(*this, 0)).planSpeed;
        const auto share = [&](f32 edge) {
            return usableShare(atLine, best.SpeedAt(edge), speed, decision.IsBandUnlimited());
        };
        if (!record.braking)  // not while he brakes for a bend that he hasn't reached yet
            work.speedBand = {work.band.negative * share(work.edges.negative),
                              work.band.positive * share(work.edges.positive)};
    }

    plan.sectionSpeed = record.sectionSpeed;
    plan.nextSectionSpeed = record.nextSectionSpeed;
    plan.progress = record;
    plan.targetSpeed = record.planSpeed;
    plan.nextCentreSpeed = SpeedPlanner::TrackSpeeds(*work.nextSection, tuning).centre;
}

// After a spin the driver turns round at walking pace. If the road is too narrow for that, he soon counts as
// stuck.
void AIDriver::TurnRoundSlowly() {
    constexpr f32 alongTheLine = 0.7f;  // cosine of the angle between car and line
    constexpr f32 walk = 4.5f;          // m/s
    if (work.heading.z < alongTheLine)
        plan.targetSpeed = std::min(plan.targetSpeed, walk);
}

}  // namespace corvanta
