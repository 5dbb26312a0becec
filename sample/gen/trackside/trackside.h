#pragma once

#include <string>

// What starts and runs a race from beside the road. Both write below the folder "skins/".
namespace corvanta::samplegen::people {

void writeStartLamps(const std::string& skins);
void writeMarshal(const std::string& skins);

}  // namespace corvanta::samplegen::people
