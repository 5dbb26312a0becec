#pragma once

#include "ai/line_maths.h"

namespace corvanta {

// What can keep a driver from racing.
struct Troubles {
    u32 missingParts = 0;  // CarParts
    u32 status = 0;        // CarStatus
    bool raceIsOver = false;
    bool isOutOrOffRoad = false;  // then a car that has lost a wheel stops for good
};

// What a driver does about his troubles: he slows down, pulls aside or stops.
class AIIncidentDecision {
public:
    // In order of urgency, the most urgent first.
    enum State : i32 {
        Stopped,
        WheelLost,
        WingLost,
        SuspensionBroken,
        BlackFlag,
        BlueFlag,
        YellowFlag,
        RaceOver,
        Idle = 9,
    };

    void Update(const Troubles& troubles);

    bool IsIdle() const { return level == Calm; }
    bool CapsSpeed() const { return Has(Stop | Slow | Ease); }
    bool PullsAside() const { return Has(Aside); }
    bool IsBandUnlimited() const { return Has(BandUnlimited); }  // he may leave the road
    bool IgnoresGaps() const { return Has(NoGapTarget); }

    f32 CapSpeed(f32 limit, f32 speed, f32 trafficSpeed) const;

    // The offset that the driver aims for while he pulls aside. He goes to the side on which his slot lies,
    // or else to the side with more room, and keeps to it as long as he pulls aside.
    f32 PullAside(int slot, f32 lateral, LateralRange edges);

    bool IsSound() const { return state >= Stopped && state <= Idle && level >= Wrecked && level <= Calm; }

private:
    enum Level : i32 { Wrecked, Damaged, Flagged, Finished, Calm };
    enum Conduct : u32 {
        Stop = 0x1,
        Slow = 0x2,
        Ease = 0x4,
        CapByTraffic = 0x8,
        Aside = 0x10,
        StayOnTrack = 0x20,
        SideNegative = 0x40,
        SidePositive = 0x80,
        BandUnlimited = 0x100,
        NoGapTarget = 0x200,
    };

    // What one kind of trouble asks of the driver.
    struct Request {
        u32 signs;  // not 0 while there is such trouble
        State state;
        Level level;
        u32 sets, keeps;  // flags of `conduct`
    };

    bool Has(u32 any) const { return conduct & any; }
    static State DefaultOf(Level level);
    void SetLevel(Level which, bool isRaised);
    void Grant(const Request& request);

    State state = Idle;
    Level level = Calm;
    u32 conduct = 0;
};

}  // namespace corvanta
