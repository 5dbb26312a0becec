#pragma once

#include <optional>
#include <random>
#include <string>

#include "core/streams/wad.h"
#include "tests/support/text_files.h"

namespace corvanta {

// Cuts the bytes short, or changes a few of them: more often near the start, where the counts are.
void damageAtRandom(std::string& bytes, std::mt19937& random);

// While this exists, each file of the sample disc whose name has this ending is damaged with this chance,
// also in archives within archives.
class DamagedDisc {
public:
    DamagedDisc(const std::string& ending, f32 chance, u32 seed);

    int damagedFiles = 0;

private:
    std::optional<TextFiles> file;
    std::optional<Wad> overlay;
};

}  // namespace corvanta
