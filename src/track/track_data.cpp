#include "track/track_data.h"

#include <algorithm>
#include <cstdio>
#include <set>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "database/track.h"
#include "physics/parameters/dynamics_database.h"

namespace corvanta {
namespace {

// The sides of a timing volume are the curves of this name with the numbers 1 to 4.
constexpr StringRef volumeNames[] = {"volumefinish", "volumeoneinter", "volumetwointer"};

// One message when the curve is missing or too short.
bool isSound(const CurveSet& curves, StringRef name, int leastPoints) {
    const TrackLine* const line = curves.Find(name, true);
    if (line && line->pointCount < leastPoints)
        std::printf("Curve '%s' has %d of %d points: the track can't be used\n", line->name.text,
                    line->pointCount, leastPoints);
    return line && line->pointCount >= leastPoints;
}

TimingVolume volumeFrom(const CurveSet& curves, StringRef name) {
    TimingVolume volume;
    for (int side = 0; side < 4; side++) {
        const std::vector<v4f>& points = curves.Find(String(name, dec(side + 1)), true)->points;
        const v4f along = points.back() - points.front();
        volume.anchors[side] = points.front();
        volume.normals[side] = {along.z, along.y, -along.x, along.w};
    }
    return volume;
}

using Path = std::vector<v4f>;

// All that the track's ".bin" file holds; empty without a sound file.
std::vector<Path> readPaths(StringRef stem) {
    const String file(stem, ".bin");
    std::unique_ptr<Input> stream = Input::open(file);
    if (!stream)
        return {};
    InputMem in(std::move(stream));
    ValueReader reader(in);
    std::vector<Path> paths(TrackData::garageCount + TrackData::pitStopCount);
    for (Path& path : paths)
        path = reader.list<v4f>();
    if (!reader.damaged && in.status() == 0)
        return paths;
    std::printf("%s ends too early: it isn't used\n", file.text);
    return {};
}

// Along a line to the point before its last, just above the ground.
Path pathAlong(const TrackLine& line, const SodMesh& ground) {
    Path path(line.points.begin(), line.points.end() - 1);
    int triangle = -1;
    for (v4f& point : path)
        putAboveGround(point, 0.175f, ground, triangle);
    return path;
}

int takeNumber(Strings& lines, StringRef tag) { return getElement(lines, tag).popFront().toInt(0); }

// The numbers of the "bend" elements. Only 15 bits of an event are free for one.
std::set<int> bendNumbers(const Strings& lines) {
    constexpr StringRef open = "<bend";
    std::set<int> numbers;
    for (const StringRef line : lines)
        for (int at = line.find(open); at >= 0; at = line.find(open, at + 1))
            if (const int number = line.slice(at + open.length, line.length).toInt(-1);
                number >= 0 && number <= INT16_MAX)
                numbers.insert(number);
    return numbers;
}

}  // namespace

bool TimingVolume::Contains(v4f p) const {
    constexpr f32 inside[] = {-1, 1, 1, -1};  // on this side of each line
    for (int side = 0; side < 4; side++) {
        const v4f from = p - anchors[side];
        if (!(dotXZ(normals[side], from) * inside[side] > 0))
            return false;
    }
    return true;
}

TrackData::~TrackData() {
    if (track)
        g_SodMesh->Free();
    if (g_TrackData == this)
        g_TrackData = nullptr;
}

bool TrackData::Load(const Track& record) {
    track = &record;
    g_TrackData = this;
    const StringRef stem = record.model;
    g_SodMesh->Load(stem);
    if (!g_SodMesh->IsLoaded())
        std::printf("%s.sod gives no ground: it is a plane at height 0\n", record.model.text);

    curves = std::make_unique<CurveSet>(stem);
    if (!HasAllCurves())
        return false;
    Strings eventFile(String(stem, ".tce"), true);
    Strings events = getElement(eventFile, "events");
    racingLineEvents = &AddEventSet(*curves->Find("actualracingline", true), events);
    TrackSectors sectors(stem);
    racingLines = std::make_unique<RacingLine>(*curves, *racingLineEvents, sectors, stem);

    positions = std::make_unique<TrackPositions>(stem, *g_SodMesh);
    TakeSections();
    if (!HasAllPlaces())
        return false;

    racingLine = &racingLineEvents->line;
    LocateTimingPoints();
    SetUpPitLine(events, sectors);
    PlacePitBoxes();
    LoadPitPaths(events);
    LoadBends();

    if (!racingLines->bends.empty())
        return true;
    std::printf("%s.tce lacks the sectors 1 and 2 of the racing line: the track can't be used\n",
                record.model.text);
    return false;
}

bool TrackData::HasAllCurves() const {
    if (!isSound(*curves, "actualracingline", 3) || !isSound(*curves, "innerline", 1) ||
        !isSound(*curves, "outerline", 1))
        return false;
    for (int entry = 0; entry < RacingLine::entryCount; entry++) {
        const String name = RacingLine::CurveName(entry);
        if (!isSound(*curves, name, 2) || !isSound(*curves, String(name, "_inner"), 1) ||
            !isSound(*curves, String(name, "_outer"), 1))
            return false;
    }
    for (const StringRef name : volumeNames)
        for (int side = 1; side <= 4; side++)
            if (!isSound(*curves, String(name, dec(side)), 1))
                return false;
    return true;
}

bool TrackData::HasAllPlaces() const {
    for (const auto& [list, least] : {std::pair(pits, pitStopCount), std::pair(garage, garageCount)}) {
        const int count = int(list->entries.size());
        if (count >= least)
            continue;
        std::printf("%s.pos has %d of %d places of \"%s\": the track can't be used\n", track->model.text,
                    count, least, list->key.text);
        return false;
    }
    return true;
}

TrackEvents& TrackData::AddEventSet(const TrackLine& line, Strings& events) {
    return *eventSets.emplace_back(std::make_unique<TrackEvents>(line, events, track->model));
}

void TrackData::TakeSections() {
    const auto section = [this](StringRef key) { return &positions->Section(key); };
    grid = section("grid");
    garage = section("garage");
    pits = section("pits");
    pitTent = section("pittent");
    pitBoard = section("pitboard");
    static_assert(std::tuple_size_v<decltype(trackside)> == breakableKinds.size());
    std::ranges::transform(breakableKinds, trackside.begin(),
                           [&](StringRef kind) { return section(String(kind, "positions")); });
    marshal = section("marshal");
}

// Each is at the last point inside its volume or, if there is none, at its event.
void TrackData::LocateTimingPoints() {
    const struct {
        i32& point;
        TimingVolume& volume;
        TrackEvent::Code code;
    } lines[] = {{finishPoint, finishVolume, TrackEvent::StartLine},
                 {split1Point, split1Volume, TrackEvent::FirstSplit},
                 {split2Point, split2Volume, TrackEvent::OtherSplit}};
    for (int i = 0; i < 3; i++) {
        const auto& [point, volume, code] = lines[i];
        volume = volumeFrom(*curves, volumeNames[i]);
        point = racingLineEvents->FindPointOf({TrackEvent::Timing, code});
        for (int candidate = 0; candidate < racingLine->pointCount; candidate++)
            if (volume.Contains(racingLine->points[candidate]))
                point = candidate;
    }
}

bool TrackData::AddEventOnce(TrackEvents& events, int point, const TrackEvent& event) {
    return events.FindPointOf(event) < 0 && events.AddAt(point, event);
}

void TrackData::SetUpPitLine(Strings& events, TrackSectors& sectors) {
    pitLine = racingLines->entries[RacingLine::pitLine].line;
    pitLineEvents = &AddEventSet(*pitLine, events);
    racingLines->BuildPitBends(*pitLineEvents, sectors);
    for (int entry = RacingLine::firstPitStop; entry < RacingLine::entryCount; entry++)
        racingLines->BuildSideBend(entry);

    const int exitPoint = racingLine->FindNearestPointAtHeight(pitLine->points.back());
    pitEntryPoint = racingLine->FindNearestPointAtHeight(pitLine->points.front());
    AddEventOnce(*racingLineEvents, exitPoint, {TrackEvent::Pits, TrackEvent::PitExit});
    AddEventOnce(*racingLineEvents, pitEntryPoint, {TrackEvent::Pits, TrackEvent::PitEntry});
}

// Each box is placed on the line that leads to it.
void TrackData::PlacePitBoxes() {
    for (int i = 0; i < pitStopCount; i++) {
        const TrackLine& line = *racingLines->entries[RacingLine::firstPitStop + i].line;
        pitBoxes[i].r3 = line.points[line.FindNearestPointAtHeight(pits->entries[i].position)];
        pitBoxes[i].r3.w = 1;
    }
}

void TrackData::LoadPitPaths(Strings& events) {
    std::vector<Path> stored = readPaths(track->model);
    const struct {
        int firstEntry, count, firstStored;
        const PositionList& places;
        TrackEvent::Code place, turnOff;
        Path* paths;
    } kinds[] = {{RacingLine::firstGarage, garageCount, 0, *garage, TrackEvent::GarageBox,
                  TrackEvent::GarageTurnOff, garagePaths.data()},
                 {RacingLine::firstPitStop, pitStopCount, garageCount, *pits, TrackEvent::PitBox,
                  TrackEvent::PitBoxTurnOff, pitStopPaths.data()}};
    for (const auto& kind : kinds)
        for (int i = 0; i < kind.count; i++) {
            const TrackLine& line = *racingLines->entries[kind.firstEntry + i].line;
            AddEventOnce(AddEventSet(line, events), line.FindNearestPoint(kind.places.entries[i].position),
                         {TrackEvent::Pits, kind.place});
            const int turnOff = pitLine->FindNearestPoint(line.points[1]);
            if (turnOff > 0)
                AddEventOnce(*pitLineEvents, turnOff, {TrackEvent::Pits, kind.turnOff, i + 1});
            kind.paths[i] =
                stored.empty() ? pathAlong(line, *g_SodMesh) : std::move(stored[kind.firstStored + i]);
        }
}

// The bends of the track's ".aid" file that are marked as visible.
void TrackData::LoadBends() {
    const String file(track->model, ".aid");
    Strings text(file, true);
    Strings all = getElement(text, "vaids");
    Strings lines = getElement(all, "actualracingline");
    if (lines.empty())
        return;
    std::printf("Looks like we got %d points\n", takeNumber(lines, "totalevents"));
    int expected = 0;
    for (const int number : bendNumbers(lines)) {
        Strings bend = getElement(lines, String("bend", dec(number)));
        if (number > expected || bend.empty())  // one line for a gap, however wide
            std::printf("Failed to find bend%d\n", expected);
        expected = number + 1;
        const int type = takeNumber(bend, "eventtype"), start = takeNumber(bend, "startpoint"),
                  end = takeNumber(bend, "endpoint");
        if (takeNumber(bend, "visible") != 1)
            continue;
        if (!racingLine->HasPoint(start) || !racingLine->HasPoint(end)) {
            std::printf("%s: bend%d lies outside the racing line\n", file.text, number);
            continue;
        }
        const i32 value = number << 16 | u16(type);
        AddEventOnce(*racingLineEvents, start, {TrackEvent::VisibleBend, TrackEvent::BendStart, value});
        AddEventOnce(*racingLineEvents, end, {TrackEvent::VisibleBend, TrackEvent::BendEnd, value});
    }
}

}  // namespace corvanta
