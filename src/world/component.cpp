#include "world/component.h"

#include <cstring>

#include "world/component_registry.h"

namespace corvanta {

Component::Component() { ComponentRegistry::instance().Add(this); }
Component::~Component() { ComponentRegistry::instance().Remove(this); }

void DataComponent::Capture(void* holder) const { std::memcpy(holder, state, size); }
void DataComponent::Restore(const void* holder) { std::memcpy(state, holder, size); }
void DataComponent::Copy(const void* from, void* to) const { std::memcpy(to, from, size); }
void DataComponent::Save(Output& stream) const { stream.write(state, int(size)); }
bool DataComponent::Load(Input& stream) { return stream.read(state, int(size)) == int(size); }

}  // namespace corvanta
