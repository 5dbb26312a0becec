#pragma once

#include "career/career_player.h"
#include "career/career_team.h"
#include "career/inbox/inbox.h"
#include "database/championship.h"

namespace corvanta {

// A saved career.
struct CareerImage {
    u8 standings[sizeof(Championship)] = {};
    CareerPlayerRecord player;
    CareerDriverEntry drivers[CareerDriver::count];
    CareerTeam teams[CareerTeam::count];
    InboxBlock inbox;
    CalendarBlock calendar;

    // Null, with a line on the console, when the stream is too short or its contents can't be a career.
    static std::unique_ptr<CareerImage> Read(Input& stream);

    bool ReadStandings(Championship& championship) const;

private:
    const char* FindFault() const;  // null when there is none
    bool HasValidDrivers() const;
    bool HasValidTeams() const;
};
static_assert(sizeof(CareerImage) == 24840);

}  // namespace corvanta
