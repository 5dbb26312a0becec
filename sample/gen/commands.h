#pragma once

namespace corvanta::samplegen {

// Each command prints what went wrong and answers false.
bool pack(char** arguments);   // archive, directory of the files that the build has made, output
bool check(char** arguments);  // manifest

}  // namespace corvanta::samplegen
