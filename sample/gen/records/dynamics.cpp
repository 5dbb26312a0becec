#include <filesystem>
#include <optional>

#include "database/game_databases.h"
#include "physics/parameters/dynamics_database.h"
#include "physics/parameters/fake_times.h"
#include "sample/gen/car/collision_points.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/elements.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/track/track_record.h"

namespace corvanta::samplegen {
namespace {

const char* valueOf(const FString& text) { return text.text; }
f32 valueOf(f32 number) { return number; }
i32 valueOf(i32 number) { return number; }

// All members, because the game would take a missing one from the next record of the file.
template <class Record>
std::string lines(const std::string& name, Record values) {
    std::vector<Element> elements;
    Record::Set().ForEach(&values, [&](const Parameter& parameter, const auto& member) {
        elements.push_back({parameter.element, valueOf(member)});
    });
    return record(Record::Set().typeName, name, elements);
}

// The reference record with the numbers that a table gives.
template <class Record>
Record changed(const Row& row, Record values = {}) {
    Record::Set().ForEach(&values, [&]<class Member>(const Parameter& parameter, Member& member) {
        if constexpr (std::is_arithmetic_v<Member>)
            if (row.has(parameter.element))
                member = Member(row.number(parameter.element));
    });
    return values;
}

class Cars {
public:
    explicit Cars(const std::filesystem::path& folder) : made(folder) {}

    void writeTeams() const;
    void writeChassis() const;
    void writeTracks() const;
    void writeBrakesAndTyres() const;

private:
    const Table& teams() const { return world.at("teams"); }
    const Table& tracks() const { return world.at("tracks"); }

    template <class Record>
    void write(const std::string& file, const std::string& text) const {
        writeFile(made / Record::Set().directory / (file + ".xml"), text);
    }
    template <class Record>
    void writeRecord(const std::string& name, const Record& values) const {
        write<Record>(name, lines(name, values));
    }
    void writeEngineAndGears(const std::string& team, f32 power) const;
    void writeFakeTimes(const std::string& track, const TrackFigures& figures) const;

    const std::filesystem::path made;
    const std::map<std::string, Table> world = readTables("tables/world.txt");
    const std::map<std::string, Table> cars = readTables("tables/cars.txt");
};

void Cars::writeEngineAndGears(const std::string& team, f32 power) const {
    auto engine = changed<EngineModel>(cars.at("engine").front());
    for (f32& torque : engine.Torque)
        torque *= power;
    writeRecord(team, engine);

    std::string gears;
    for (const Row& track : tracks()) {
        GearboxModel gearbox;
        for (f32& ratio : gearbox.Ratio)
            ratio *= track.has("gears") ? f32(track.number("gears")) : 1;
        gears += lines(track["key"], gearbox);
    }
    write<GearboxModel>(team, enclose(team, gears));
}

void Cars::writeTeams() const {
    std::string models;
    const auto add = [&](const std::string& team, const std::string& chassis, const std::string& tyres,
                         f64 power) {
        TeamModel model;
        model.Engine = StringRef(team.c_str());  // gearboxes are found by the engine's name
        model.Chassis = StringRef(chassis.c_str());
        model.Tyres = StringRef(tyres.c_str());
        models += lines(team, model);
        writeEngineAndGears(team, f32(power));
    };
    for (const Row& team : teams())
        add(team["key"], team["chassis"], team.integer("tyres") == 0 ? "ta" : "tb", team.number("power"));
    add("arcade", "arcade", "arcade", cars.at("arcade").front().number("power"));
    write<TeamModel>("teams", enclose("teams", models));
}

// The points are in the frame of the body, whose origin is the centre of mass.
std::string vectors(const std::vector<v4f>& points) {
    const ChassisModel reference;
    std::string text;
    for (const v4f& point : points) {
        for (const f32 value : {point.x, point.y - reference.CgHeight, point.z})
            text += std::string(dec(value, 3)) + ",";
        text += "1:";
    }
    return text;
}

void Cars::writeChassis() const {
    std::vector<Element> parts;
    constexpr const char* names[] = {"ChassisCol", "NoseCol", "FrontWingCol", "RearWingCol"};
    for (const std::vector<v4f>& points : makeCollisionPoints())
        parts.push_back({names[parts.size()], vectors(points)});

    std::string models;
    for (const Row& chassis : cars.at("chassis")) {
        models += lines(chassis["name"], changed<ChassisModel>(chassis));
        writeFile(made / "Dynamics/Geometry" / (chassis["name"] + ".xml"),
                  record("geometry", chassis["name"], parts));
    }
    write<ChassisModel>("chassies", enclose("chassies", models));
}

// The lap times of cars that nobody simulates follow from those that the AI drives on the circuit.
void Cars::writeFakeTimes(const std::string& track, const TrackFigures& figures) const {
    const Row& usual = cars.at("fake times").front();
    FakeTimes times = changed(usual, FakeTimes(track.c_str()));
    times.LapTime = f32(std::round(10 * figures.lapRecord * usual.number("of the record")) / 10);
    times.Sector1 = f32(figures.firstSectors[0]);
    times.Sector2 = f32(figures.firstSectors[1]);
    writeRecord(track, times);
}

void Cars::writeTracks() const {
    const std::vector<Event> events = allEvents();
    std::vector<std::optional<TrackFigures>> figures(events.size());
    sideBySide(events.size(),
               [&](size_t i) { figures[i].emplace(TrackPlan(circuitFolder(events[i].key()))); });
    for (size_t i = 0; i < events.size(); i++) {
        const std::string& key = events[i].key();
        TrackModel model;
        model.FuelPerLap = f32(figures[i]->fuelPerLap);
        model.TarmacTyreWearRate = f32(figures[i]->tyreWearRate);
        model.AmbientTemperature = f32(events[i].row.number("temperature"));
        model.RecommendedBrakeSize =
            StringRef(events[i].row.has("brakes") ? events[i].row["brakes"].c_str() : figures[i]->brakeSize);
        writeRecord(key, model);
        writeRecord(key, AeroModel());
        writeRecord(key, SuspensionModel());
        writeRecord(key, SteeringModel());
        writeFakeTimes(key, *figures[i]);
    }
    writeRecord("arcade", TrackModel());
    writeRecord("arcade", changed<AeroModel>(cars.at("arcade").front()));
}

void Cars::writeBrakesAndTyres() const {
    std::string models;
    for (const Row& brake : cars.at("brakes"))
        models += lines(brake["name"], changed<BrakeModel>(brake));
    write<BrakeModel>("brakemodels", enclose("brakemodels", models));
    for (const Row& tyre : cars.at("tyres"))
        writeRecord(tyre["name"], changed<TyreModel>(tyre));
}

}  // namespace

bool dynamics(char** arguments) {
    const std::filesystem::path made = arguments[0];
    std::filesystem::remove_all(made / "Dynamics");  // also what the tables no longer name
    const Cars cars(made);
    cars.writeTeams();
    cars.writeChassis();
    cars.writeTracks();
    cars.writeBrakesAndTyres();

    // The game reads all of this from one file.
    const MadeFiles files(made);
    LoadGameDatabases();
    writeFile(made / "Dynamics/dynamics.bin", DynamicsDatabase::Prepare());
    return true;
}

}  // namespace corvanta::samplegen
