#include "sample/gen/circuit/events.h"

#include <algorithm>
#include <stdexcept>

#include "sample/gen/common/files.h"

namespace corvanta::samplegen {

std::vector<Event> allEvents() {
    const std::vector<std::string> circuits = circuitKeys();
    const Tables world = readTables("tables/world.txt");
    std::vector<Event> events;
    for (const Row& row : world.at("tracks")) {
        if (std::ranges::count(circuits, row["key"]) == 0)
            row.fail("there is no folder " + circuitFolder(row["key"]));
        events.push_back({row, int(events.size())});
    }
    return events;
}

Event eventOn(const std::string& circuit) {
    for (const Event& event : allEvents())
        if (event.key() == circuit)
            return event;
    throw std::runtime_error("no row of [tracks] in tables/world.txt has the key " + circuit);
}

std::vector<std::string> circuitKeys(const std::string& folder) {
    std::vector<std::string> keys;
    for (std::string name : listFolder(folder))
        if (name.ends_with('/'))
            keys.push_back(name.substr(0, name.size() - 1));
    return keys;
}

std::string circuitFolder(const std::string& circuit) { return "circuits/" + circuit; }

std::string trackStem(const std::string& circuit) {
    return "tracks/" + circuit + "/" + (circuit == "ashdene" ? "ash" : circuit);
}

}  // namespace corvanta::samplegen
