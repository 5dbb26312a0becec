#pragma once

#include "core/subscription.h"
#include "physics/car/car_control_block.h"

namespace corvanta {

// Anything that can drive a car.
class CarInputSource {
public:
    virtual ~CarInputSource() = default;
    virtual CarControlBlock GetControls() const = 0;
};

// Touches no controls.
class DefaultInput final : public CarInputSource {
public:
    CarControlBlock GetControls() const override { return {}; }
};

// The block that is published under a name; zeros while there is none.
class PublishedInput final : public CarInputSource {
public:
    explicit PublishedInput(HString name) : block(name) {}
    CarControlBlock GetControls() const override { return *block; }

private:
    const Subscription<CarControlBlock> block;
};

}  // namespace corvanta
