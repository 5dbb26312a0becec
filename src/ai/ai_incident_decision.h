#pragma once

#include "ai/line_maths.h"

namespace corvanta {

// What can keep a driver from racing.
struct Troubles {
    u32 missingParts = 0;  // CarParts
    u32 status = 0;        // CarStatus
    bool raceIsOver = false;
    bool isOutOrOffRoad = false;  // where a car without a wheel stops for good
};

// What a driver does about his troubles: he slows down, pulls aside or stops.
class AIIncidentDecision {
public:
    // The more urgent come first.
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

    // Where to drive while he pulls aside. The side is that of his slot among cars alongside, else the one
    // with more room; it stays until the trouble is another.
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

    // What one trouble asks for.
    struct Request {
        u32 signs;  // of the trouble: 0 without it
        State state;
        Level level;
        u32 sets, keeps;  // of his conduct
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
