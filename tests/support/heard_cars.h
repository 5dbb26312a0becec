#pragma once

#include <deque>

#include "audio/audio_manager.h"
#include "audio/sound_task.h"
#include "cars/car_visual.h"
#include "database/driver.h"
#include "tests/support/car_field.h"
#include "tests/support/sound_recording.h"
#include "view/state_sequence.h"

namespace corvanta {

// A car without physics or picture: the test writes its blocks.
struct HeardCar : StandingCar {
    static constexpr f32 topRpm = 18700;

    HeardCar(StringRef name, v4f place, int soundId);

    void SetRpm(f32 rpm);
    void Drive(f32 kmh, f32 rpm, f32 throttle);  // along z

    Driver driver{"heard"};
    CarModel car;
    std::unique_ptr<EngineSound> sound;
};

// The sound of a race on the sample disc's banks, at the default volumes and on the stepped clock. Cars move
// by their velocities, and the camera is the test's own.
class HeardCars {
public:
    struct TestCamera : CameraController {
        TestCamera() : CameraController({}) {}
        void Update(SceneView&) override {}
        CameraMode GetModeId() const override { return mode; }
        int GetTarget() const override { return shot; }

        CameraMode mode = CM_Driver;
        int shot = 0;
    };

    static void StartEngine();  // once, before the first of these

    explicit HeardCars(std::vector<v4f> swooshPoints = {});
    ~HeardCars();

    HeardCar& AddPlayer(int soundId = 0);  // at the origin; the camera rides in it
    HeardCar& AddRival(v4f place, int soundId = 2);
    void StandAt(v4f eye, v4f lookingAt);  // a cut to a trackside camera

    void Update();  // a frame's sound, while the clock stands
    void Frames(int count);
    Recording Hear(int frames);

    SceneView& View() { return *views[0]; }

    std::deque<HeardCar> cars;
    SoundTask::Views views;
    SoundTask task{views};
    const std::shared_ptr<TestCamera> camera = std::make_shared<TestCamera>();

private:
    StateSequence sequence{"test", {}};
};

}  // namespace corvanta
