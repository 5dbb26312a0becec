#pragma once

#include "core/data_registry.h"
#include "physics/car/car_control_block.h"

namespace corvanta {

// Anything that can drive a car.
class CarInputSource {
public:
    virtual ~CarInputSource() = default;
    virtual CarControlBlock GetControls() const = 0;
};

// Touches nothing.
class DefaultInput final : public CarInputSource {
public:
    CarControlBlock GetControls() const override { return {}; }
};

// The block that is published under a name; zeros while there is none.
class PublishedInput final : public CarInputSource {
public:
    explicit PublishedInput(HString name) : key(name) { DataRegistry::Subscribe(key, &block); }
    ~PublishedInput() override { DataRegistry::Unsubscribe(key, &block); }
    PublishedInput(const PublishedInput&) = delete;
    PublishedInput& operator=(const PublishedInput&) = delete;

    CarControlBlock GetControls() const override { return *block; }

private:
    const HString key;
    const CarControlBlock* block;
};

}  // namespace corvanta
