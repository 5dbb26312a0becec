#include <cstdio>
#include <map>
#include <set>
#include <utility>

#include "database/country.h"
#include "database/driver.h"
#include "database/game_databases.h"
#include "database/race_strategy.h"
#include "database/team.h"
#include "database/track.h"
#include "sample/gen/check/check_records.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

// Finds what the data files of the loaded records lack. The game says nothing then: it takes a default,
// or the value of the file's next record.
class RecordCheck {
public:
    void look(const void* record);
    int report() const;  // the number of faults

private:
    std::map<HString, String> elementNames;  // all that occur anywhere, by their hashes
    std::set<std::pair<String, HString>> missing;
    int unknownRecords = 0;
};

void RecordCheck::look(const void* record) {
    TypeManager& types = TypeManager::instance();
    const TypeInstance& source = *types.FindObject(record);
    XMLDocument file;
    file.Load(String(source.directory, source.name, ".xml"));
    String text;
    if (!XMLElement(file, text, source.elementPath)) {
        std::fprintf(stderr, "%s%s is listed, but there is no such record\n", source.directory.text,
                     source.name.text);
        unknownRecords++;
        return;
    }

    std::set<HString> elements;
    for (StringRef rest = StringRef(text).after("<"); !rest.empty(); rest = rest.after("<")) {
        const StringRef name = rest.before(">");
        elements.insert(name.hash());
        elementNames.try_emplace(name.hash(), name);
    }
    for (const TypeField& field : types.FindType(source.type)->fields) {
        if (!elements.contains(field.name))
            missing.emplace(String(source.directory, source.name), field.name);
    }
}

int RecordCheck::report() const {
    int faults = unknownRecords;
    for (const auto& [record, hash] : missing) {
        const auto element = elementNames.find(hash);
        const String name = element == elementNames.end() ? hash2String(hash.value) : element->second;
        if (name == "rndNames")  // the game makes one from the country's name
            continue;
        std::fprintf(stderr, "%s has no element %s\n", record.text, name.text);
        faults++;
    }
    return faults;
}

}  // namespace

int checkRecords(const std::string& made) {
    const MadeFiles files(made);
    LoadGameDatabases();

    RecordCheck check;
    for (const auto& country : Countries::instance())
        check.look(country.get());
    for (const auto& driver : g_Drivers)
        check.look(driver.get());
    for (const auto& team : g_Teams)
        check.look(team.get());
    for (const auto& track : g_Tracks) {
        check.look(track.get());
        for (const f32 fuel : {1.0f, 0.75f, 0.5f}) {
            const RaceStrategy strategy(track->name, fuel);
            check.look(&strategy);
        }
    }
    int faults = check.report();

    const std::map<std::string, Table> world = readTables("tables/world.txt");
    const auto compare = [&](const char* kind, int count) {
        const int rows = int(world.at(kind).size());
        if (count == rows)
            return;
        std::fprintf(stderr, "%d %s are loaded, but the tables have %d\n", count, kind, rows);
        faults++;
    };
    compare("teams", g_Teams.size());
    compare("drivers", g_Drivers.size());
    compare("tracks", g_Tracks.size());
    compare("countries", Countries::instance().size());
    return faults;
}

}  // namespace corvanta::samplegen
