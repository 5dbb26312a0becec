#include "physics/parameter_set.h"

#include <cstring>

#include "core/record.h"
#include "physics/f_string.h"

namespace corvanta {
namespace {

template <class Use>
auto withMember(void* record, const Parameter& parameter, Use use) {
    void* const member = static_cast<std::byte*>(record) + parameter.offset;
    switch (parameter.type) {
        case Parameter::Type::Int:
            return use(*static_cast<i32*>(member));
        case Parameter::Type::Text:
            return use(*static_cast<FString*>(member));
        default:
            return use(*static_cast<f32*>(member));
    }
}

void reset(f32& value, const Parameter& parameter) { value = parameter.reference; }
void reset(i32& value, const Parameter& parameter) { value = i32(parameter.reference); }
void reset(FString& text, const Parameter& parameter) { text = StringRef(parameter.referenceText); }

void check(f32& value, const Parameter& parameter) {
    const bool senseless = parameter.lowest == Parameter::aboveZero && value < parameter.lowest;
    value = std::isfinite(value) && !senseless ? std::clamp(value, parameter.lowest, parameter.highest)
                                               : parameter.reference;
}
void check(i32& value, const Parameter& parameter) {
    value = std::clamp(value, i32(parameter.lowest), i32(parameter.highest));
}
void check(FString& text, const Parameter&) { text.text[15] = 0; }

}  // namespace

void ParameterSet::SetReference(void* record) const {
    std::memset(record, 0, recordSize);
    for (const Parameter& parameter : parameters)
        withMember(record, parameter, [&](auto& member) { reset(member, parameter); });
}

void ParameterSet::Read(void* record, StringRef name) const {
    std::vector<RecordElement> elements;
    elements.reserve(parameters.size());
    for (const Parameter& parameter : parameters) {
        const ValueRef value = withMember(record, parameter, [](auto& member) { return ValueRef(member); });
        elements.push_back({parameter.element, value});
    }
    ReadRecord({static_cast<const std::byte*>(record), recordSize}, typeName, directory, name, elements);
    TypeManager::instance().RemoveObject(record);
    Check(record);
}

void ParameterSet::Check(void* record) const {
    for (const Parameter& parameter : parameters)
        withMember(record, parameter, [&](auto& member) { check(member, parameter); });
}

}  // namespace corvanta
