#pragma once

#include <span>

#include "physics/parameters/f_string.h"
#include "platform/numbers.h"

namespace corvanta {

// One member of a record of figures: the element of the data file that gives it, its place in the record, and
// its value when the file gives none.
struct Parameter {
    enum class Type { Float, Int, Text };

    const char* element;
    size_t offset;
    f32 reference;
    f32 lowest, highest;  // between them the formulas stay finite
    Type type = Type::Float;
    const char* referenceText = "";
    bool positive = false;  // the reference value replaces 0 and anything below

    static constexpr Parameter Positive(const char* element, size_t offset, f32 reference, f32 lowest,
                                        f32 highest) {
        return {element, offset, reference, lowest, highest, Type::Float, "", true};
    }
    static constexpr Parameter Count(const char* element, size_t offset, f32 reference, f32 lowest,
                                     f32 highest) {
        return {element, offset, reference, lowest, highest, Type::Int};
    }
    static constexpr Parameter Text(const char* element, size_t offset, const char* reference) {
        return {element, offset, 0, 0, 0, Type::Text, reference};
    }
};

// All that is known of one kind of record: its name, the directory of its data files, its members in
// reading order. The records are plain bytes, which files and saved states hold as they are.
struct ParameterSet {
    const char* typeName;
    const char* directory;
    size_t recordSize;
    std::span<const Parameter> parameters;

    void SetReference(void* record) const;          // all bytes between the members become 0
    void Read(void* record, StringRef name) const;  // members that the file lacks stay; then checks all
    void Check(void* record) const;                 // brings all members into their range

    // Calls use(parameter, member) for each member, which is an f32, an i32 or an FString.
    template <class Use>
    void ForEach(void* record, Use use) const {
        for (const Parameter& parameter : parameters) {
            void* const member = static_cast<std::byte*>(record) + parameter.offset;
            switch (parameter.type) {
                case Parameter::Type::Float:
                    use(parameter, *static_cast<f32*>(member));
                    break;
                case Parameter::Type::Int:
                    use(parameter, *static_cast<i32*>(member));
                    break;
                case Parameter::Type::Text:
                    use(parameter, *static_cast<FString*>(member));
                    break;
            }
        }
    }
};

}  // namespace corvanta
