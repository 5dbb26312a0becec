#pragma once

#include <string>

namespace corvanta::samplegen::park {

void writeSkies(const std::string& folder);  // all of tables/skies.txt, three pictures each

}  // namespace corvanta::samplegen::park
