#include "ui/captions/caption_facts.h"

#include "database/country.h"
#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"
#include "ui/lua_localised.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr StringRef unknownName = "-";

template <class Record>
const Country* countryOf(const Record* record) {
    return record ? Countries::Find(record->country) : nullptr;
}

int flagOf(const Country* country) { return country ? country->tvFlagID : 0; }

}  // namespace

StringRef CaptionName(const Driver* driver) { return driver ? StringRef(driver->name_tv) : unknownName; }
StringRef CaptionName(const Team* team) { return team ? StringRef(team->fullname) : unknownName; }
int CaptionFlag(const Driver* driver) { return flagOf(countryOf(driver)); }
int CaptionFlag(const Team* team) { return flagOf(countryOf(team)); }
int CaptionTyreMaker(const Team* team) { return team ? team->wheel_vendor : 0; }

StringRef CaptionRaceCountry() {
    const Country* const country = countryOf(SceneContext::current ? SceneContext::current->track : nullptr);
    if (!country)
        return unknownName;
    const StringRef translated =
        LuaLocalised::get()->getTranslationForString(hashStrings("country.", country->name));
    return translated == unknownName ? country->toString() : translated;
}

}  // namespace corvanta
