#pragma once

namespace corvanta {

class CarLogic;

// The computer's drivers of one race, one for each car. Each publishes its car's controls under the car's
// name with ".aiinput" behind. As it stands here, the field has no drivers.
class AIField {
public:
    virtual ~AIField() = default;

    virtual void AddDriver(CarLogic&) {}  // in the order of the cars; the car is in the world's list already

    // A step, after the cars have been tracked and ordered. Between the two the pit-stop controller runs: it
    // may begin or end a car's pit sequence, send it along another line, or place it.
    virtual void Observe() {}  // where each car is, who is near it, the gaps and the traffic order
    virtual void Drive() {}    // lanes, speeds, steering and pedals; publishes the controls

    // After each of these the driver has to find its place afresh.
    virtual void OnCarPlaced(CarLogic&) {}  // it stands somewhere else, in its new zone
    virtual void OnPitSequenceStart(CarLogic&) {}
    virtual void OnPitSequenceEnd(CarLogic&) {}
};

}  // namespace corvanta
