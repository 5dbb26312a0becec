#include "career/career_player.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "career/avatar/avatar_files.h"
#include "core/streams/input.h"
#include "core/text/strings.h"
#include "database/championship.h"
#include "database/country.h"
#include "database/team.h"

namespace corvanta {
namespace {

void keepBest(u8& best, int place) {
    if (place > 0 && place < best)
        best = u8(place);
}

StringRef firstLetters(StringRef word, int count) { return {word.text, std::min(word.length, count)}; }

// Sets the name in all forms that the drivers' records have.
void nameDriver(Driver& record, StringRef name) {
    Strings words = split(name, ' ');
    words.removeEmpty();
    if (words.empty())
        return;
    const bool hasSurname = words.size() > 1;
    record.forename = words[0];
    record.surname = words[hasSurname ? 1 : 0];
    record.name_tv = toUpperLatin1(record.surname);
    record.initname = hasSurname ? String(firstLetters(record.forename, 1), ". ", record.surname) : words[0];
    String letters = record.surname;
    letters.removeChar('\xA0');  // a no-break space, as in "de Luca"
    record.abbrev = record.abbrev_tv = toUpperLatin1(firstLetters(letters, 3));
}

}  // namespace

void CareerHistory::Reset() {
    seasonSlot = races = finishes = teamCount = 0;
    testScore = 0;
    std::ranges::fill(teams, CareerName());
    for (int slot = 0; slot < careerLength; ++slot)
        ResetSlot(slot);
}

void CareerHistory::ResetSlot(int slot) {
    points[slot] = poles[slot] = wins[slot] = 0;
    bestGrid[slot] = bestFinish[slot] = championshipPosition[slot] = noPlace;
}

void CareerHistory::AddTeam(StringRef name) {
    const auto isIt = [&](const CareerName& team) { return team.is(name); };
    if (teamCount < maxTeams && std::none_of(teams, teams + teamCount, isIt))
        teams[teamCount++] = name;
}

void CareerHistory::AddRace(int grid, int finish, int racePoints) {
    ++races;
    poles[seasonSlot] += grid == 1;
    wins[seasonSlot] += finish == 1;
    keepBest(bestGrid[seasonSlot], grid);
    keepBest(bestFinish[seasonSlot], finish);
    points[seasonSlot] += u32(racePoints);
}

int CareerHistory::TotalPoles() const { return std::accumulate(poles, std::end(poles), 0); }

int CareerHistory::TotalWins() const { return std::accumulate(wins, std::end(wins), 0); }

int CareerHistory::TotalPoints() const { return int(std::accumulate(points, std::end(points), 0u)); }

bool CareerHistory::IsValid() const {
    const auto isPlace = [](u8 place) { return place >= 1 && place <= noPlace; };
    const auto isTeam = [](const CareerName& team) { return team.ends() && g_Teams.FindByName(team); };
    return seasonSlot >= 0 && seasonSlot < careerLength && std::isfinite(testScore) && finishes <= races &&
           std::ranges::all_of(bestGrid, isPlace) && std::ranges::all_of(bestFinish, isPlace) &&
           teamCount <= maxTeams && std::all_of(teams, teams + teamCount, isTeam);
}

bool CareerPlayerRecord::IsValid() const {
    return CareerHistory::IsValid() && name.ends() && nationality.ends() &&
           (nationality.empty() || Countries::Find(nationality.view())) && nextContract.IsValid() &&
           currentContract.IsValid() && std::isfinite(testTime) && std::isfinite(testTargetTime);
}

CareerPlayer& CareerPlayer::Get() {
    static CareerPlayer player;
    return player;
}

// Also forgets the next contract: it was signed in another career.
void CareerPlayer::Reset() { Load({}, driver); }

void CareerPlayer::Load(const CareerPlayerRecord& saved, CareerDriver* own) {
    static_cast<CareerPlayerRecord&>(*this) = saved;
    reserved = 0;
    driver = own;
    ApplyToDriver();
}

// A driver who returns to a team that he has left begins anew there.
void CareerPlayer::SignContract(const Contract& contract) {
    const bool goesOn = contract.team.is(currentContract.team) && isSeat(currentContract.position);
    if (isSeat(contract.position))
        AddTeam(contract.team);
    if (goesOn && racesWithTeam != currentContract.length)
        ResetContractCounters();
    else
        ResetTeamCounters();
    currentContract = contract;
}

void CareerPlayer::RaceDone() {
    const int round = g_Championship.GetCurrentRound() - 1;
    ++racesWithTeam;
    if (driver->HasResult(round)) {
        pointsWithTeam += u32(driver->RoundPoints(round));
        finishes += g_Championship.GetRaceTime(round, driver->id).kind == ResultTime::finished;
        AddRace(driver->GridPosition(round), driver->FinishPosition(round), driver->RoundPoints(round));
    }
    championshipPosition[seasonSlot] = u8(driver->Standing());
}

void CareerPlayer::SetReputation(i32 reputation) {
    if (!driver)
        return;
    driver->totalreputation = std::max(reputation, 1);
    driver->SetRollingReputation(i32(u32(reputation) >> 1));
}

void CareerPlayer::ApplyToDriver() {
    if (!driver || !driver->record)
        return;
    Driver& record = *driver->record;
    nameDriver(record, name);
    if (const Country* const country = Countries::Find(nationality.view()))
        record.country = country->name;
    record.podiumhead = String("drivers/playerdriver/Head", dec(fileExists(avatarHeadFile(head)) ? head : 0));
    record.helmetdir = String("drivers/playerdriver/Helmet",
                              dec(fileExists(avatarHelmetFile(helmet, "HelmetHiShiny.mip")) ? helmet : 0));
}

void CareerPlayer::ResetTeamCounters() {
    pointsWithTeam = racesWithTeam = 0;
    testTime = 0;
    testTargetTime = 1;
    ResetContractCounters();
}

void CareerPlayer::ResetContractCounters() {
    betterTestThanMate = 1;
    racesWithLowerReputation = positionObjFails = beatTeamMateFails = racesWithBestTotalReputation = 0;
    raceObjective = testsWithTeam = 0;
}

}  // namespace corvanta
