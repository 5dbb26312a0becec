#include "ai/ai_incident_decision.h"

#include "ai/ai_driver_tuning.h"
#include "physics/car/car_dynamics_state.h"
#include "race/car/car_logic_state.h"

namespace corvanta {

void AIIncidentDecision::Update(const Troubles& troubles) {
    constexpr u32 wings = Nose | FrontWing | RearWing;
    constexpr u32 flags = CarStatus::Black | CarStatus::AnyBlue | CarStatus::AnyYellow | CarStatus::Green;
    const bool isWrecked = state == Stopped || (state == WheelLost && troubles.isOutOrOffRoad);
    const bool isDamaged = troubles.missingParts & (Wheels | wings | Suspensions);
    const bool isFlagged = troubles.status & flags;
    if (!isWrecked && !isDamaged && !isFlagged && !troubles.raceIsOver) {
        *this = {};
        return;
    }

    SetLevel(Wrecked, isWrecked);
    SetLevel(Damaged, isDamaged);
    SetLevel(Flagged, isFlagged);
    SetLevel(Finished, troubles.raceIsOver);

    const std::pair<bool, State> requests[] = {
        {troubles.missingParts & Wheels, WheelLost},
        {troubles.missingParts & wings, WingLost},
        {troubles.missingParts & Suspensions, SuspensionBroken},
        {troubles.status & CarStatus::Black, BlackFlag},
        {troubles.status & CarStatus::AnyBlue, BlueFlag},
        {troubles.status & CarStatus::AnyYellow, YellowFlag},
        {troubles.raceIsOver, RaceOver},
        {isWrecked, Stopped},
    };
    for (const auto& [holds, wanted] : requests)
        if (holds)
            Request(wanted);
}

void AIIncidentDecision::SetLevel(Level which, bool isRaised) {
    constexpr State defaultOfLevel[] = {Stopped, WingLost, BlackFlag, RaceOver, Idle};
    if (!isRaised) {
        if (level == which)
            level = Level(which + 1);
        state = defaultOfLevel[which + 1];
    } else if (level >= which) {
        level = which;
        state = defaultOfLevel[which];
    }
}

// Granted unless something more urgent is the matter.
void AIIncidentDecision::Request(State wanted) {
    constexpr u32 side = SideNegative | SidePositive;
    constexpr u32 limping = Ease | CapByTraffic, givingWay = limping | Aside | StayOnTrack | NoGapTarget;
    static constexpr struct {
        Level level;
        u32 sets, keeps;
    } states[] = {
        {Wrecked, Stop | BandUnlimited | NoGapTarget, 0},
        {Damaged, Slow | CapByTraffic | Aside | BandUnlimited | NoGapTarget, Stop | side},
        {Damaged, limping, Stop},
        {Damaged, limping, Stop},
        {Flagged, givingWay, Stop | side},
        {Flagged, givingWay, Stop | side},
        {Flagged, limping, Stop},  // he still finds a way round the obstruction
        {Finished, givingWay, Stop | side},
    };
    if (level < states[wanted].level || state < wanted)
        return;
    state = wanted;
    conduct = (conduct & states[wanted].keeps) | states[wanted].sets;
}

f32 AIIncidentDecision::CapSpeed(f32 limit, f32 speed, f32 trafficSpeed) const {
    constexpr f32 slowBy = 9, slowTo = 10, easeBy = 4.5f, easeTo = 40;  // m/s
    f32 cap = AISkill().topSpeed;
    if (Has(Stop))
        cap = std::min(0.0f, limit);
    else if (Has(Slow))
        cap = std::min(std::max(speed - slowBy, slowTo), limit);
    else if (Has(Ease))
        cap = std::min(std::max(speed - easeBy, easeTo), limit);
    return Has(CapByTraffic) ? std::min(cap, trafficSpeed) : cap;
}

f32 AIIncidentDecision::PullAside(int slot, f32 lateral, LateralRange edges) {
    constexpr f32 offTheRoad = 2.7f;
    if (!Has(SideNegative | SidePositive)) {
        const bool toTheRight = slot != 0 ? slot > 0 : edges.positive - lateral >= lateral - edges.negative;
        conduct |= toTheRight ? SidePositive : SideNegative;
    }
    const f32 beyond = Has(StayOnTrack) ? -AIDriverTuning::halfWidth : offTheRoad;
    return Has(SideNegative) ? edges.negative - beyond : edges.positive + beyond;
}

}  // namespace corvanta
