#pragma once

#include <atomic>

#include "core/thread.h"
#include "devices/polled_device.h"
#include "devices/wheels/wheel_port.h"

namespace corvanta {

// Finds and reads up to two steering wheels and makes an input device for each: "wheel(0/0)" and
// "wheel(1/0)". The driver takes one call at a time, and each takes a while. So a thread makes the calls, and
// a frame uses the results of those that are done.
class WheelManager : public PolledDevice {
public:
    WheelManager();
    ~WheelManager() override;

    void Poll() override;
    String GetName() const override { return "LogitechWheels"; }

private:
    class WheelThread : public Thread {
    public:
        explicit WheelThread(WheelManager& owner) : Thread(Priority::Level2), manager(owner) {
            name = "wheels";
        }
        void Run() override;
        void Stop();

        Semaphore work{Semaphore::Type::Signal};

    private:
        WheelManager& manager;
        std::atomic<bool> stopping = false;
    };

    void closeWheels();
    void openWheels();
    bool makeNextCall();  // on the thread; false when none waits

    WheelQueue queue;
    WheelPort ports[WheelOperations::maxWheels] = {{0, queue}, {1, queue}};
    int wheelCount = 0;    // the first ports have them
    bool skipped = false;  // the last frame was skipped, as there was no wheel

    platform::wheels::Report arriving[WheelOperations::maxWheels];  // the driver's while a read lasts
    platform::wheels::Report latest[WheelOperations::maxWheels];    // of the last read that is done
    Semaphore reportLock{Semaphore::Type::Mutex};                   // over `latest`

    WheelThread thread{*this};
};

}  // namespace corvanta
