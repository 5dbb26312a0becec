#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "platform/types.h"

namespace corvanta::samplegen {

std::string numberText(f32 value);  // the shortest that reads as the same value

// A child element of a record: a text, a number or a flag.
struct Element {
    template <class T>
    Element(std::string tag, const T& value) : name(std::move(tag)) {
        if constexpr (std::is_same_v<T, bool>)
            text = value ? "true" : "false";
        else if constexpr (std::is_integral_v<T>)
            text = std::to_string(value);
        else if constexpr (std::is_floating_point_v<T>)
            text = numberText(f32(value));
        else
            text = value;
    }

    std::string name;
    std::string text;
};

// The lines of a data file, in the form in which the game finds them: <type name="name">, then each
// element on a line of its own.
std::string record(const std::string& type, const std::string& name, const std::vector<Element>& elements);
std::string elementLines(const std::vector<Element>& elements);         // as in a record
std::string enclose(const std::string& tag, const std::string& lines);  // several records in one file

}  // namespace corvanta::samplegen
