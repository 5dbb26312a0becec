#include "career/career.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/memory_streams.h"
#include "core/text/strings.h"
#include "database/standings.h"

namespace corvanta {
namespace {

auto* firstWhere(auto& list, auto isIt) {
    const auto found = std::ranges::find_if(list, isIt);
    return found == list.end() ? nullptr : &*found;
}

template <class Entry, size_t count>
std::array<HString, count> idsOf(std::array<Entry, count> list, bool byStandings) {
    if (byStandings)
        SortStandings<Entry>(list,
                             [](const Entry& a, const Entry& b) { return a.Standing() < b.Standing(); });
    std::array<HString, count> ids;
    std::ranges::transform(list, ids.begin(), &Entry::id);
    return ids;
}

StringRef shortNameOf(HString driver) {
    const Driver* const record = g_Drivers.Find(driver);
    return record ? StringRef(record->initname) : "";
}

}  // namespace

Career::Career() {
    CareerPlayer::Get().SetDriver(&drivers.back());
    ReadTeamConditions();
}

void Career::ReadTeamConditions() {
    Strings lines("careermode/TeamsConds.xml", true);
    for (int i = 0; i < CareerTeam::count; ++i) {
        Strings rank = getElement(lines, String("rank", dec(i + 1)));
        if (rank.empty())
            continue;
        const auto integer = [&](StringRef tag) { return elementText(rank, tag).trim().toInt(0); };
        const auto number = [&](StringRef tag) { return elementText(rank, tag).trim().toFloat(0); };
        conditions[size_t(i)] = {number("RCmaxContractScore"),    number("FCminContractScore"),
                                 integer("baseFCLength"),         integer("positionObjective"),
                                 integer("posObjTolerance"),      integer("losingToTeamMate"),
                                 integer("averageExpectedPoints")};
    }
}

bool Career::NewCareer() {
    Driver* const own = g_Drivers.FindByName(playerRefName);
    if (!own || g_Drivers.size() < CareerDriver::count || g_Teams.size() < CareerTeam::count) {
        std::printf("A career needs 10 teams, 20 drivers and the driver \"%s\"\n", playerRefName);
        return false;
    }
    CareerCalendar::Get().NewCareer();
    Inbox::Get()->StartCareer();
    for (int i = 0; i < CareerTeam::count; ++i)
        teams[size_t(i)].InitFromRecord(g_Teams[i], i);
    for (int i = 0; i < CareerDriver::count; ++i)
        drivers[size_t(i)].InitFromRecord(i + 1 < CareerDriver::count ? g_Drivers[i] : *own, u8(i + 1));
    SeedChampionship(false);
    CareerPlayer::Get().Reset();
    UpdatePlayerSeat(CareerPlayer::Get());
    return true;
}

bool Career::LoadFromStream(Input& stream) {
    const auto image = CareerImage::Read(stream);
    if (image)
        Load(*image);
    return image != nullptr;
}

void Career::Load(const CareerImage& image) {
    image.ReadStandings(g_Championship);
    CareerCalendar::Get().Load(image.calendar);
    for (size_t i = 0; i < teams.size(); ++i)
        teams[i].LoadEntry(image.teams[i]);
    for (size_t i = 0; i < drivers.size(); ++i)
        drivers[i].LoadEntry(*g_Drivers.Find(image.drivers[i].id), image.drivers[i]);
    CareerPlayer::Get().Load(image.player, &drivers.back());
    UpdatePlayerSeat(CareerPlayer::Get());
    Inbox::Get()->Load(image.inbox);
}

void Career::save(Output* stream) const {
    if (!stream)
        return;
    const auto image = std::make_unique<CareerImage>();
    OutputMem standings(image->standings, sizeof image->standings);
    g_Championship.WriteImage(standings);
    CareerCalendar::Get().Save(image->calendar);
    std::ranges::copy(teams, image->teams);
    for (size_t i = 0; i < drivers.size(); ++i)
        drivers[i].SaveEntry(image->drivers[i]);
    CareerPlayer::Get().Save(image->player);
    Inbox::Get()->Save(image->inbox);
    stream->write(image.get(), sizeof *image);
}

void Career::Clear() {
    Inbox::Get()->Clear();
    std::ranges::for_each(drivers, &CareerDriver::Clear);
}

void Career::StartNewSeason() {
    CareerPlayer& player = CareerPlayer::Get();
    const i32 type = player.currentContract.type;
    CareerCalendar::Get().NewSeason(type == FixedContract || type == RollingContract);
    std::ranges::for_each(teams, &CareerTeam::SeasonReset);
    std::ranges::for_each(drivers, &CareerDriver::SeasonReset);
    SeedChampionship(true);
    player.seasonSlot = std::min(player.seasonSlot + 1, careerLength - 1);
}

void Career::SeedChampionship(bool byStandings) {
    g_Championship.SetInitialOrder(idsOf(drivers, byStandings), idsOf(teams, byStandings));
}

void Career::UpdateResults() {
    const CareerEvent* const event = CareerCalendar::Get().LastEvent();
    if (!event)
        return;
    if (event->kind == RaceEvent)
        TakeRaceResults();
    if (event->Type() == TestEvent)
        TakeTestResults();
    if (event->kind == TestL3 || event->kind == TestL5)
        ++CareerPlayer::Get().testsWithTeam;
}

void Career::TakeRaceResults() {
    const Championship& season = g_Championship;
    const int round = season.GetCurrentRound() - 1;
    CareerPlayer::Get().RaceDone();
    if (round < 0)
        return;
    for (CareerDriver& driver : drivers)
        driver.RoundDone(round);

    const HString winner = season.GetWinner(round);
    const ResultTime time = season.GetRaceTime(round, winner);
    CareerCalendar::Get().RecordRace(round, shortNameOf(winner), shortNameOf(season.GetPoleSitter(round)),
                                     time.kind == ResultTime::finished ? time.seconds : 0,
                                     season.GetFastestLap(round).time);
}

void Career::TakeTestResults() {
    constexpr f32 noTestTime = 9999999;  // s, slower than any target
    CareerPlayer& player = CareerPlayer::Get();
    const std::optional<TestResult> result = runningTest ? runningTest() : std::nullopt;
    player.testTime = result && result->best > 0 ? result->best : noTestTime;
    if (result)
        player.testTargetTime = result->target;
}

void Career::AssignContract(const Contract* contract) {
    CareerPlayer& player = CareerPlayer::Get();
    const Contract terms = contract ? *contract : player.nextContract;
    CareerTeam* const team = FindTeamByName(terms.team);
    if (!team || (terms.position != NoSeat && !isSeat(terms.position)))
        return;

    CareerTeam* const present = FindTeamOfDriver(playerRefName);
    if (present && present != team)
        present->ChangePlayerPosition(NoSeat);
    team->ChangePlayerPosition(terms.position);

    CareerCalendar::Get().CancelTests();
    if (terms.position == TestSeat || terms.position == SecondSeat)
        CareerCalendar::Get().BookTests(1, 2);
    player.SignContract(terms);
    player.nextContract = {};
    UpdatePlayerSeat(player);
}

// The commentary has no name for the player, so he gets that of the driver whose place he has taken.
void Career::UpdatePlayerSeat(CareerPlayer& player) {
    const Contract& contract = player.currentContract;
    const CareerTeam* const team = FindTeamByName(contract.team);
    const Driver* model = nullptr;
    if (team && contract.type != NoContract && isSeat(contract.position))
        model = g_Drivers.FindByName(contract.position == TestSeat ? team->driver2 : team->testDriver);
    if (player.driver->record)
        player.driver->record->soundid = model ? model->soundid : 0;
}

CareerDriver* Career::FindDriverByName(StringRef name) {
    return firstWhere(drivers, [&](const CareerDriver& driver) { return driver.refname.is(name); });
}

CareerDriver* Career::FindDriverById(HString id) {
    return firstWhere(drivers, [&](const CareerDriver& driver) { return driver.id == id; });
}

CareerTeam* Career::FindTeamById(HString id) {
    return firstWhere(teams, [&](const CareerTeam& team) { return team.id == id; });
}

CareerTeam* Career::FindTeamByName(StringRef name) {
    return firstWhere(teams, [&](const CareerTeam& team) { return team.name.is(name); });
}

CareerTeam* Career::FindTeamOfDriver(StringRef name) {
    return firstWhere(teams, [&](const CareerTeam& team) { return team.Holds(name); });
}

StringRef Career::TeamOfIdentity(StringRef name) {
    const CareerTeam* const found =
        firstWhere(teams, [&](const CareerTeam& team) { return team.name.is(name) || team.Holds(name); });
    return found ? found->name.view() : careerSender;
}

}  // namespace corvanta
