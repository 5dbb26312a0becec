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

    constexpr u32 side = SideNegative | SidePositive;
    constexpr u32 limping = Ease | CapByTraffic, givingWay = limping | Aside | StayOnTrack | NoGapTarget;
    constexpr u32 offTheRoad = Slow | CapByTraffic | Aside | BandUnlimited | NoGapTarget;
    const Request requests[] = {
        {troubles.missingParts & Wheels, WheelLost, Damaged, offTheRoad, Stop | side},
        {troubles.missingParts & wings, WingLost, Damaged, limping, Stop},
        {troubles.missingParts & Suspensions, SuspensionBroken, Damaged, limping, Stop},
        {troubles.status & CarStatus::Black, BlackFlag, Flagged, givingWay, Stop | side},
        {troubles.status & CarStatus::AnyBlue, BlueFlag, Flagged, givingWay, Stop | side},
        // The driver still looks for a gap past the obstruction.
        {troubles.status & CarStatus::AnyYellow, YellowFlag, Flagged, limping, Stop},
        {troubles.raceIsOver, RaceOver, Finished, givingWay, Stop | side},
        {isWrecked, Stopped, Wrecked, Stop | BandUnlimited | NoGapTarget, 0},
    };
    for (const Request& request : requests)
        if (request.signs)
            Grant(request);
}

AIIncidentDecision::State AIIncidentDecision::DefaultOf(Level level) {
    switch (level) {
        case Wrecked:
            return Stopped;
        case Damaged:
            return WingLost;
        case Flagged:
            return BlackFlag;
        case Finished:
            return RaceOver;
        case Calm:
            break;
    }
    return Idle;
}

void AIIncidentDecision::SetLevel(Level which, bool isRaised) {
    if (!isRaised) {
        if (level == which)
            level = Level(which + 1);
        state = DefaultOf(Level(which + 1));
    } else if (level >= which) {
        level = which;
        state = DefaultOf(which);
    }
}

// Does what the request asks, unless something more urgent is the matter.
void AIIncidentDecision::Grant(const Request& request) {
    if (level < request.level || state < request.state)
        return;
    state = request.state;
    conduct = (conduct & request.keeps) | request.sets;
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
