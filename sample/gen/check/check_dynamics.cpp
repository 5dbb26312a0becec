#include "sample/gen/check/check_dynamics.h"

#include <cstdio>

#include "database/geometry/locator_map.h"
#include "database/team.h"
#include "database/track.h"
#include "physics/parameters/car_figures.h"
#include "physics/parameters/dynamics_database.h"
#include "physics/parameters/fake_times.h"
#include "sample/gen/common/made_files.h"

namespace corvanta::samplegen {
namespace {

int dynamicsFaults;

void report(StringRef record, const char* fault, StringRef detail = {}) {
    std::fprintf(stderr, "%s %s%s\n", String(record).text, fault, String(detail).text);
    dynamicsFaults++;
}

// The game says nothing when an element is missing: it takes the reference value.
template <class Record>
void look(StringRef name) {
    const ParameterSet& set = Record::Set();
    const String record(set.directory, name);
    const StringRef file = name.findChar('.') < 0 ? name : name.before(".");
    XMLDocument document;
    document.Load(String(set.directory, file, ".xml"));
    String text;
    if (!XMLElement(document, text, XMLPath(set.typeName, name)))
        return report(record, "is missing");
    for (const Parameter& parameter : set.parameters) {
        if (text.find(String("<", parameter.element, ">")) < 0)
            report(record, "has no element ", parameter.element);
    }
}

void lookAtTeam(StringRef team) {
    look<TeamModel>(String("teams.", team));
    const TeamModel model(String("teams.", team));
    if (StringRef(model.Engine) != team)
        report(team, "has no gearboxes: they are looked for under its engine's name, ", model.Engine);
    look<EngineModel>(model.Engine);
    look<ChassisModel>(String("chassies.", model.Chassis));
    for (const auto& track : g_Tracks)
        look<GearboxModel>(String(team, ".", track->name));

    for (const StringRef compound : {"_hard", "_soft", "_inter", "_wet"})
        look<TyreModel>(StringRef(model.Tyres) == "arcade" ? String("arcade")
                                                           : String(model.Tyres, compound));

    const CarGeometry geometry(model.Chassis);
    for (const CollisionGeometry* part : geometry.Parts()) {
        if (part->points.empty())
            report(model.Chassis, "has a part that nothing can touch");
    }
}

// What a car's figures lack is printed where it is looked up.
void buildCars(StringRef track) {
    for (const auto& team : g_Teams) {
        for (const bool arcade : {false, true}) {
            if (!CarFigures(StringRef(team->name).hash(), track, arcade).isComplete)
                report(String(team->name, " at ", track), "lacks figures");
        }
    }
}

}  // namespace

int checkDynamics(const std::string& made) {
    const MadeFiles files(made);
    for (const auto& team : g_Teams)
        lookAtTeam(team->name);
    lookAtTeam("arcade");
    for (const auto& track : g_Tracks) {
        look<TrackModel>(track->name);
        look<BrakeModel>(String("brakemodels.carbon_", TrackModel(track->name).RecommendedBrakeSize));
        look<AeroModel>(track->name);
        look<SuspensionModel>(track->name);
        look<SteeringModel>(track->name);
        look<FakeTimes>(track->name);
        buildCars(track->name);
    }
    look<TrackModel>("arcade");
    look<AeroModel>("arcade");
    for (const StringRef name : {"ai", "arcade"})
        look<BrakeModel>(String("brakemodels.", name));
    for (const StringRef name : {"ai_hard", "ai_arcade"})
        look<TyreModel>(name);
    for (const StringRef kind : breakableKinds) {
        LocatorMap corners;
        corners.Load(String("furniture/breakables.wad/breakables.furn_", kind, ".loc"));
        if (corners.Count() == 0)
            report(kind, "has no model that a car could touch");
    }
    return dynamicsFaults;
}

}  // namespace corvanta::samplegen
