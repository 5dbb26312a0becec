#pragma once

#include "core/maths/matrix.h"

namespace corvanta {

// A lamp at infinity. Its changes reach the global set at once.
class Light {
public:
    Light(v4f shines, u32 bgr);  // where it shines to; 0xBBGGRR
    ~Light();
    Light(const Light&) = delete;
    Light& operator=(const Light&) = delete;

    void SetDirection(v4f shines);
    void SetColour(u32 bgr);
    void SetColourVector(v4f newColour);

    v4f direction;  // towards the light
    v4f colour;     // red, green and blue, 0 to 1
};

// Up to three lights, owned by their creators, as matrices for the vector unit: a normal times the first
// matrix gives the intensity of each light, and the intensities times the second one give a colour.
class LightSet {
public:
    void AddLight(Light* light);  // ignored when the set is full; limits the light's colour to 1
    void RemoveLight(Light* light);
    void Clear();   // ambient becomes white; the matrices stay until the next Update
    void Update();  // after a change of `ambient`

    static LightSet global;  // lights everything that is drawn

    Matrix directionMatrix = none;  // row 3 is the ambient light
    Matrix colourMatrix = none;     // the lights' colours; both matrices are 0 without lights
    v4f ambient{1, 1, 1, 1};

private:
    static constexpr int maxLights = 3;
    static constexpr Matrix none{{}, {}, {}, {}};

    Light* lights[maxLights] = {};
    int count = 0;
};

}  // namespace corvanta
