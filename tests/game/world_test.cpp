#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "database/country.h"
#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"
#include "game/init_task.h"
#include "startup.h"
#include "tests/support/paths.h"
#include "tests/support/sample_disc.h"
#include "tests/support/text_files.h"

// What the game knows about its world after a start from the sample disc.
namespace corvanta {
namespace {

void start() {
    mountSampleDisc();
    CreateGameSingletons();
}

// One line for each record. An empty text is a gap in the disc's files.
template <class... Numbers>
void list(std::ostream& out, std::initializer_list<StringRef> texts, Numbers... numbers) {
    for (const StringRef text : texts) {
        EXPECT_FALSE(text.empty()) << "in the line of " << texts.begin()->text;
        out << std::string_view(text) << " | ";
    }
    ((out << numbers << ' '), ...);
    out << '\n';
}

template <class Records>
void expectEachFoundByItsName(const Records& records) {
    for (int i = 0; i < records.size(); ++i) {
        String name = records[i].name;
        name.makeUpper();
        EXPECT_EQ(records.GetIndex(name.hash()), i) << name.text;
        EXPECT_EQ(records.FindByName(name), &records[i]) << name.text;
    }
}

TEST(World, HasItsTeamsDriversTracksAndCountries) {
    start();
    RunInitTask();

    struct Entry {
        const char *team, *driver1, *driver2;
        u32 car;  // of the first driver; 0: neither has one
    };
    constexpr Entry entries[] = {
        {"aldermor", "ashgrove", "verrandi", 1}, {"brightwr", "harjala", "calheira", 3},
        {"corrin", "bellandi", "reinfeld", 5},   {"dunmarsh", "wyre", "ordiales", 7},
        {"estavel", "tavernou", "savardin", 9},  {"feldspar", "grauwald", "quintrel", 11},
        {"graywick", "colvert", "vloet", 14},    {"halvane", "merrow", "marchele", 16},
        {"isenby", "vintena", "morishig", 18},   {"jorvale", "takamori", "valkonen", 20},
        {"heritage", "oldfield", "", 0},         {"studio", "playerdriver", "", 0},
    };
    ASSERT_EQ(g_Teams.size(), std::ssize(entries));
    ASSERT_EQ(g_Drivers.size(), 22);
    for (int i = 0; i < g_Teams.size(); ++i) {
        const Entry& entry = entries[i];
        SCOPED_TRACE(entry.team);
        EXPECT_EQ(g_Teams[i].name, entry.team);
        EXPECT_EQ(g_Teams[i].driver1, entry.driver1);
        EXPECT_EQ(g_Teams[i].driver2, entry.driver2);
        const Driver* const driver1 = g_Drivers.FindByName(entry.driver1);
        ASSERT_NE(driver1, nullptr);
        EXPECT_EQ(driver1->carNumber, entry.car);
        if (entry.car) {
            EXPECT_EQ(driver1, &g_Drivers[2 * i]);  // drivers are listed team by team
            EXPECT_EQ(g_Drivers[2 * i + 1].name, entry.driver2);
            EXPECT_EQ(g_Drivers[2 * i + 1].carNumber, entry.car + 1);
        }
    }

    constexpr const char* tracks[] = {"ashdene",  "wattle",   "minasaki", "valdora",  "montelio", "torremar",
                                      "tannried", "lacbrume", "saltpan",  "valcombe", "fernholt", "kaltenau",
                                      "polder",   "suonio",   "brisa",    "altomar",  "pineford", "serralum"};
    ASSERT_EQ(g_Tracks.size(), std::ssize(tracks));
    for (int i = 0; i < g_Tracks.size(); ++i)
        EXPECT_EQ(g_Tracks[i].name, tracks[i]);

    const Countries& countries = Countries::instance();
    std::set<std::string> countryNames;
    for (const auto& country : countries)
        countryNames.insert(country->name.text);
    EXPECT_EQ(countryNames,
              (std::set<std::string>{"Australia", "Brazil", "Britain", "Canada", "Colombia", "Finland",
                                     "France", "Germany", "Italy", "Japan", "Netherlands", "Spain", "USA"}));
    EXPECT_EQ(countries.size(), 13);

    expectEachFoundByItsName(g_Teams);
    expectEachFoundByItsName(g_Drivers);
    expectEachFoundByItsName(g_Tracks);
    expectEachFoundByItsName(countries);
}

TEST(World, LeavesNoTextEmpty) {
    start();
    RunInitTask();
    std::ofstream out(resultPath("world.txt"));
    out << "Teams\n";
    for (const auto& t : g_Teams)
        list(out,
             {t->name, t->fullname, t->country, t->type, t->driver1, t->base, t->engine, t->chassis,
              t->firstgp, t->firstvictory, t->drivertitles, t->constructors, t->racewins, t->gpstarts,
              t->totalpoints, t->comment, t->resourceDir, t->model, t->chassis_texture_name},
             t->teamno, t->wheel_vendor, t->shortCockpit, t->fridayTester);
    out << "\nDrivers\n";
    for (const auto& d : g_Drivers)
        list(out,
             {d->name, d->forename, d->surname, d->initname, d->abbrev, d->name_tv, d->abbrev_tv, d->country,
              d->DOB, d->PlaceOfBirth, d->FirstGP, d->FirstVictory, d->titles, d->GPStarts,
              d->HighestGridPosition, d->HighestRaceFinish, d->TotalPoints, d->resourcedir},
             d->carNumber, d->soundid, d->aggression, d->confidence, d->skill, d->consistency,
             d->concentration, d->reactionTime, d->qualStartOrder2004, d->reputation, d->form);
    out << "\nTracks\n";
    for (const auto& t : g_Tracks)
        list(out,
             {t->name, t->trackName, t->race, t->country, t->location, t->polePosition2003, t->raceWinner2003,
              t->model, t->mapLarge, t->mapSmall},
             t->firstRace, t->LapRecord, t->lapLengthKm, t->laps, t->PitLaneSpeedLimit, t->pitsOnRight,
             t->IllegalLapSurfaceCheck, t->SampleJumpThreshold, t->HotseatTurnTime, t->TimeAttackLapTime,
             t->ChangeabilityFactor, t->BadWeatherBias, t->AvgTemp, t->SkyType, t->ArcadeSkyType,
             t->mapShiftX, t->mapShiftY, t->mapRotation, t->mapScaleX, t->mapScaleY, t->mapLargeSmallScaleX,
             t->mapLargeSmallScaleY);
    out << "\nCountries\n";
    for (const auto& c : Countries::instance())
        list(out, {c->name, c->nationality, c->TLA, c->flagsmall, c->rndNames}, c->tvFlagID);
}

TEST(World, OpensEachFileOnceForEachListAndRecord) {
    start();
    const TextFiles watch{};
    RunInitTask();
    const std::map<std::string, int> lists = {
        {"teams.xml", 3}, {"drivers.xml", 3}, {"tracks.xml", 1}, {"countries.xml", 1}};
    std::map<std::string, int> records;  // in each folder
    for (const auto& [file, count] : watch.opened) {
        if (!file.ends_with(".xml") || file.starts_with("Cars/"))  // the meshes' catalogue has no records
            continue;
        const auto list = lists.find(file);
        EXPECT_EQ(count, list == lists.end() ? 1 : list->second) << file;
        if (list == lists.end())
            ++records[file.substr(0, file.find('/'))];
    }
    EXPECT_EQ(records, (std::map<std::string, int>{{"Countries", 13},
                                                   {"Drivers", 22},
                                                   {"Strategy", 1},  // one without a file
                                                   {"Teams", 12},
                                                   {"Tracks", 18}}));
}

}  // namespace
}  // namespace corvanta
