#include "physics/parameters/dynamics_database.h"

#include <cstdio>

#include "core/streams/memory_streams.h"
#include "core/streams/wad.h"
#include "database/geometry/locator_map.h"
#include "database/team.h"
#include "database/track.h"

namespace corvanta {
namespace {

constexpr const char* preparedFile = "dynamics/dynamics.bin";
constexpr const char* breakablesArchive = "furniture/breakables.wad";

template <class Map, class Key>
const typename Map::mapped_type* find(const Map& records, const Key& key) {
    const auto found = records.find(key);
    return found == records.end() ? nullptr : &found->second;
}

template <class Map, class Record>
bool copy(const Map& records, HString key, Record& out) {
    const Record* const record = find(records, key);
    if (record)
        out = *record;
    return record != nullptr;
}

template <class Map, class Record>
auto findRecord(const Map& records, const Record* record) {
    return std::ranges::find_if(records, [record](const auto& entry) { return &entry.second == record; });
}

template <class Map, class Record>
int positionOf(const Map& records, const Record* record) {
    const auto found = findRecord(records, record);
    return found == records.end() ? 0 : int(std::distance(records.begin(), found));
}

template <class Map>
const typename Map::mapped_type* recordAt(const Map& records, int position) {
    if (position < 0 || position >= int(records.size()))
        return nullptr;
    return &std::next(records.begin(), position)->second;
}

CollisionGeometry boxAround(v4f half) {
    std::vector<v4f> corners;
    for (const f32 y : {half.y, -half.y})
        for (const f32 z : {half.z, -half.z})
            for (const f32 x : {half.x, -half.x})
                corners.push_back({x, y, z, 1});
    return CollisionGeometry(std::move(corners));
}

}  // namespace

DynamicsDatabase& DynamicsDatabase::instance() {
    static DynamicsDatabase* database;
    if (!database)
        database = new DynamicsDatabase;
    return *database;
}

DynamicsDatabase::DynamicsDatabase() {
    if (!LoadPrepared())
        Rebuild();
    BuildBreakables();
}

std::string DynamicsDatabase::Prepare() {
    DynamicsDatabase database(Empty{});
    database.Rebuild();
    return database.Save();
}

bool DynamicsDatabase::LoadPrepared() {
    std::unique_ptr<Input> file = Input::open(preparedFile);
    if (!file)
        return false;
    InputMem image(std::move(file));
    u32 version = 0;
    image.read(&version, sizeof version);
    if (version != fileVersion)
        return false;

    BuildWheelParts();
    if (Load(image))
        return true;
    std::printf("%s is damaged: each record is read from its own file\n", preparedFile);
    sets = {};
    return false;
}

void DynamicsDatabase::Rebuild() {
    BuildWheelParts();
    BuildSets();
    BuildChassisParts();
}

void DynamicsDatabase::BuildSets() {
    for (const StringRef name : {"carbon_thin", "carbon_medium", "carbon_thick", "ai", "arcade"})
        sets.brakeModels.try_emplace(name, String("brakemodels.", name));
    for (const StringRef name : {"tb_hard", "tb_soft", "tb_inter", "tb_wet", "ta_hard", "ta_soft", "ta_inter",
                                 "ta_wet", "ai_hard", "ai_arcade", "arcade"})
        sets.tyreCompounds.try_emplace(name, name);

    for (const auto& team : g_Teams)
        AddTeamSets(team->toString());
    AddTeamSets("arcade");
    for (const auto& track : g_Tracks)
        AddTrackSets(track->toString());

    const StringRef arcade = "arcade";
    sets.aero.insert_or_assign(arcade.hash(), AeroModel(arcade));
    sets.trackModels.insert_or_assign(arcade.hash(), TrackModel(arcade));
}

void DynamicsDatabase::AddTeamSets(StringRef team) {
    const TeamModel model(String("teams.", team));
    const StringRef engine = model.Engine, chassis = model.Chassis;
    sets.teamModels.insert_or_assign(team.hash(), model);
    sets.engines.try_emplace(engine.hash(), engine);
    sets.chassis.try_emplace(chassis.hash(), String("chassies.", chassis));
    for (const auto& track : g_Tracks) {
        const String name(team, ".", track->toString());
        sets.gearboxes.insert_or_assign(name.hash(), GearboxModel(name));
    }
}

void DynamicsDatabase::AddTrackSets(StringRef track) {
    const HString key = track.hash();
    sets.trackModels.insert_or_assign(key, TrackModel(track));
    sets.steering.insert_or_assign(key, SteeringModel(track));
    sets.suspensions.insert_or_assign(key, SuspensionModel(track));
    sets.aero.insert_or_assign(key, AeroModel(track));
}

void DynamicsDatabase::BuildChassisParts() {
    for (const auto& [team, model] : sets.teamModels) {
        const StringRef chassis = model.Chassis;
        const CarGeometry& geometry = sets.geometries.try_emplace(chassis.hash(), chassis).first->second;
        sets.wheelSets.try_emplace(chassis.hash(), &geometry, &frontWheel, &rearWheel);
        SetPart(hashStrings(chassis, "_chassis"), &geometry.ChassisCol);
        SetPart(hashStrings(chassis, "_frontwing"), &geometry.FrontWingCol);
        SetPart(hashStrings(chassis, "_rearwing"), &geometry.RearWingCol);
        SetPart(hashStrings(chassis, "_nose"), &geometry.NoseCol);
    }
}

void DynamicsDatabase::BuildWheelParts() {
    frontWheel = boxAround({0.155, 0.33, 0.33});
    rearWheel = boxAround({0.185, 0.33, 0.33});
    SetPart(StringRef("WheelF").hash(), &frontWheel);
    SetPart(StringRef("WheelR").hash(), &rearWheel);
}

// Furniture is touched at the locators of its model, which are numbered from 1.
void DynamicsDatabase::BuildBreakables() {
    const Wad archive(breakablesArchive, "wad");
    if (!archive.found())
        std::printf("%s is missing: no car touches any furniture\n", breakablesArchive);

    for (size_t i = 0; i < breakableKinds.size(); ++i) {
        const String name("furn_", breakableKinds[i]);
        LocatorMap locators;
        if (archive.found())
            locators.Load(String("wad:breakables.", name, ".loc"));
        if (archive.found() && locators.Count() == 0)
            std::printf("%s has no locators of %s\n", breakablesArchive, name.text);

        std::vector<v4f> points;
        f32 height = 0;
        for (int number = 1; number <= locators.Count(); ++number) {
            points.push_back(locators.Find(hashStrings(name, dec(number))));
            height += std::fabs(points.back().y);
        }
        breakableHeights[i] = points.empty() ? 0 : height / f32(points.size());
        breakables[i] = CollisionGeometry(std::move(points));
        SetPart(name.hash(), &breakables[i]);
    }
}

const TeamModel* DynamicsDatabase::FindTeamModel(HString team) const { return find(sets.teamModels, team); }
const ChassisModel* DynamicsDatabase::FindChassis(HString chassis) const {
    return find(sets.chassis, chassis);
}
const TrackModel* DynamicsDatabase::FindTrackModel(HString track) const {
    return find(sets.trackModels, track);
}
const WheelSet* DynamicsDatabase::FindWheelSet(StringRef chassis) const {
    return find(sets.wheelSets, chassis.hash());
}
const CarGeometry* DynamicsDatabase::FindGeometry(HString chassis) const {
    return find(sets.geometries, chassis);
}
const TyreModel* DynamicsDatabase::FindTyreCompound(StringRef name) const {
    return find(sets.tyreCompounds, name);
}
const BrakeModel* DynamicsDatabase::FindBrakeModel(StringRef name) const {
    return find(sets.brakeModels, name);
}
const CollisionGeometry* DynamicsDatabase::FindPart(HString name) const {
    const auto found = sets.parts.find(name);
    return found == sets.parts.end() ? nullptr : found->second;
}

bool DynamicsDatabase::GetEngine(EngineModel& engine, StringRef name) const {
    return copy(sets.engines, name.hash(), engine);
}
bool DynamicsDatabase::GetGears(GearboxModel& gears, HString teamAndTrack) const {
    return copy(sets.gearboxes, teamAndTrack, gears);
}
bool DynamicsDatabase::GetAero(AeroModel& aero, HString track) const { return copy(sets.aero, track, aero); }
bool DynamicsDatabase::GetSuspension(SuspensionModel& suspension, HString track) const {
    return copy(sets.suspensions, track, suspension);
}
bool DynamicsDatabase::GetSteering(SteeringModel& steering, HString track) const {
    return copy(sets.steering, track, steering);
}

int DynamicsDatabase::GetTyreCompoundIndex(const TyreModel* tyre) const {
    return positionOf(sets.tyreCompounds, tyre);
}
const TyreModel* DynamicsDatabase::GetTyreCompoundByIndex(int index) const {
    return recordAt(sets.tyreCompounds, index);
}
int DynamicsDatabase::GetBrakeModelIndex(const BrakeModel* brake) const {
    return positionOf(sets.brakeModels, brake);
}
const BrakeModel* DynamicsDatabase::GetBrakeModelByIndex(int index) const {
    return recordAt(sets.brakeModels, index);
}

HString DynamicsDatabase::GetPartName(const CollisionGeometry* part) const {
    const auto found =
        std::ranges::find_if(sets.parts, [part](const auto& entry) { return entry.second == part; });
    return found == sets.parts.end() ? HString() : found->first;
}

StringRef DynamicsDatabase::GetBrakeModelName(const BrakeModel* brake) const {
    const auto found = findRecord(sets.brakeModels, brake);
    return found == sets.brakeModels.end() ? StringRef() : StringRef(found->first);
}

}  // namespace corvanta
