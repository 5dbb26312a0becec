#pragma once

#include <optional>
#include <random>
#include <string>

#include "core/streams/wad.h"
#include "tests/support/text_files.h"

namespace corvanta {

// Cuts the bytes short, or changes a few of them: more often near the start, where the counts stand.
void damageAtRandom(std::string& bytes, std::mt19937& random);

// While it lasts, the sample disc's files whose names have this ending come damaged, each with a chance.
// Those of archives within archives do too.
class DamagedDisc {
public:
    DamagedDisc(const std::string& ending, f32 chance, u32 seed);

    int damagedFiles = 0;

private:
    std::optional<TextFiles> file;
    std::optional<Wad> overlay;
};

}  // namespace corvanta
