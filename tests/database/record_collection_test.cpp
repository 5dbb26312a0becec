#include "database/record_collection.h"

#include <gtest/gtest.h>

#include "database/country.h"
#include "database/driver.h"
#include "database/track.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

template <class Records>
std::string namesOf(const Records& records) {
    std::string names;
    for (const auto& record : records)
        names += std::string(record->name) + " ";
    return names;
}

TEST(RecordCollection, LoadsTheNamedListsOneBehindTheOther) {
    const TextFiles files{{"drivers.xml",
                           "<drivers>\n"
                           "<season>\n  ash\n  birch\n</season>\n"
                           "<classic>\n  oak\n  ash\n</classic>\n"
                           "</drivers>\n"}};
    Drivers drivers;
    drivers.Load("drivers.season");
    drivers.Load("drivers.classic");
    drivers.Load("drivers.nobody");
    EXPECT_EQ(namesOf(drivers), "ash birch oak ash ");
}

TEST(RecordCollection, FindsTheFirstOfANameInAnyLetterCase) {
    const char* const names[] = {"ash", "birch", "BIRCH"};
    Drivers drivers;
    EXPECT_EQ(drivers.Find(StringRef("ash").hash()), nullptr);
    drivers.AddAll(Strings(3, names));
    EXPECT_EQ(drivers.GetIndex(StringRef("Birch").hash()), 1);
    EXPECT_EQ(drivers.Find(StringRef("Birch").hash()), &drivers[1]);
    EXPECT_EQ(drivers.FindByName("bIRCH"), &drivers[1]);
    EXPECT_EQ(drivers.GetIndex(StringRef("elm").hash()), -1);
    EXPECT_EQ(drivers.FindByName("elm"), nullptr);
}

TEST(RecordCollection, CountriesAndTracksAreThereOnce) {
    const char* const names[] = {"Utopia", "UTOPIA", "Arcadia", "Utopia"};
    Countries countries;
    countries.AddAll(Strings(4, names));
    EXPECT_EQ(namesOf(countries), "Utopia Arcadia ");
    Tracks tracks;
    tracks.AddAll(Strings(4, names));
    EXPECT_EQ(namesOf(tracks), "Utopia Arcadia ");
}

}  // namespace
}  // namespace corvanta
