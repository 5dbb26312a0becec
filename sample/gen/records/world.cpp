#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "core/text/string.h"
#include "race/weather.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/elements.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

constexpr int lastSeason = 2003;  // the last one that is over when the game begins

std::string capitals(const std::string& text) { return toUpperLatin1(text.c_str()).text; }

const Row& rowOf(const Table& table, const std::string& column, const std::string& key) {
    const auto row = std::ranges::find_if(table, [&](const Row& other) { return other[column] == key; });
    if (row == table.end())
        throw std::runtime_error("tables/world.txt: no " + column + " is called '" + key + "'");
    return *row;
}

// The past of a team or a driver.
struct History {
    History(const Row& row, const Table& tracks)
        : hasWon(row["first victory"] != "-"), firstVictory(hasWon ? row["first victory"] : "None") {
        const std::vector<f64> seasons = row.numbers("seasons");
        firstRace = tracks.front()["circuit"] + " " + std::to_string(int(seasons.at(0)));
        for (const Row& track : tracks) {
            const int first = std::max(int(seasons.at(0)), track.integer("first race"));
            starts += std::max(0, std::min(int(seasons.at(1)), lastSeason) + 1 - first);
        }
    }

    bool hasWon;
    std::string firstVictory;
    std::string firstRace;  // seasons begin on the first track
    int starts = 0;         // one a season on each track that there was
};

// A short race of the season's cars on its first track, from the default grid.
struct SampleRace {
    std::string player;
    bool drivenByAI = true;
    int climate = Sunny;
    int laps = 5;
    bool isAlone = false;
};

class World {
public:
    explicit World(const std::filesystem::path& folder) : made(folder) {}

    void writeLists() const;
    void writeTeams() const;
    void writeDrivers() const;
    void writeCountries() const;
    void writeCareerRanks() const;
    void writeOptions(const std::string& name, const SampleRace& race) const;

private:
    const Table& table(const std::string& name) const { return tables.at(name); }

    const std::filesystem::path made;
    const std::map<std::string, Table> tables = readTables("tables/world.txt");
};

// A file of lists, each with its names on lines of their own.
std::string lists(const std::string& kind, const Table& rows) {
    std::string lines;
    for (size_t i = 0; i < rows.size(); i++) {
        const std::string list = rows[i]["list"];
        if (i == 0 || rows[i - 1]["list"] != list)
            lines += "<" + list + ">\n";
        lines += "    " + rows[i]["key"] + "\n";
        if (i + 1 == rows.size() || rows[i + 1]["list"] != list)
            lines += "</" + list + ">\n";
    }
    return enclose(kind, lines);
}

std::string list(const std::string& kind, const Table& rows, const std::string& key) {
    std::string lines;
    for (const Row& row : rows)
        lines += "    " + row[key] + "\n";
    return enclose(kind, enclose(kind + "2004", lines));
}

void World::writeLists() const {
    writeFile(made / "teams.xml", lists("teams", table("teams")));
    writeFile(made / "drivers.xml", lists("drivers", table("drivers")));
    writeFile(made / "countries.xml", list("countries", table("countries"), "name"));
    writeFile(made / "tracks.xml", list("tracks", table("tracks"), "key"));
}

void World::writeTeams() const {
    const std::map<std::string, std::string> types = {
        {"teams2004", "current"}, {"teamsClassic", "classic"}, {"teamsPlayer", "player"}};
    int number = 0;
    for (const Row& team : table("teams")) {
        const std::string key = team["key"];
        const Row& past = rowOf(table("team histories"), "team", key);
        const History history(past, table("tracks"));
        const int titles = past.integer("drivers' titles"), cups = past.integer("constructors' titles");
        const int wins = history.hasWon ? 3 + 12 * titles + 6 * cups : 0;
        const bool isCurrent = team["list"] == "teams2004";
        const int place = isCurrent ? number++ : 0;

        writeFile(made / "Teams" / (key + ".xml"),
                  record("team", key,
                         {
                             {"fullname", team["full name"]},
                             {"type", types.at(team["list"])},
                             {"driver1", team["driver 1"]},
                             {"driver2", team["driver 2"]},
                             {"teamno", place},
                             {"country", team["country"]},
                             {"base", past["base"]},
                             {"engine", past["engine"]},
                             {"chassis", past["chassis"]},
                             {"firstgp", history.firstRace},
                             {"firstvictory", history.firstVictory},
                             {"drivertitles", titles},
                             {"constructors", cups},
                             {"racewins", wins},
                             {"gpstarts", history.starts},
                             {"totalpoints", 10 * wins + (history.starts - wins) * (10 - place) / 3},
                             {"comment", past["comment"]},
                             {"resourceDir", "teams/" + key},
                             {"model", "cars/" + key + "/" + key},
                             {"carCameraSet", ""},
                             {"wheel_vendor", team.integer("tyres")},
                             {"chassis_texture_name", "cars/shadows/chassis.mip"},
                             {"shortCockpit", team["list"] == "teamsClassic"},
                             {"fridayTester", isCurrent && place >= 4},
                             {"testdrivers", team["test driver"]},
                         }));
    }
}

void World::writeDrivers() const {
    const Table& drivers = table("drivers");
    for (int i = 0; i < int(drivers.size()); i++) {
        const Row& driver = drivers[i];
        const std::string key = driver["key"], name = driver["name"];
        const std::string forename = name.substr(0, name.find(' ')),
                          surname = name.substr(name.find(' ') + 1);
        const std::string shortName = capitals(surname.substr(0, 3));
        const bool isCurrent = driver["list"] == "drivers2004", isPlayer = driver["list"] == "driversCareer";

        const Row& past = rowOf(table("driver histories"), "driver", key);
        const History history(past, table("tracks"));
        const int skill = driver.integer("skill"), start = driver.integer("start");
        const auto best = [&](int otherwise) {
            return history.starts == 0 ? "None" : std::to_string(history.hasWon ? 1 : otherwise);
        };

        writeFile(made / "Drivers" / (key + ".xml"),
                  record("driver", key,
                         {
                             {"forename", forename},
                             {"surname", surname},
                             {"initname", forename.substr(0, 1) + ". " + surname},
                             {"abbrev", shortName},
                             {"name_tv", capitals(surname)},
                             {"abbrev_tv", shortName},
                             {"country", driver["country"]},
                             {"resourcedir", "drivers/" + key},
                             {"hasoveralls", true},
                             {"podiumhead", ""},
                             {"helmetModelSuffix", ""},
                             {"soundid", isPlayer ? 0 : i},
                             {"DOB", past["born"]},
                             {"PlaceOfBirth", past["birthplace"]},
                             {"FirstGP", history.firstRace},
                             {"FirstVictory", history.firstVictory},
                             {"titles", past["titles"]},
                             {"GPStarts", history.starts},
                             {"HighestGridPosition", best(start / 2)},
                             {"HighestRaceFinish", best(start / 3)},
                             {"TotalPoints", history.starts * (skill - 70) / 5},
                             {"reputation", 21 - start},
                             {"form", 0},
                             {"aggression", driver.number("aggression")},
                             {"confidence", (skill + driver.number("aggression")) / 2},
                             {"skill", skill},
                             {"consistency", driver.number("consistency")},
                             {"concentration", driver.number("consistency")},
                             {"reactionTime", isCurrent ? skill - 5 : skill},
                             {"qualStartOrder2004", start},
                         }));
    }
}

void World::writeCountries() const {
    int flag = 0;
    for (const Row& country : table("countries")) {
        const std::string name = country["name"], letters = country["letters"];
        std::vector<Element> elements = {
            {"nationality", country["nationality"]},
            {"TLA", letters},
            {"flagsmall", "Frontend/Textures/Menu/" + std::string(lowerCase(letters.c_str()).text) + ".mip"},
            {"oriental", country["oriental"]},
            {"rndNames", "countries\\" + name},
            {"tvFlagID", flag++},
        };
        if (name == "Finland")  // keeps the game's own value in use
            std::erase_if(elements, [](const Element& element) { return element.name == "rndNames"; });
        writeFile(made / "Countries" / (name + ".xml"), record("country", name, elements));
    }
}

void World::writeCareerRanks() const {
    std::string ranks;
    for (const Row& rank : table("career ranks"))
        ranks += enclose("rank" + rank["rank"], elementLines({
                                                    {"positionObjective", rank["place"]},
                                                    {"posObjTolerance", rank["tolerance"]},
                                                    {"averageExpectedPoints", rank["points"]},
                                                    {"losingToTeamMate", rank["losses"]},
                                                    {"baseFCLength", rank["length"]},
                                                    {"FCminContractScore", rank["fixed"]},
                                                    {"RCmaxContractScore", rank["rolling"]},
                                                }));
    writeFile(made / "careermode" / "TeamsConds.xml", enclose("conditions", ranks));
}

void World::writeOptions(const std::string& name, const SampleRace& race) const {
    std::map<int, std::string> grid;
    for (const Row& team : table("teams"))
        if (team["list"] == "teams2004")
            for (const std::string& driver : {team["driver 1"], team["driver 2"]})
                if (!race.isAlone || driver == race.player)
                    grid[rowOf(table("drivers"), "key", driver).integer("start")] =
                        driver + "@" + team["key"];
    std::string drivers;
    for (const auto& [place, entry] : grid)
        drivers += "\n        " + entry;

    const std::string options = elementLines({
        {"Laps", race.laps},
        {"Climate", race.climate},
        {"ForceAIControl", race.drivenByAI},
        {"MaxCars", int(grid.size())},
        {"Track", table("tracks")[0]["key"]},
        {"Drivers", drivers + "\n    "},
        {"PlayerControlled", race.player},
    });
    writeFile(made / (name + ".options"), enclose("Server", options));
}

}  // namespace

bool world(char** arguments) {
    const std::filesystem::path made = arguments[0];
    // Records that the tables no longer name go. Other generators have files in these folders too.
    std::error_code noFolderYet;
    for (const char* const folder : {"Countries", "Drivers", "Teams"})
        for (const auto& entry : std::filesystem::directory_iterator(made / folder, noFolderYet))
            if (entry.path().extension() == ".xml")
                std::filesystem::remove(entry);

    const World world(made);
    world.writeLists();
    world.writeTeams();
    world.writeDrivers();
    world.writeCountries();
    world.writeCareerRanks();
    world.writeOptions("sample", {.player = "ashgrove", .drivenByAI = false});
    world.writeOptions("view", {.player = "tavernou"});
    world.writeOptions("dry", {.player = "ordiales"});
    world.writeOptions("cockpit", {.player = "ordiales", .laps = 1});
    world.writeOptions("host", {.player = "ordiales", .laps = 1});
    world.writeOptions("attack", {.player = "ashgrove", .laps = 10, .isAlone = true});
    writeFile(made / "driven.options", enclose("Server", elementLines({{"ForceAIControl", true}})));
    world.writeOptions("wet", {.player = "ordiales", .climate = HeavyRain});
    return true;
}

}  // namespace corvanta::samplegen
