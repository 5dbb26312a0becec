#pragma once

#include <string>

namespace corvanta::samplegen {

void writeSkies(const std::string& folder);  // all of tables/skies.txt, three pictures each

}  // namespace corvanta::samplegen
