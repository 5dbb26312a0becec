#pragma once

#include <array>

#include "modes/network/predicted_car.h"
#include "modes/network/race_messages.h"
#include "modes/network/remote_car.h"

namespace corvanta {

class CarLogic;
class RaceWorld;

// Sends the cars of a network race between the games, in a star round the master. The other games send it the
// controls of their players' cars; the master simulates all cars and sends them back, and the others move
// theirs to where the master's are. Car i belongs to grid slot i.
class CarStreams {
public:
    static constexpr u32 sendInterval = RemoteCar::recordInterval;
    // In each step a car moves by this share of the distance to where its records put it. If that is farther
    // than `farthestSlide`, it jumps there.
    static constexpr f32 blendFactor = 0.2f;
    static constexpr f32 farthestSlide = 8;  // m

    explicit CarStreams(RaceWorld& raceWorld);  // publishes this game's own stream
    ~CarStreams() { Disconnect(); }
    CarStreams(const CarStreams&) = delete;
    CarStreams& operator=(const CarStreams&) = delete;

    object_id_t OwnStream() const { return ownStream; }
    MasterStreams PublishAllCars();  // once, by a master

    // Connects the cars of all players who are ready. With `underAI`, the master's AI drives all cars.
    void Connect(const GridConfig& grid, const MasterStreams& fromMaster, int slot, bool underAI);
    void Disconnect();
    void Drop(int slot);
    bool IsSilent(int slot) const;  // its player, or the master, has sent something, but not lately

    // The seconds by which a player's view is ahead of the session's time, except in the master's game: he
    // sees the moment at which his controls reach the master. His own car is predicted, the others follow by
    // dead reckoning.
    f32 Lead() const { return lead; }

    // Receive comes before a step of the world, Apply and Send after it.
    void Receive();  // gives the cars their controls
    void Apply();    // moves the cars to their places, except in the master's game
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
    PredictedCar ownCar;     // not used by the master
    MasterStreams outbound;  // used only by the master
    object_id_t ownStream;
    int ownSlot = 0;
    bool isMaster = false, hasPlayer = false;
    u32 steps = 0;
    f64 now = 0;  // s, the session's time without the jitter of the frames
    f32 lead = 0;
};

}  // namespace corvanta
