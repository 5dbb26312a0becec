#include "world/component.h"

#include <cstring>

#include "world/component_registry.h"

namespace corvanta {

Component::Component() { ComponentRegistry::instance().Add(this); }
Component::~Component() { ComponentRegistry::instance().Remove(this); }

void DataComponent::Capture(void* holder) const { std::memcpy(holder, blockStart, blockSize); }
void DataComponent::Restore(const void* holder) { std::memcpy(blockStart, holder, blockSize); }
void DataComponent::Copy(const void* from, void* to) const { std::memcpy(to, from, blockSize); }
void DataComponent::Save(Output& stream) const { stream.write(blockStart, int(blockSize)); }
bool DataComponent::Load(Input& stream) { return stream.read(blockStart, int(blockSize)) == int(blockSize); }

}  // namespace corvanta
