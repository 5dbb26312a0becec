#include "cars/cockpit/driver_gestures.h"

#include <algorithm>
#include <cmath>

#include "cars/car_visual.h"
#include "cars/cockpit/visor_overlay.h"
#include "core/maths/random_range.h"

namespace corvanta {

namespace {

bool isCalm(const DrivingCues& cues) {
    const bool isShaken = cues.speedFactor > 0.3f && cues.roughness > 1.25f;
    return cues.speedFactor <= 0.9f && cues.speedFactor + std::abs(cues.bend) <= 1.2f && !isShaken;
}

void applyLayerAt(AnimBlendLayer& layer, f32 time, f32 weight) {
    layer.player.time = time;
    layer.player.speed = 0;
    if (weight > 0)
        layer.Update(std::min(weight, 1.0f));
}

}  // namespace

DriverGestures::DriverGestures(AnimatedModel& driverBody)
    : body(driverBody),
      gestureLayer(body.QuatBones(), nullptr),
      holdLayer(body.QuatBones(), body.animations[size_t(body.FindAnimation("ReleaseLeft"))]),
      gestureList{body.FindAnimation("ReleaseLeft"), body.FindAnimation("ReleaseRight"),
                  body.FindAnimation("ButtonLeft"), body.FindAnimation("ButtonRight")},
      visorGesture(body.FindAnimation("Visor")) {}

void DriverGestures::Update(f32 clock, const DrivingCues& cues, int racePosition, VisorOverlay& visor) {
    constexpr f32 retrySeconds = 0.5f;
    if (clock < std::exchange(lastClock, clock)) {
        playing = false;
        nextTime = lastVisorWipe = 0;
    }
    if (playing)
        return Play(clock, visor);

    visor.TearOff(std::nullopt);
    if (clock < nextTime)
        return;
    if (!isCalm(cues)) {
        nextTime = clock + retrySeconds;
        return;
    }
    gestureLayer.SetAnimation(
        body.animations[size_t(Choose(clock, cues, racePosition, visor.visorDirt.Coverage()))]);
    playing = true;
    startTime = clock;
}

StringRef DriverGestures::Playing() const {
    return playing ? StringRef(gestureLayer.player.animation->name) : "";
}

void DriverGestures::Play(f32 clock, VisorOverlay& visor) {
    constexpr f32 leadSeconds = 0.25f;  // before and after the animation
    constexpr f32 holdTime = 1, holdFadeSeconds = 0.25f, gestureFadeSeconds = 0.5f;
    constexpr f32 tearFrom = 0.6f, tearUntil = 0.895f;  // s of the visor's animation
    const AnimResource* const animation = gestureLayer.player.animation;
    const f32 played = clock - startTime - leadSeconds;
    if (played > animation->length + leadSeconds) {
        playing = false;
        const f32 patience = (1 - std::abs(mood)) * RandomRange(5, 30);
        nextTime = clock + patience + RandomRange(2, 5);
        return;
    }
    const f32 time = std::clamp(played, 0.0f, animation->length);
    const f32 fromEnd = std::min(time, animation->length - time);
    applyLayerAt(holdLayer, holdTime, fromEnd / holdFadeSeconds);
    applyLayerAt(gestureLayer, time, fromEnd / gestureFadeSeconds);

    const bool tears =
        animation == body.animations[size_t(visorGesture)] && time > tearFrom && time < tearUntil;
    visor.TearOff(tears ? std::optional((time - tearFrom) / (tearUntil - tearFrom)) : std::nullopt);
}

int DriverGestures::Choose(f32 clock, const DrivingCues& cues, int racePosition, f32 dirt) {
    const f32 sinceWipe = clock - lastVisorWipe;
    if ((dirt > 0.75f && sinceWipe > 10) || (dirt > 0.25f && sinceWipe > 120)) {
        lastVisorWipe = clock;
        return visorGesture;
    }
    // The driver calms down, unless the ground is rough or his position has changed.
    mood *= 0.95f;
    if (cues.roughness > 1)
        mood += (1 - cues.roughness - mood) * 0.2f;
    mood = std::clamp(mood + f32(racePosition - std::exchange(lastPosition, racePosition)), -1.0f, 1.0f);
    return PickGesture();
}

// Any gesture but the last one.
int DriverGestures::PickGesture() {
    const auto picked = gestureList.begin() + platform::nextRandom() % (gestureList.size() - 1);
    std::rotate(picked, picked + 1, gestureList.end());
    return gestureList.back();
}

}  // namespace corvanta
