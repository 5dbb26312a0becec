#pragma once

#include "core/text/string_ref.h"
#include "render/scene/light.h"

namespace corvanta {

// A light as a ".lights" file holds it. The file is an ambient colour, a count, and that many of these.
struct StoredLight {
    v4f direction;  // of the rays
    v4f colour;
};
static_assert(sizeof(StoredLight) == 32);

// The lights of a race: a sun with the compass heading of the file's brightest light, and a weak low one from
// the side.
class TrackLights {
public:
    explicit TrackLights(StringRef path);  // a missing file has no lights
    ~TrackLights();                        // leaves the global set empty

    void Install();  // makes them the global set

private:
    void Arrange(v4f baseDirection);

    Light sun{{}, 0}, fill{{}, 0};
};

}  // namespace corvanta
