#pragma once

#include <string>

#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {

// The commentator's banks, the same in all languages. He has no voice: each event is a cue on a marimba.
void writeSpeechBanks(const Table& cues, const std::string& made);

}  // namespace corvanta::samplegen
