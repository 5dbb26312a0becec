#pragma once

namespace corvanta {

// The game's sound front end. It makes no sound yet.
class AudioManager {};

}  // namespace corvanta
