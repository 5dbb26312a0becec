// CarLogic: follows the car along the racing line.

#include <algorithm>
#include <cmath>

#include "database/track.h"
#include "race/car/car_logic.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

constexpr f32 lostDistance = 60;  // m from the point that the walk has found

void onSectorEvent(void* context, const TrackLine&, int, const TrackEvent& event, int isForward) {
    CarLogic& car = *static_cast<CarLogic*>(context);
    const i32 sections = i32(car.world.trackData.racingLines->bends.size());
    if (isForward && event.code == TrackEvent::SectorMarker && event.value >= 1 && event.value <= sections)
        car.tracking.currentSection = event.value - 1;
}

void onPitEvent(void*, const TrackLine&, int, const TrackEvent&, int) {}

void onTunnelEvent(void* context, const TrackLine&, int, const TrackEvent& event, int isForward) {
    if (event.code == TrackEvent::TunnelIn || event.code == TrackEvent::TunnelOut)
        static_cast<CarLogic*>(context)->state.sheltered =
            (event.code == TrackEvent::TunnelIn) == bool(isForward);
}

void onBendEvent(void* context, const TrackLine&, int, const TrackEvent& event, int isForward) {
    CarLogic& car = *static_cast<CarLogic*>(context);
    if (!isForward || !car.IsPlayerCar() || car.state.zone != Zone::Track ||
        event.code == TrackEvent::BendEnd)
        car.state.nextCorner = -1;
    else if (const i32 type = u16(event.value); event.code == TrackEvent::BendStart)
        car.state.nextCorner = type <= CarLogicState::lastCornerType ? type : -1;
}

}  // namespace

void CarLogic::RegisterTrackEventHandlers() {
    TrackEventHandlers& handlers = TrackEventHandlers::Get();
    handlers.Register(TrackEvent::Sector, onSectorEvent);
    handlers.Register(TrackEvent::Pits, onPitEvent);
    handlers.Register(TrackEvent::Tunnel, onTunnelEvent);
    handlers.Register(TrackEvent::VisibleBend, onBendEvent);
}

RacingLinePlace CarLogic::PlaceOnRacingLine() const {
    const f32 whole = std::floor(tracking.lineFraction);
    return {world.racingLine.Wrap(state.lineIndex + int(whole)), tracking.lineFraction - whole};
}

f32 CarLogic::BeyondRoadEdge() const {
    const LineEdges& road = world.trackData.racingLines->edgeTable[state.lineIndex];
    return std::max(tracking.lineOffset - road.positive, road.negative - tracking.lineOffset);
}

void CarLogic::LocateAt(int nearest) {
    const TrackLine& line = world.racingLine;
    const TrackLine::Place found = line.LocateAt(nearest, Position());
    if (nearest != state.lineIndex || tracking.currentBend < 0)
        tracking.currentBend = world.trackData.racingLines->FindBendAt(nearest);
    state.lineIndex = nearest;
    tracking.lineFraction = std::clamp(platform::saturate(found.t), -1.0f, 1.0f);
    tracking.lineOffset = found.offset;

    // Counted from whole points, so that the fraction restarts in exactly the step in which the car passes
    // the finish line.
    const RacingLinePlace place = PlaceOnRacingLine();
    const f32 way = f32(line.Wrap(place.point - world.trackData.finishPoint)) + place.beyond;
    state.lapFraction = std::min(line.ShareOf(way), CarLogicState::lastLapFraction);
}

// Searches at once, for the race order and for cars that look for a free place, and again in the next step:
// until then the mode may still move the body.
void CarLogic::LocateAfresh(Jump jump) {
    if (jump == Jump::Anew)
        tracking.jumpedFrom = -1;
    else if (!tracking.relocate)
        tracking.jumpedFrom = PlaceOnRacingLine().point;
    tracking.relocate = 1;
    SearchPlace();
}

void CarLogic::SearchPlace() {
    tracking.currentBend = -1;
    LocateAt(world.racingLine.FindNearestPointAtHeight(Position()));
    tracking.currentSection = std::max(tracking.currentBend, 0);
    tracking.advance = 0;
    state.nextCorner = -1;
    state.sheltered = 0;
}

void CarLogic::Track() {
    if (tracking.relocate) {
        SearchPlace();
        if (tracking.jumpedFrom >= 0)
            world.timing.AddCrossings(*this, tracking.jumpedFrom, PlaceOnRacingLine());
        tracking.relocate = 0;
        tracking.jumpedFrom = -1;
        return;
    }

    const RacingLinePlace from = PlaceOnRacingLine();
    LocateAt(FindNearestPoint());
    const RacingLinePlace to = PlaceOnRacingLine();
    const int passed = world.racingLine.PointsBetween(from.point, to.point);
    tracking.advance = f32(passed) + to.beyond - from.beyond;
    if (passed == 0)
        return;

    const bool isForward = passed > 0;
    for (int i = 0; i < std::abs(passed); ++i) {
        const int point = world.racingLine.Wrap(isForward ? from.point + 1 + i : from.point - i);
        world.trackData.racingLineEvents->Fire(point, this, isForward);
    }
    world.timing.AddCrossings(*this, from.point, to);
    if (const i32 shortCut = world.track.SampleJumpThreshold;
        shortCut > 0 && tracking.advance > f32(shortCut))
        DiscountLap();
}

int CarLogic::FindNearestPoint() const {
    const TrackLine& line = world.racingLine;
    const auto distanceTo = [&](int point) { return lengthXZ(line.points[point] - Position()); };
    const int walked = line.WalkToNearestPoint(Position(), state.lineIndex);
    if (distanceTo(walked) <= lostDistance)
        return walked;
    const int searched =
        line.FindNearestPointAtHeight(Position());  // finds nothing for a car high in the air
    return distanceTo(searched) < distanceTo(walked) ? searched : walked;
}

}  // namespace corvanta
