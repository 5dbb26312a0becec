#pragma once

#include <optional>

#include "ui/widgets/virtual_keyboard.h"

namespace corvanta {

// The menus' keyboard within a race, for the name of a record's holder. While it is open, held buttons
// repeat slowly.
class NameEntry : public VirtualKeyboard {
public:
    NameEntry() { onActivate(); }
    ~NameEntry() { Deactivate(); }
    NameEntry(const NameEntry&) = delete;
    NameEntry& operator=(const NameEntry&) = delete;

    void Activate();    // begins an empty name
    void Deactivate();  // for a screen that is left before the name is confirmed

    void SetMaxLength(i32 characters) { setMaxLength(characters); }
    void SetText(StringRef name) { setString(name); }  // refused when it has an illegal character
    String GetText() const { return getFinalString(); }
    bool IsDone() const { return havePressedConfirm(); }

    // Both are called once a frame while the keyboard is open.
    void Update();
    void Draw();

private:
    void ReadKeyboards();
    void ReadController();

    std::optional<int> savedRepeatPeriod;
};

}  // namespace corvanta
