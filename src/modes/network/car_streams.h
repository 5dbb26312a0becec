#pragma once

#include <array>

#include "modes/network/predicted_car.h"
#include "modes/network/race_messages.h"
#include "modes/network/remote_car.h"

namespace corvanta {

class CarLogic;
class RaceWorld;

// The cars of a network race on their way between the games: a star round the master. The others send him the
// controls of their cars; he simulates all cars and sends them back, and the others put theirs where his are.
// Car i belongs to grid slot i.
class CarStreams {
public:
    static constexpr u32 sendInterval = RemoteCar::recordInterval;
    // A car goes this share of its way, in a step, to where its records lead. From farther away it leaps
    // there.
    static constexpr f32 blendFactor = 0.2f;
    static constexpr f32 farthestSlide = 8;  // m

    explicit CarStreams(RaceWorld& raceWorld);  // publishes the own stream
    ~CarStreams() { Disconnect(); }
    CarStreams(const CarStreams&) = delete;
    CarStreams& operator=(const CarStreams&) = delete;

    object_id_t OwnStream() const { return ownStream; }
    MasterStreams PublishAllCars();  // once, by a master

    // For the cars of all who are ready. Under the AI, the master's drivers have all cars.
    void Connect(const GridConfig& grid, const MasterStreams& fromMaster, int slot, bool underAI);
    void Disconnect();
    void Drop(int slot);
    bool IsSilent(int slot) const;  // its player, or the master, has sent something, but not lately

    // A player who isn't the master sees the race so many seconds before it happens, when his controls have
    // reached the master: his own car by prediction, the others by dead reckoning.
    f32 Lead() const { return lead; }

    // Round a step of the world.
    void Receive();  // gives the cars their controls
    void Apply();    // gives the cars their places, but for the master's
    void Send();

private:
    struct Link {
        object_id_t inbound;  // the master's stream of the car; for the master, its player's
        CarStateRecord received;
        RemoteCar remote;
        NetworkCarInput input;
    };

    void AdvanceClock();
    void FollowWayToMaster();
    bool PredictOwnCar(CarLogic& car, const RemoteCar& remote);
    void SendCar(int slot, object_id_t stream) const;

    RaceWorld& world;
    std::array<Link, GridConfig::maxSlots> links;
    PredictedCar ownCar;     // of one who isn't the master
    MasterStreams outbound;  // a master's
    object_id_t ownStream;
    int ownSlot = 0;
    bool isMaster = false, hasPlayer = false;
    u32 steps = 0;
    f64 now = 0;  // s, the session's time without the jitter of the frames
    f32 lead = 0;
};

}  // namespace corvanta
