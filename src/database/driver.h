#pragma once

#include "database/record_collection.h"

namespace corvanta {

constexpr const char* playerRefName = "playerdriver";  // the record of a career's player

struct Driver : TypedRecord {
    explicit Driver(StringRef recordName);

    StringRef getName() const { return name; }

    String name;
    String country;  // name of its record

    String forename;
    String surname;
    String initname;  // short form
    String abbrev;
    String name_tv;  // in the captions
    String abbrev_tv;

    // Shown as they are written.
    String DOB;
    String PlaceOfBirth;
    String FirstGP;
    String FirstVictory;
    String titles;
    String GPStarts;
    String HighestGridPosition;
    String HighestRaceFinish;
    String TotalPoints;

    // Folders; head and helmet are in resourcedir unless they have their own.
    String resourcedir;
    String podiumhead;
    String helmetdir;
    String helmetModelSuffix;
    bool hasoveralls = false;

    u32 carNumber = 0;  // 0 for drivers who aren't in the season's list
    i32 soundid = 0;

    // Ratings in percent.
    f32 aggression = 0;
    f32 confidence = 0;
    f32 skill = 0;
    f32 consistency = 0;
    f32 concentration = 0;
    f32 reactionTime = 0;

    u32 qualStartOrder2004 = 0;  // place from 1 in the default starting order
    u32 reputation = 0;
    i32 form = 0;
};

using Drivers = RecordCollection<Driver>;
extern Drivers g_Drivers;

}  // namespace corvanta
