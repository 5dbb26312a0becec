#include <gtest/gtest.h>

#include <algorithm>

#include "database/game_databases.h"
#include "physics/parameters/dynamics_database.h"
#include "tests/physics/parameters/equal_databases.h"
#include "tests/support/console.h"
#include "tests/support/sample_disc.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

constexpr const char* preparedFile = "dynamics/dynamics.bin";

TEST(SampleCars, AreTheSameFromThePreparedFileAndFromTheirOwnFiles) {
    mountSampleDisc();
    LoadGameDatabases();

    TextFiles noFiles{};
    const DynamicsDatabase prepared;
    EXPECT_EQ(noFiles.opened[preparedFile], 1);
    EXPECT_TRUE(
        std::ranges::none_of(noFiles.opened, [](const auto& file) { return file.first.ends_with(".xml"); }));

    {
        const TextFiles otherVersion{{preparedFile, ""}};
        const DynamicsDatabase rebuilt;
        ExpectEqual(prepared, rebuilt);
    }

    int size = 0;
    const std::unique_ptr<char[]> whole = Input::load(preparedFile, size);
    const TextFiles cutShort{{preparedFile, std::string(whole.get(), size / 2)}};
    Console console;
    const DynamicsDatabase mended;
    const std::string lines = console.text();
    EXPECT_EQ(std::ranges::count(lines, '\n'), 1) << lines;
    ExpectEqual(prepared, mended);
}

}  // namespace
}  // namespace corvanta
