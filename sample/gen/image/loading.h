#pragma once

#include <string>

namespace corvanta::samplegen {

// Draws the pictures of tables/loading.txt.
void drawLoadingPictures(const std::string& made);

}  // namespace corvanta::samplegen
