#pragma once

#include <array>
#include <optional>
#include <tuple>

#include "cameras/television/clock_watch.h"
#include "core/subscription.h"
#include "race/track_state.h"
#include "view/camera_controller.h"

namespace corvanta {

class CarModel;
class ReplayDirector;

// The television director of one view: every few seconds, or at once when there is news, it picks the car to
// show and the kind of camera.
class ReplayCameraDirector {
public:
    enum class Kind { OnBoard, Trackside, Tracking };

    explicit ReplayCameraDirector(ReplayDirector& owner) : director(owner) {}
    void Start();  // with the first car; the television cameras must exist

    void Enable() { active = true; }
    void Disable() { active = false; }
    bool IsActive() const { return active; }
    void StayOnCar();  // keeps the car that the view shows now, until a search is due
    void Update();     // each frame while it is active

    bool IsTargetInteresting() const { return interests[targetIndex].interesting; }
    bool IsAboutToCut() const { return active && requestTime; }  // for a few frames

private:
    // Worth a cut at once, unless the present shot shows something as good.
    enum class News { None, LeaderInLane, LeadersStop, Crash, Win };

    struct CarInterest {
        void Evaluate(const CarModel& car, f32 now, i32 lapTotal);

        f32 score = 0;  // only a car above 0 is picked
        News news = News::None;
        bool interesting = false;

    private:
        void NoticeCrash(const CarModel& car, f32 now);
        bool IsWreck(f32 now) const;
        News FindNews(const CarModel& car, f32 now, i32 lapTotal) const;
        News FindNewsOfPits(const CarModel& car, f32 now) const;

        std::optional<f32> slowSince;
        std::optional<f32> crashTime;  // reset when the car has got going again
        v4f lastVelocity;
        f32 lastTime = 0;    // long ago, so that the first look finds no crash
        bool leads = false;  // is among the first three; in the pits, was so before them
    };

    size_t CarCount() const;
    size_t ViewedIndex() const;
    f32 ShotAge(f32 now);  // must be called in each update
    bool HasNews() const;
    bool IsSearchDue(f32 now) const;
    size_t ProposeCar() const;  // the target when no car is worth showing
    void RequestTarget(size_t index);
    void SetCameraKind();
    Kind PickKind();

    ReplayDirector& director;
    const Subscription<TrackState> race;
    bool active = false;
    ClockWatch clock;

    std::array<CarInterest, maxRaceCars> interests;  // by the cars' order in the scene
    size_t targetIndex = 0;
    News shown = News::None;         // the news that the target was picked for, while it lasts
    bool staysOnCar = false;         // until the next search, whatever happens to others
    std::optional<f32> requestTime;  // set until the view shows the requested target
    std::tuple<size_t, CameraMode, int> shot{0, CM_None, -1};
    f32 shotStart = 0;
    std::optional<f32> lastSearch;
    std::optional<f32> onBoardEnd;

    // One of the first three is picked, and goes to the end.
    std::array<Kind, 7> kinds{Kind::Tracking,  Kind::Tracking,  Kind::OnBoard,  Kind::Trackside,
                              Kind::Trackside, Kind::Trackside, Kind::Trackside};
};

}  // namespace corvanta
