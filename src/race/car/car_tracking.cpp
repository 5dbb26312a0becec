// CarLogic: follows the car along the racing line, and times its laps.

#include <algorithm>
#include <cmath>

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

std::array<i32, timingLineCount> timingPointsOf(const TrackData& track) {
    return {track.finishPoint, track.split1Point, track.split2Point};
}

}  // namespace

void CarLogic::RegisterTrackEventHandlers() {
    TrackEventHandlers& handlers = TrackEventHandlers::Get();
    handlers.Register(TrackEvent::Sector, onSectorEvent);
    handlers.Register(TrackEvent::Pits, onPitEvent);
    handlers.Register(TrackEvent::Tunnel, onTunnelEvent);
    handlers.Register(TrackEvent::VisibleBend, onBendEvent);
}

CarLogic::LinePlace CarLogic::PlaceOnRacingLine() const {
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

    // From whole points, so that it begins anew in exactly the step in which the finish line is passed.
    const LinePlace place = PlaceOnRacingLine();
    const f32 way = f32(line.Wrap(place.point - world.trackData.finishPoint)) + place.beyond;
    state.lapFraction = std::min(way * line.invCount, CarLogicState::lastLapFraction);
}

// At once, for the order and for whoever looks for a free place, and again in the next step: until then the
// mode may still move the body.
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
            ReportTimingLines(tracking.jumpedFrom, PlaceOnRacingLine());
        tracking.relocate = 0;
        tracking.jumpedFrom = -1;
        return;
    }

    const LinePlace from = PlaceOnRacingLine();
    LocateAt(FindNearestPoint());
    const LinePlace to = PlaceOnRacingLine();
    const int passed = world.PointsBetween(from.point, to.point);
    tracking.advance = f32(passed) + to.beyond - from.beyond;
    if (passed == 0)
        return;

    const bool isForward = passed > 0;
    for (int i = 0; i < std::abs(passed); ++i) {
        const int point = world.racingLine.Wrap(isForward ? from.point + 1 + i : from.point - i);
        world.trackData.racingLineEvents->Fire(point, this, isForward);
    }
    ReportTimingLines(from.point, to);
    if (const i32 shortCut = world.track.SampleJumpThreshold;
        shortCut > 0 && tracking.advance > f32(shortCut))
        state.currentLap.discounted = 1;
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

// The car is taken to have moved evenly through the step; a jump has taken no time.
void CarLogic::ReportTimingLines(int fromPoint, LinePlace to) {
    const int passed = world.PointsBetween(fromPoint, to.point);
    const auto points = timingPointsOf(world.trackData);
    for (int line = 0; line < timingLineCount; ++line) {
        if (points[line] < 0)
            continue;
        const int toLine = world.PointsBetween(fromPoint, points[line]);
        const bool isForward = toLine > 0 && toLine <= passed, isBackward = toLine <= 0 && toLine > passed;
        if (!isForward && !isBackward)
            continue;
        const f32 beyond = tracking.advance == 0 ? 0 : (f32(passed - toLine) + to.beyond) / tracking.advance;
        world.AddCrossing({this, line, isForward, std::clamp(beyond, 0.0f, 1.0f)});
    }
}

void CarLogic::OnTimingLine(int line, f32 time) {
    if (IsRaceOver()) {
        if (line == finishLine && IsComingHome())
            world.NoteLineCrossing(*this, line, time);
        return;
    }
    if (line != finishLine)
        TakeSplitTime(line, time);
    else if (tracking.lineDebt > 0)
        --tracking.lineDebt;
    else if (world.sessionKind != SessionKind::Practice || !IsInPitSequence())
        CompleteLap(time);
}

void CarLogic::TakeSplitTime(int line, f32 time) {
    if (state.splitIndex != line - 1)
        return;
    if (LapTimes& lap = state.currentLap; lap.HasStarted())
        lap.sectors[line - 1] = time - lap.start - (line == 2 ? lap.sectors[0] : 0);
    state.splitIndex = line;
    world.NoteLineCrossing(*this, line, time);
}

void CarLogic::CompleteLap(f32 time) {
    if (state.currentLap.HasStarted())
        TakeLapTime(time);
    ++state.laps;
    state.currentLap = {.start = time};
    state.splitIndex = 0;

    const bool mayGoOn = IsPlayerCar() && state.laps < world.state.lapTotal - 1;
    if (state.sessionPhase == SessionPhase::OutLap)
        state.sessionPhase = SessionPhase::FlyingLap;
    else if (state.sessionPhase == SessionPhase::FlyingLap && !mayGoOn)
        state.sessionPhase = SessionPhase::InLap;

    world.UpdateRaceOrder();
    world.NoteLineCrossing(*this, finishLine, time);
    world.mode.OnLapCompleted(*this);
}

void CarLogic::TakeLapTime(f32 time) {
    LapTimes lap = state.currentLap;
    lap.lap = time - lap.start;
    if (lap.sectors[0] != LapTimes::none && lap.sectors[1] != LapTimes::none)
        lap.sectors[2] = lap.lap - lap.sectors[0] - lap.sectors[1];
    else if (world.trackData.split1Point >= 0 && world.trackData.split2Point >= 0)
        lap.discounted = 1;
    state.lastLap = lap;
    if (lap.IsValid()) {
        state.lastValidLap = lap;
        OfferBestLap(lap);
    }
}

void CarLogic::OfferBestLap(const LapTimes& lap) {
    if (!state.bestLap.IsValid() || lap.lap < state.bestLap.lap)
        state.bestLap = lap;
    world.RecordLapTime(*this, lap);
}

}  // namespace corvanta
