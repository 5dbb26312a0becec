#include "physics/parameters/car_figures.h"

#include <cmath>
#include <cstdio>

#include "core/text/short_text.h"
#include "physics/parameters/dynamics_database.h"

namespace corvanta {
namespace {

template <class Record>
const Record* orReference(const Record* found) {
    static const Record reference;
    return found ? found : &reference;
}

template <class Record>
const Record* firstOf(const Record* found, const Record* other) {
    return found ? found : other;
}

// Calls `function` with each value of a set-up and the figure that it stands for.
template <class Setup, class Figures, class Function>
void forEachValue(Setup& setup, Figures& figures, int gears, Function function) {
    for (int i = 0; i < gears; ++i)
        function(setup.gearRatios[i], figures.gearbox.Ratio[i]);
    function(setup.wings[0], figures.aero.FrontWing);
    function(setup.wings[1], figures.aero.RearWing);
    function(setup.rebound[0], figures.suspension.ReboundFront);
    function(setup.rebound[1], figures.suspension.ReboundRear);
    function(setup.bump[0], figures.suspension.BumpFront);
    function(setup.bump[1], figures.suspension.BumpRear);
    function(setup.antiRoll[0], figures.suspension.AntiRollFront);
    function(setup.antiRoll[1], figures.suspension.AntiRollRear);
    function(setup.rideHeight, figures.suspension.RideHeight);
    function(setup.camber[0], figures.suspension.CamberFront);
    function(setup.camber[1], figures.suspension.CamberRear);
    function(setup.steeringLock, figures.steering.Lock);
}

}  // namespace

CarFigures::CarFigures()
    : team(orReference<TeamModel>(nullptr)),
      track(orReference<TrackModel>(nullptr)),
      shape(orReference<WheelSet>(nullptr)),
      tyres(orReference<TyreModel>(nullptr)),
      aiTyres(tyres),
      brakes(orReference<BrakeModel>(nullptr)),
      aiBrakes(brakes) {}

CarFigures::CarFigures(HString teamName, StringRef trackName, bool arcade) : CarFigures() {
    const DynamicsDatabase& database = DynamicsDatabase::instance();
    const HString arcadeKey = StringRef("arcade").hash(), trackKey = trackName.hash();
    const HString raceKey = arcade ? arcadeKey : trackKey;

    String missing;
    const auto expect = [&](bool found, StringRef kind, StringRef name) {
        if (!found)
            missing += String(missing.empty() ? "" : ", ", kind, " ", name);
    };

    const TeamModel* const arcadeTeam = database.FindTeamModel(arcadeKey);
    const TeamModel* const ownTeam = database.FindTeamModel(teamName);
    const TeamModel* const realTeam = orReference(firstOf(ownTeam, arcadeTeam));
    expect(ownTeam, "team", hash2String(teamName.value));
    team = arcade ? orReference(arcadeTeam) : realTeam;

    const ChassisModel* const realChassis = database.FindChassis(StringRef(realTeam->Chassis).hash());
    expect(realChassis, "chassis", realTeam->Chassis);
    chassis = *orReference(realChassis);
    shape = orReference(database.FindWheelSet(realTeam->Chassis));
    if (arcade)
        chassis.Mass = orReference(database.FindChassis(StringRef(team->Chassis).hash()))->Mass;

    const String gears(team->Engine, ".", trackName);
    expect(database.GetEngine(engine, team->Engine), "engine", team->Engine);
    expect(database.GetGears(gearbox, gears.hash()), "gearbox", gears);

    const TrackModel* const raceTrack = database.FindTrackModel(raceKey);
    expect(raceTrack, "track", trackName);
    track = orReference(raceTrack);
    database.GetAero(aero, raceKey);
    database.GetSuspension(suspension, trackKey);
    database.GetSteering(steering, trackKey);

    const String trackBrakes("carbon_", track->RecommendedBrakeSize);
    brakes = orReference(database.FindBrakeModel(arcade ? "arcade" : trackBrakes.text));
    tyres = orReference(arcade ? database.FindTyreCompound("arcade") : FindTyres(0, 0));
    aiBrakes = firstOf(database.FindBrakeModel("ai"), brakes);
    aiTyres = firstOf(database.FindTyreCompound(arcade ? "ai_arcade" : "ai_hard"), tyres);

    isComplete = missing.empty();
    if (!isComplete)
        std::printf("no figures of %s: a car has reference values\n", missing.text);
}

const TyreModel* CarFigures::FindTyres(i32 type, i32 softness) const {
    static constexpr const char* dry[] = {"_hard", "_soft"};
    static constexpr const char* wet[] = {"_inter", "_wet"};
    const StringRef maker = team->Tyres;
    if (maker == "arcade")
        return DynamicsDatabase::instance().FindTyreCompound(maker);
    const char* const compound = type == 0 ? dry[softness == 1] : wet[type == 2];
    return DynamicsDatabase::instance().FindTyreCompound(
        ShortText("%.*s%s", maker.length, maker.text, compound));
}

void CarFigures::GetSetup(DriverSetup& setup) const {
    setup.brakes = DynamicsDatabase::instance().GetBrakeModelName(brakes);
    setup.gearCount = gearbox.GearCount;
    forEachValue(setup, *this, std::size(gearbox.Ratio), [](f32& value, f32 figure) { value = figure; });
}

void CarFigures::ApplySetup(const DriverSetup& setup) {
    FString name = setup.brakes;
    name.text[15] = 0;
    for (const StringRef choice : {"carbon_thin", "carbon_medium", "carbon_thick"})
        if (choice == name)
            brakes = firstOf(DynamicsDatabase::instance().FindBrakeModel(choice), brakes);

    const int gears = std::clamp(setup.gearCount, 0, gearbox.GearCount);
    forEachValue(setup, *this, gears, [](f32 value, f32& figure) {
        if (std::isfinite(value))
            figure = value;
    });
    GearboxModel::Set().Check(&gearbox);
    AeroModel::Set().Check(&aero);
    SuspensionModel::Set().Check(&suspension);
    SteeringModel::Set().Check(&steering);
}

}  // namespace corvanta
