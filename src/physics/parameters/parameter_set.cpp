#include "physics/parameters/parameter_set.h"

#include <cstring>

#include "core/records/record.h"

namespace corvanta {
namespace {

void reset(const Parameter& parameter, f32& value) { value = parameter.reference; }
void reset(const Parameter& parameter, i32& value) { value = i32(parameter.reference); }
void reset(const Parameter& parameter, FString& text) { text = StringRef(parameter.referenceText); }

void check(const Parameter& parameter, f32& value) {
    const bool senseless = parameter.positive && value <= 0;
    value = std::isfinite(value) && !senseless ? std::clamp(value, parameter.lowest, parameter.highest)
                                               : parameter.reference;
}
void check(const Parameter& parameter, i32& value) {
    value = std::clamp(value, i32(parameter.lowest), i32(parameter.highest));
}
void check(const Parameter&, FString& text) { text.text[15] = 0; }

}  // namespace

void ParameterSet::SetReference(void* record) const {
    std::memset(record, 0, recordSize);
    ForEach(record, [](const Parameter& parameter, auto& member) { reset(parameter, member); });
}

void ParameterSet::Read(void* record, StringRef name) const {
    std::vector<RecordElement> elements;
    elements.reserve(parameters.size());
    ForEach(record, [&](const Parameter& parameter, auto& member) {
        elements.push_back({parameter.element, member});
    });
    ReadRecord({static_cast<const std::byte*>(record), recordSize}, typeName, directory, name, elements);
    TypeManager::instance().RemoveObject(record);
    Check(record);
}

void ParameterSet::Check(void* record) const {
    ForEach(record, [](const Parameter& parameter, auto& member) { check(parameter, member); });
}

}  // namespace corvanta
