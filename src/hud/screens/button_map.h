#pragma once

#include <array>

#include "devices/input_device.h"

namespace corvanta {

// What a button means to a screen. The tables have 16 of these meanings, of which screens use the first nine.
enum class LogicalButton { Left, Right, Up, Down, Confirm, AlternativeConfirm, Back, Start, Select };

// The screens' view of one player's controller, whether it is a pad or a wheel.
class ButtonMap {
public:
    explicit ButtonMap(int playerIndex);

    static void ResetAll();          // for a new scene
    static ButtonMap& GetCurrent();  // the first player's: screens respond to nobody else

    // Each of these first checks which controller the player has now. Without one nothing is pressed.
    const InputDevice* Refresh();            // null without a controller
    bool JustPressed(LogicalButton button);  // since the poll before
    bool IsHeld(LogicalButton button);
    bool AnyHeld();

    Button Get(LogicalButton button) const { return (*table)[size_t(button)]; }

private:
    int player;
    const std::array<Button, 16>* table;  // a controller of unknown kind keeps the last one
};

inline bool ConfirmPressed() { return ButtonMap::GetCurrent().JustPressed(LogicalButton::Confirm); }

}  // namespace corvanta
