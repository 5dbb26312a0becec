#pragma once

#include <type_traits>
#include <vector>

#include "core/maths/vector.h"
#include "core/text/strings.h"

namespace corvanta {

// The name under which records declare members of a type. A further value type needs this name and
// an overload of ReadValue beside the type itself.
template <class T>
constexpr const char* TypeName = nullptr;
template <>
inline constexpr const char* TypeName<bool> = "bool";
template <>
inline constexpr const char* TypeName<i32> = "int";
template <>
inline constexpr const char* TypeName<u32> = "u_int";
template <>
inline constexpr const char* TypeName<u8> = "u_char";
template <>
inline constexpr const char* TypeName<f32> = "float";
template <>
inline constexpr const char* TypeName<v4f> = "v4f";
template <>
inline constexpr const char* TypeName<String> = "String";
template <>
inline constexpr const char* TypeName<Strings> = "Strings";
template <>
inline constexpr const char* TypeName<std::vector<v4f>> = "v4f[]";

// Read the text of an element. False leaves the value as it was.
bool ReadValue(bool& value, StringRef text);  // true, on, yes, 1 or false, off, no, 0; else false
bool ReadValue(i32& value, StringRef text);   // 0 when the text is no number; so for all types of numbers
bool ReadValue(u32& value, StringRef text);
bool ReadValue(u8& value, StringRef text);  // the low 8 bits
bool ReadValue(f32& value, StringRef text);
bool ReadValue(v4f& value, StringRef text);  // "x,y,z,w"; false with fewer commas
bool ReadValue(String& value, StringRef text);
bool ReadValue(Strings& value, StringRef text);           // words between blanks
bool ReadValue(std::vector<v4f>& value, StringRef text);  // vectors between colons; bad ones are left out

// Refers to a value of any of these types.
class ValueRef {
public:
    template <class T>
    requires(!std::is_same_v<T, ValueRef>) ValueRef(T& value)
        : address(&value),
          typeName(TypeName<T>),
          reader([](void* target, StringRef text) { return ReadValue(*static_cast<T*>(target), text); }) {}

    const void* Address() const { return address; }
    StringRef Type() const { return typeName; }
    bool Read(StringRef text) const { return reader(address, text); }

private:
    void* address;
    const char* typeName;
    bool (*reader)(void* target, StringRef text);
};

}  // namespace corvanta
