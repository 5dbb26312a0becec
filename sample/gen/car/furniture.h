#pragma once

#include <string>

namespace corvanta::samplegen {

// Makes the models of all furniture that cars can run into, and the picture of their signs.
void writeFurniture(const std::string& made);

}  // namespace corvanta::samplegen
