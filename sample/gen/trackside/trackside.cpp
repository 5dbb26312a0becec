#include "sample/gen/trackside/trackside.h"

#include "sample/gen/commands.h"

namespace corvanta::samplegen {

bool trackside(char** arguments) {
    const std::string skins = arguments[0] + std::string("/skins/");
    people::writeStartLamps(skins);
    people::writeMarshal(skins);
    return true;
}

}  // namespace corvanta::samplegen
