#pragma once

#include "ui/widgets/keyboard_layout.h"
#include "ui/widgets/pen.h"

namespace corvanta {

// The keyboard on the screen, for a name or another short text. Its owner activates it, passes on the
// presses, updates and draws it in every frame, and leaves when it has been confirmed or cancelled.
class VirtualKeyboard {
public:
    void onInit();      // loads its textures and its font, once
    void onActivate();  // begins a new text; the limits stay
    void onDeactivate() {}
    void onUpdate();
    void onRender();

    // The pad
    void onPadUp() { move(Direction::Up); }
    void onPadDown() { move(Direction::Down); }
    void onPadLeft() { move(Direction::Left); }
    void onPadRight() { move(Direction::Right); }
    void onPadOK();
    void onPadSquare() { deleteFromString(); }
    void onPadCancel() { cancelString(); }
    void onL1() { page = (page + 1) % keyboard_layout::pages; }
    void onR1() { page = (page + keyboard_layout::pages - 1) % keyboard_layout::pages; }

    // What the keys do, at the cursor. The first two return false for an illegal character, but not for a
    // full text.
    bool addToString();
    bool addSpaceToString();
    bool deleteFromString();
    bool confirmString();  // false while the text is too short
    bool cancelString();

    // A real keyboard types at the end of the text.
    bool onKeyDown(i32 code);
    bool addToStringKB(StringRef typed);
    bool addSpaceToStringKB();  // always false
    bool deleteFromStringKB();

    bool havePressedConfirm() const { return confirmed; }
    bool havePressedCancel() const { return cancelled; }
    StringRef getFinalString() const { return text; }

    bool setString(StringRef newText);  // false, and nothing changes, when it holds an illegal character
    bool setTitle(StringRef newTitle);
    void setIllegalCharList(StringRef characters) { illegal = characters; }
    void setSecret(bool isSecret) { secret = isSecret; }  // dots are shown until the next onActivate
    // These keep 8 bits.
    void setMaxLength(i32 characters) { maxLength = u8(characters); }
    void setMinLength(i32 characters) { minLength = u8(characters); }
    void textPixelMaxWidth(i32 pixels) { maxWidth = u8(pixels); }

    // The steps of a move. Of the directions, only the first that is true counts.
    void setLastBlock();
    void updateHighlightPosition(bool left, bool right, bool up, bool down);
    void moveToLastBlock() { place = placeBeforeLast; }
    void updateHighlightBlock() { highlighted = place; }
    void setLastDirectionPressed(bool left, bool right, bool up, bool down);

    static int registerLua(lua_State* L);  // the menus' keyboard, as "vKeyboardMgr"
    static const LuaClass<VirtualKeyboard> luaClass;

private:
    using Place = keyboard_layout::Place;
    using Direction = keyboard_layout::Direction;
    static constexpr int firstPage = 1;
    static constexpr Place firstPlace = keyboard_layout::pageKeys[firstPage];

    void move(Direction direction);
    void step(Direction direction);
    void returnToFirstKey();
    StringRef shownText(int characters) const;
    bool isIllegal(char character) const;
    void insert(int position, StringRef characters);

    String text, title, illegal;
    int cursor = 0;  // characters before it
    int maxLength = 32, minLength = 0;
    int maxWidth = 180;  // pixels
    bool confirmed = false, cancelled = false, secret = false;

    int page = firstPage;
    Place place = firstPlace, highlighted = firstPlace;
    Place lastPlace = firstPlace, placeBeforeLast = firstPlace;
    Direction lastDirection = Direction::None;

    FETexture buttons, sheets[2];
    Pen textPen, titlePen;
    FERect cursorPlace;
    u8 cursorAlpha = 0;
};

}  // namespace corvanta
