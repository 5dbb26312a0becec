#pragma once

#include <array>

#include "models/skin/posed_model.h"

namespace corvanta {

struct DrivingCues;
class VisorOverlay;

// What a driver does with his hands on quiet stretches: he loosens his grip, presses a button, or tears the
// dirty strip off his visor.
class DriverGestures {
public:
    explicit DriverGestures(AnimatedModel& driverBody);  // must have its animations, and outlive this object

    // Lays the gesture over the body's steering pose, or decides whether one begins.
    void Update(f32 clock, const DrivingCues& cues, int racePosition, VisorOverlay& visor);
    void ClearVisorTime() { lastVisorWipe = 0; }

    StringRef Playing() const;  // the name of the gesture's animation; empty between gestures

private:
    void Play(f32 clock, VisorOverlay& visor);
    int Choose(f32 clock, const DrivingCues& cues, int racePosition, f32 dirt);
    int PickGesture();

    AnimatedModel& body;
    AnimBlendLayer gestureLayer, holdLayer;
    std::array<int, 4> gestureList;  // of the body's animations; the one played last is at the end
    const int visorGesture;

    bool playing = false;
    f32 startTime = 0;  // s; all times are the race's
    f32 nextTime = 0;   // the earliest for the next gesture
    f32 lastClock = 0, lastVisorWipe = 0;
    f32 mood = 0;  // -1 to 1; the further from 0, the more restless the driver is
    int lastPosition = 10;
};

}  // namespace corvanta
