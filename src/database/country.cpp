#include "database/country.h"

namespace corvanta {
namespace {

constinit Countries countries;

}  // namespace

Country::Country(StringRef recordName) : name(recordName), rndNames("countries\\", recordName) {
    ReadRecord(*this, "country", "Countries/", name,
               {
                   {"nationality", nationality},
                   {"TLA", TLA},
                   {"flagsmall", flagsmall},
                   {"oriental", oriental},
                   {"rndNames", rndNames},
                   {"tvFlagID", tvFlagID},
               });
}

Countries& Countries::instance() { return countries; }

void Countries::Add(StringRef name) {
    if (!Find(name.hash()))
        RecordCollection::Add(name);
}

}  // namespace corvanta
