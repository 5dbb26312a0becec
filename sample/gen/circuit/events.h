#pragma once

#include <string>
#include <vector>

#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {

// One of the season's races, a row of [tracks] in tables/world.txt.
struct Event {
    Row row;
    int index;

    const std::string& key() const { return row["key"]; }  // also the name of its folder in circuits/
};

std::vector<Event> allEvents();
Event eventOn(const std::string& circuit);
std::vector<std::string> circuitKeys(const std::string& folder = "circuits");

std::string circuitFolder(const std::string& circuit);  // of its tables
std::string trackStem(const std::string& circuit);      // of the game's files: "tracks/polder/polder"

}  // namespace corvanta::samplegen
