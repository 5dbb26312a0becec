#pragma once

#include "sample/gen/disc/manifest.h"

namespace corvanta::samplegen {

// Each prints the names that break a rule and returns their number.
int checkKeys();                                             // of teams, drivers, tracks and chassis
int checkNames(const Manifest& manifest, const char* path);  // of the archives' members

}  // namespace corvanta::samplegen
