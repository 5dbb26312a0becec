#pragma once

namespace corvanta {

class CarLogic;

// The computer's drivers of one race, one for each car. Each publishes its car's controls under the car's
// name plus ".aiinput". This base class has no drivers.
class AIField {
public:
    virtual ~AIField() = default;

    virtual void AddDriver(CarLogic&) {}  // in the order of the cars; the car is in the world's list already

    // The AI's part of a step, after the cars have been tracked and ordered. Between the calls the pit-stop
    // controller runs: it may begin or end a car's pit sequence, send it along another line, or place it.
    virtual void Observe() {}  // where each car is, who is near it, the gaps and the traffic order
    virtual void Drive() {}    // lanes, speeds, steering and pedals; publishes the controls

    // After each of these the driver must find its place again.
    virtual void OnCarPlaced(CarLogic&) {}  // the car has been put somewhere else, and its zone is set
    virtual void OnPitSequenceStart(CarLogic&) {}
    virtual void OnPitSequenceEnd(CarLogic&) {}
};

}  // namespace corvanta
