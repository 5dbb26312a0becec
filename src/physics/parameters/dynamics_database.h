#pragma once

#include <array>
#include <map>

#include "core/streams/input.h"
#include "physics/car/collision_geometry.h"
#include "physics/parameters/car_parameters.h"

namespace corvanta {

// Furniture beside the track that cars knock over. The part of a kind is called "furn_" plus the kind.
constexpr std::array breakableKinds = {"cone",   "bollard", "200m",  "150m",  "100m",    "50m", "pit",
                                       "series", "dorn",    "varsk", "arrow", "chicane", "turn"};

// The figures and shapes of all cars. It is made on first use, once teams and tracks are loaded, and kept for
// the whole run, as are the records that it hands out. Names are compared ignoring ASCII case.
class DynamicsDatabase {
public:
    static DynamicsDatabase& instance();

    DynamicsDatabase();  // from one prepared file, or from the data file of each record
    DynamicsDatabase(const DynamicsDatabase&) = delete;

    // Shared by all cars; null when there is none.
    const TeamModel* FindTeamModel(HString team) const;
    const ChassisModel* FindChassis(HString chassis) const;
    const TrackModel* FindTrackModel(HString track) const;
    const WheelSet* FindWheelSet(StringRef chassis) const;
    const CarGeometry* FindGeometry(HString chassis) const;
    const TyreModel* FindTyreCompound(StringRef name) const;
    const BrakeModel* FindBrakeModel(StringRef name) const;
    const CollisionGeometry* FindPart(HString name) const;
    const CollisionGeometry* FindPartByName(StringRef name) const { return FindPart(name.hash()); }

    // These copy a record for a car that may change it. False when there is none: the output stays as it is.
    bool GetEngine(EngineModel& engine, StringRef name) const;
    bool GetGears(GearboxModel& gears, HString teamAndTrack) const;  // "corrin.ashdene"
    bool GetAero(AeroModel& aero, HString track) const;
    bool GetSuspension(SuspensionModel& suspension, HString track) const;
    bool GetSteering(SteeringModel& steering, HString track) const;

    // Saved states hold these indices in place of the records. An unknown record has index 0, like the first.
    int GetTyreCompoundIndex(const TyreModel* tyre) const;
    const TyreModel* GetTyreCompoundByIndex(int index) const;  // null outside
    int GetBrakeModelIndex(const BrakeModel* brake) const;
    const BrakeModel* GetBrakeModelByIndex(int index) const;
    HString GetPartName(const CollisionGeometry* part) const;    // 0 when unknown
    StringRef GetBrakeModelName(const BrakeModel* brake) const;  // empty when unknown

    // The height above the ground of a piece of furniture's middle, by its kind's index in breakableKinds.
    f32 GetBreakableHeight(int kind) const { return breakableHeights[kind]; }

    static std::string Prepare();  // makes the prepared file from the data files

private:
    template <class Record>
    using ByKey = std::map<HString, Record>;
    template <class Record>
    using ByName = std::map<String, Record, std::less<>>;  // their order gives the saved indices

    struct Sets {
        ByKey<CarGeometry> geometries;  // by chassis
        ByKey<WheelSet> wheelSets;      // by chassis
        ByKey<const CollisionGeometry*> parts;
        ByKey<TeamModel> teamModels;
        ByKey<ChassisModel> chassis;
        ByKey<EngineModel> engines;
        ByKey<GearboxModel> gearboxes;  // by team and track
        ByKey<AeroModel> aero;          // by track, as are the next three
        ByKey<SuspensionModel> suspensions;
        ByKey<SteeringModel> steering;
        ByKey<TrackModel> trackModels;
        ByName<BrakeModel> brakeModels;
        ByName<TyreModel> tyreCompounds;
    };

    struct Empty {};
    explicit DynamicsDatabase(Empty) {}

    static constexpr u32 fileVersion = 12;
    class FileReader;
    class FileWriter;
    template <class File, class Database>
    static void Transfer(File& file, Database& database);
    bool LoadPrepared();
    bool Load(Input& stream);  // what follows the version; false when it is damaged
    std::string Save() const;

    void Rebuild();
    void BuildSets();
    void AddTeamSets(StringRef team);
    void AddTrackSets(StringRef track);
    void BuildChassisParts();
    void BuildWheelParts();
    void BuildBreakables();
    void SetPart(HString name, const CollisionGeometry* part) { sets.parts[name] = part; }

    Sets sets;
    CollisionGeometry frontWheel, rearWheel;
    std::array<CollisionGeometry, breakableKinds.size()> breakables;
    std::array<f32, breakableKinds.size()> breakableHeights = {};
};

}  // namespace corvanta
