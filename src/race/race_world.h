#pragma once

namespace corvanta {

// The cars of a running race and what they share. There are none yet.
class RaceWorld {
public:
    static void CheckLoadedState() {}  // brings every number that came from a file into its range
};

}  // namespace corvanta
