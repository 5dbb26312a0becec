#pragma once

#include <optional>

#include "audio/commentary/commentary_speech.h"
#include "race/track_state.h"
#include "view/scene_context.h"

namespace corvanta {

// Follows the race of the car that has the view. When a phrase has ended, the next one is about the most
// important topic that has come up.
class Commentator {
public:
    static bool attends(const SceneContext& scene);  // true for a full field, seen in one view

    explicit Commentator(const SceneContext& scene);

    void reset();  // the clock may have leapt
    void update();
    void setPaused(bool paused) { speech.setPaused(paused); }
    bool isSpeaking() const { return speech.isSpeaking(); }

private:
    enum class State { Silent, Introducing, AwaitingStart, Racing, Closing };
    struct Topic {
        bool isPending() const { return spokenTime < eventTime; }
        void raise(f32 time, i32 newValue) { eventTime = time, value = newValue; }

        f32 eventTime = 0, spokenTime = 0;
        i32 value = 0;
    };

    f32 now() const { return session.Time() - beginning; }
    bool hasStarted() const;
    void takeStock();  // records the state that later changes are compared with
    void followFastestLap();
    void sense();
    bool senseMeter();  // false when it is empty
    void sensePosition();
    void choose();
    std::optional<SpeechEvent> eventOfFinish();
    std::optional<SpeechEvent> eventOfMeter();
    SpeechEvent eventOfLastLap();
    std::optional<SpeechEvent> eventOfPosition();
    void sayAboutTheRace(SpeechEvent event);
    void sayAboutTheCar(SpeechEvent event);

    const SceneContext& session;
    const Subscription<TrackState> race;
    const f32 beginning = session.Time();
    const CarModel* const car;  // null when none has a view
    const i32 round;
    CommentarySpeech speech;

    State state = State::Silent;
    Topic finish, meter, lastLap, fastestLap, position;  // the most important first
    i32 toldPlace = 0;                                   // the last place that the commentator has named
    bool expectsLastLap = false;
    f32 fastestTime = 0, beatenTime = 0;  // of the race's laps; 0 for none
};

}  // namespace corvanta
