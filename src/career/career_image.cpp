#include "career/career_image.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/memory_streams.h"

namespace corvanta {

std::unique_ptr<CareerImage> CareerImage::Read(Input& stream) {
    auto image = std::make_unique<CareerImage>();
    const bool isWhole = stream.read(image.get(), sizeof *image) == sizeof *image;
    if (const char* const fault = isWhole ? image->FindFault() : "it is too short") {
        std::printf("%s: the career is refused: %s\n", stream.describe().text, fault);
        return nullptr;
    }
    return image;
}

bool CareerImage::ReadStandings(Championship& championship) const {
    InputMem stream(standings, sizeof standings);
    return championship.ReadImage(stream);
}

const char* CareerImage::FindFault() const {
    Championship championship;
    if (!ReadStandings(championship))
        return "damaged standings";
    if (championship.GetCurrentRound() != calendar.round)
        return "the standings of another season";
    if (!player.IsValid())
        return "a damaged player";
    if (!HasValidDrivers())
        return "a damaged driver";
    if (!HasValidTeams())
        return "a damaged team";
    if (!inbox.IsValid())
        return "a damaged message";
    if (!calendar.IsValid())
        return "a damaged calendar";
    return nullptr;
}

// Each driver must be there once, and the player last.
bool CareerImage::HasValidDrivers() const {
    const auto isValid = [this](const CareerDriverEntry& driver) {
        return g_Championship.GetDriverSlot(driver.id) >= 0 &&
               std::ranges::count(drivers, driver.id, &CareerDriverEntry::id) == 1 &&
               driver.totalreputation >= 1 && driver.repranking <= CareerDriver::count &&
               driver.raceposition <= CareerDriver::count;
    };
    return std::ranges::all_of(drivers, isValid) &&
           drivers[CareerDriver::count - 1].id == StringRef(playerRefName).hash();
}

// Each team must be there once, and the player where his contract puts him.
bool CareerImage::HasValidTeams() const {
    const Contract& contract = player.currentContract;
    return std::ranges::all_of(teams, [&](const CareerTeam& team) {
        return team.IsValid() && g_Championship.GetTeamSlot(team.id) >= 0 &&
               std::ranges::count(teams, team.id, &CareerTeam::id) == 1 &&
               team.playerPosition == (team.name.is(contract.team) ? contract.position : NoSeat);
    });
}

}  // namespace corvanta
