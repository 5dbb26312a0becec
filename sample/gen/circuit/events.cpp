#include "sample/gen/circuit/events.h"

#include <algorithm>

#include "sample/gen/common/files.h"

namespace corvanta::samplegen {

constexpr const char* firstCircuit = "ashdene";  // which stands in for those that aren't there yet

std::vector<Event> allEvents() {
    const std::vector<std::string> circuits = circuitKeys();
    const Tables world = readTables("tables/world.txt");
    std::vector<Event> events;
    for (const Row& row : world.at("tracks")) {
        const bool hasCircuit = std::ranges::count(circuits, row["key"]) > 0;
        events.push_back({row, int(events.size()), hasCircuit ? row["key"] : firstCircuit});
    }
    return events;
}

std::vector<Event> eventsOn(const std::string& circuit) {
    std::vector<Event> events = allEvents();
    std::erase_if(events, [&](const Event& event) { return event.circuit != circuit; });
    return events;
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
    return "tracks/" + circuit + "/" + (circuit == firstCircuit ? "ash" : circuit);
}

}  // namespace corvanta::samplegen
