#include "database/driver.h"

#include "database/country.h"

namespace corvanta {

constinit Drivers g_Drivers;

Driver::Driver(StringRef recordName) : name(recordName) {
    ReadRecord(*this, "driver", "Drivers/", name,
               {
                   {"forename", forename},
                   {"surname", surname},
                   {"initname", initname},
                   {"abbrev", abbrev},
                   {"name_tv", name_tv},
                   {"abbrev_tv", abbrev_tv},
                   {"country", country},
                   {"resourcedir", resourcedir},
                   {"hasoveralls", hasoveralls},
                   {"podiumhead", podiumhead},
                   {"helmetModelSuffix", helmetModelSuffix},
                   {"soundid", soundid},
                   {"DOB", DOB},
                   {"PlaceOfBirth", PlaceOfBirth},
                   {"FirstGP", FirstGP},
                   {"FirstVictory", FirstVictory},
                   {"titles", titles},
                   {"GPStarts", GPStarts},
                   {"HighestGridPosition", HighestGridPosition},
                   {"HighestRaceFinish", HighestRaceFinish},
                   {"TotalPoints", TotalPoints},
                   {"reputation", reputation},
                   {"form", form},
                   {"aggression", aggression},
                   {"confidence", confidence},
                   {"skill", skill},
                   {"consistency", consistency},
                   {"concentration", concentration},
                   {"reactionTime", reactionTime},
                   {"qualStartOrder2004", qualStartOrder2004},
               });
    if (resourcedir.empty())
        resourcedir = String("drivers/", name);
    Countries::AddCountry(country);
}

}  // namespace corvanta
