#include "modes/network/car_streams.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "online/network_system.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

object_id_t publishCarStream() {
    const CarStateRecord none;
    return PublishGASStream(&none, sizeof none);
}

}  // namespace

CarStreams::CarStreams(RaceWorld& raceWorld) : world(raceWorld), ownStream(publishCarStream()) {}

MasterStreams CarStreams::PublishAllCars() {
    for (size_t slot = 0; slot < world.cars.size(); ++slot)
        outbound[slot] = publishCarStream();
    return outbound;
}

void CarStreams::Connect(const GridConfig& grid, const MasterStreams& fromMaster, int slot, bool underAI) {
    Disconnect();
    ownSlot = slot;
    isMaster = NetworkSystem::IsMaster();
    hasPlayer = !underAI;
    lead = 0;
    world.switches.allAI = underAI && isMaster;

    for (CarLogic* car : world.cars) {
        const int index = car->Index();
        Link& link = links[size_t(index)];
        if (index == ownSlot && !underAI)
            car->UsePlayerInput();
        else
            car->SetInputSource(&link.input);

        if (!grid.IsFlagged(index) || (isMaster && index == ownSlot))
            continue;
        link.inbound =
            isMaster ? std::bit_cast<object_id_t>(grid.GetChoice(index)) : fromMaster[size_t(index)];
        SubscribeGASStream(link.inbound, &link.received, sizeof link.received);
    }
}

void CarStreams::Disconnect() {
    for (int slot = 0; slot < GridConfig::maxSlots; ++slot)
        Drop(slot);
}

void CarStreams::Drop(int slot) {
    Link& link = links[size_t(slot)];
    if (link.inbound.IsValid())
        UnsubscribeGASStream(link.inbound);
    link = {};
}

bool CarStreams::IsSilent(int slot) const {
    const Link& link = links[size_t(slot)];
    const bool isMarked = link.received.controls.buttons & CarControlBlock::ControllerMissing;
    return link.remote.IsKnown() && (link.remote.IsSilent(f32(now)) || (isMarked && !isMaster));
}

// A step may come early or late in its frame, and at racing speed a millisecond is 8 cm. So this clock
// advances by whole steps and is only pulled towards the session's.
void CarStreams::AdvanceClock() {
    constexpr f64 pull = 0.1, largestLag = RemoteCar::longestCarry;
    now += GameClock::Step();
    const f64 lag = NetworkSystem::GetSessionTime() - now;
    now += std::abs(lag) > largestLag ? lag : lag * pull;
}

void CarStreams::Receive() {
    AdvanceClock();
    for (CarLogic* car : world.cars) {
        Link& link = links[size_t(car->Index())];
        if (!link.inbound.IsValid())
            continue;
        link.remote.Take(link.received, f32(now), world.racingLine);
        link.input.controls = link.remote.Controls(f32(now));
        if (!isMaster)
            continue;

        // After the flag the master's AI drives instead of the player's, which would steer a round trip late.
        u32& buttons = link.input.controls.buttons;
        if (car->IsRaceOver())
            car->SetAutoDrive(buttons & CarControlBlock::ByAI);
        buttons &= CarControlBlock::playersButtons;  // ByAI would give the car the AI's grip and brakes
    }
}

// The controls also wait for the master's next step. A measured ping may be too long, after a lost packet,
// but never too short, so `lead` falls faster than it rises.
void CarStreams::FollowWayToMaster() {
    constexpr f32 rise = 0.002f, fall = 0.05f;  // a step
    const f32 pings = g_Clients[0].ping + g_Clients[NetworkSystem::GetMasterClientId()].ping;
    const f32 way = std::min(pings / 2 + GameClock::Step(), RemoteCar::longestCarry);
    lead += (way - lead) * (lead == 0 ? 1 : way > lead ? rise : fall);
}

void CarStreams::Apply() {
    if (isMaster)
        return;
    if (hasPlayer)
        FollowWayToMaster();
    for (CarLogic* car : world.cars) {
        const RemoteCar& remote = links[size_t(car->Index())].remote;
        if (!remote.IsKnown() || (car->Index() == ownSlot && PredictOwnCar(*car, remote)))
            continue;
        RigidBodyState& body = car->dynamics.state;
        CarStateRecord record = CaptureCarRecord(*car, f32(now));
        const CarStateRecord carried = remote.CarriedTo(f32(now), lead);
        const bool isNear = length(carried.Position() - record.Position()) < farthestSlide;
        BlendCarRecord(record, carried, isNear ? blendFactor : 1);
        ApplyCarRecord(record, body);
        remote.GiveMotion(body, f32(now), lead);
        if (car->Index() == ownSlot)
            ownCar.Begin(body, now + lead);
    }
}

// False when the car must go where its records put it, like the others.
bool CarStreams::PredictOwnCar(CarLogic& car, const RemoteCar& remote) {
    if (!hasPlayer || car.IsAutoDriven() || car.IsRaceOver() || remote.IsSilent(f32(now)))
        return false;
    const bool isTouching = car.dynamics.telemetry.contactKind != NoContact;
    return ownCar.Follow(car.dynamics.state, now + lead, remote.Newest(), isTouching);
}

void CarStreams::Send() {
    if (++steps % sendInterval != 0)
        return;
    if (!isMaster)
        return SendCar(ownSlot, ownStream);
    for (const CarLogic* car : world.cars)
        if (car->IsPresent())
            SendCar(car->Index(), outbound[size_t(car->Index())]);
}

void CarStreams::SendCar(int slot, object_id_t stream) const {
    CarStateRecord record = CaptureCarRecord(*world.cars[size_t(slot)], f32(now));
    // From the master, ControllerMissing means that the car's player is silent, so that the others see why it
    // has stopped. A player who has only lost his controller isn't silent.
    record.controls.buttons &= ~CarControlBlock::ControllerMissing;
    if (isMaster && IsSilent(slot))
        record.controls.buttons = CarControlBlock::ControllerMissing;
    GASObjectSendWithPayload(stream, &record, sizeof record);
}

}  // namespace corvanta
