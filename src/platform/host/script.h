#pragma once

#include <string_view>

#include "platform/host_heap.h"
#include "platform/types.h"

// Input scripts. Each line is a field number, a device and an action, such as "120 pad0 press cross".
namespace platform::script {

struct Action {
    u32 field;  // it takes effect when this field begins
    void (*run)(const Action& action);
    i32 value[4] = {};
};
using Actions = HostVector<Action>;

// The words of a line, one by one.
class Words {
public:
    explicit Words(std::string_view line) : rest(line) {}

    std::string_view next();                           // empty after the last one
    bool number(i32 lowest, i32 highest, i32& value);  // false when the next word isn't one in this range
    bool number(f32 lowest, f32 highest, f32& value);
    bool quoted(std::string_view& text);  // between double quotes, with its blanks
    bool oneOf(std::initializer_list<const char*> names, i32& index);
    bool atEnd() const { return Words(*this).next().empty(); }

private:
    std::string_view rest;
};

// Turns the words after a device's name into actions; false when they can't be read.
using Reader = bool (*)(Words& words, u32 field, Actions& actions);

void registerDevice(const char* name, Reader reader);  // before main runs

// Runs the actions that are due: devices call it before they answer. The first call reads the script
// of the settings; a line that can't be read ends the program.
void update();

}  // namespace platform::script
