#pragma once

#include "core/text/string_ref.h"

// The names and icons that captions show for the database's records. Without a record a name is "-" and an
// icon 0.

namespace corvanta {

struct Driver;
struct Team;

StringRef CaptionName(const Driver* driver);
StringRef CaptionName(const Team* team);
int CaptionFlag(const Driver* driver);
int CaptionFlag(const Team* team);
int CaptionTyreMaker(const Team* team);

// The country of the current scene's track, in the player's language if that has a name for it.
StringRef CaptionRaceCountry();

}  // namespace corvanta
