#include "ui/widgets/virtual_keyboard.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "core/disc_region.h"
#include "core/time.h"
#include "platform/hid.h"
#include "ui/widgets/fe_sprite.h"

namespace corvanta {
namespace {

namespace layout = keyboard_layout;

constexpr Point typedTextCorner{166, 310}, keyboardTitleFoot{261, 333};

layout::Direction firstDirection(bool left, bool right, bool up, bool down) {
    using enum layout::Direction;
    return left ? Left : right ? Right : up ? Up : down ? Down : None;
}

bool areOpposite(layout::Direction a, layout::Direction b) {
    using enum layout::Direction;
    return a != None && b == firstDirection(a == Right, a == Left, a == Down, a == Up);
}

void drawSheetPiece(const FETexture& sheet, const layout::Piece& piece, FEColour colour = neutralColour) {
    FESprite{.rect = piece.place, .sts = piece.window, .colours = colour, .texture = sheet.texture()}.draw();
}

}  // namespace

void VirtualKeyboard::onInit() {
    constexpr StringRef folder = "Frontend/Textures/Common/VirtualKeyboard/";
    constexpr StringRef font = "Frontend/Fonts/HelveticaNeue13-17Pt.font";
    if (buttons.texture())
        return;
    buttons.load(String(folder, "keyboard_title_buttons.mip"));
    sheets[0].load(String(folder, "lower_upper.mip"));
    sheets[1].load(String(folder, "symbol_foreign.mip"));
    textPen.setFont(font);
    textPen.position = typedTextCorner;
    textPen.colours = FEColour{0, 0, 0, 100};
    titlePen.setFont(font);
    titlePen.alignH = Pen::Centre;
}

void VirtualKeyboard::onActivate() {
    onInit();
    confirmed = cancelled = secret = false;
    text = title = "";
    cursor = 0;
    returnToFirstKey();
    lastPlace = placeBeforeLast = place;
    lastDirection = Direction::None;
}

void VirtualKeyboard::returnToFirstKey() {
    page = firstPage;
    place = highlighted = firstPlace;
}

// ---- The highlight

void VirtualKeyboard::move(Direction direction) {
    setLastBlock();
    step(direction);
    lastDirection = direction;
}

// The opposite direction leads back to where the last move began.
void VirtualKeyboard::step(Direction direction) {
    place = areOpposite(direction, lastDirection) ? placeBeforeLast : layout::neighbour(place, direction);
    updateHighlightBlock();
}

void VirtualKeyboard::setLastBlock() { placeBeforeLast = std::exchange(lastPlace, place); }

void VirtualKeyboard::updateHighlightPosition(bool left, bool right, bool up, bool down) {
    step(firstDirection(left, right, up, down));
}

void VirtualKeyboard::setLastDirectionPressed(bool left, bool right, bool up, bool down) {
    lastDirection = firstDirection(left, right, up, down);
}

void VirtualKeyboard::onPadOK() {
    if (const auto key = std::ranges::find(layout::pageKeys, place); key != std::end(layout::pageKeys))
        page = int(key - layout::pageKeys);
    else if (place == layout::cursorLeftKey)
        cursor = std::max(cursor - 1, 0);
    else if (place == layout::cursorRightKey)
        cursor = std::min(cursor + 1, text.length);
    else if (place == layout::confirmKey)
        confirmString();
    else if (place == layout::cancelKey)
        cancelString();
    else if (place == layout::deleteKey)
        deleteFromString();
    else
        addToString();  // the space key types its character like any other
}

// ---- The text

bool VirtualKeyboard::isIllegal(char character) const { return std::ranges::count(illegal, character) > 0; }

// The text up to `characters`, as it is shown. Each character of a secret is a space and a dot.
StringRef VirtualKeyboard::shownText(int characters) const {
    static constexpr auto dots = [] {
        std::array<char, 512> row;
        for (size_t i = 0; i < row.size(); i++)
            row[i] = i % 2 ? '\xB7' : ' ';
        return row;
    }();
    if (!secret)
        return {text.text, characters};
    return {dots.data(), std::min(2 * characters, int(dots.size()))};
}

void VirtualKeyboard::insert(int position, StringRef characters) {
    if (textPen.width(shownText(text.length)) >= f32(maxWidth) || text.length + characters.length > maxLength)
        return;
    text.insert(position, characters);
    cursor += characters.length;
}

bool VirtualKeyboard::addToString() {
    const char character = layout::characterAt(page, place);
    if (isIllegal(character))
        return false;
    if (character != 0)
        insert(cursor, {&character, 1});
    return true;
}

bool VirtualKeyboard::addSpaceToString() {
    return place == layout::spaceKey ? addToString() : !isIllegal(' ');
}

bool VirtualKeyboard::deleteFromString() {
    if (text.empty())
        return false;
    if (cursor > 0)
        text.erase(--cursor, 1);
    return true;
}

bool VirtualKeyboard::confirmString() {
    if (StringRef(text).trim().length < minLength)
        return false;
    returnToFirstKey();
    platform::hid::endTyping();
    return confirmed = true;
}

bool VirtualKeyboard::cancelString() {
    setString("");
    onUpdate();
    returnToFirstKey();
    platform::hid::endTyping();
    return cancelled = true;
}

bool VirtualKeyboard::setString(StringRef newText) {
    if (std::ranges::any_of(newText, [this](char character) { return isIllegal(character); }))
        return false;
    text = newText;
    cursor = text.length;
    return true;
}

bool VirtualKeyboard::setTitle(StringRef newTitle) {
    title = newTitle;
    return true;
}

bool VirtualKeyboard::onKeyDown(i32 code) {
    constexpr i32 escape = 27;
    const char character = char(code);
    switch (code) {
        case '\b':
            return deleteFromStringKB();
        case ' ':
            return addSpaceToStringKB();
        case '\n':
            return confirmString();
        case escape:
            return cancelString();
        default:
            return code > ' ' && addToStringKB({&character, 1});
    }
}

bool VirtualKeyboard::addToStringKB(StringRef typed) {
    if (!typed.empty() && std::string_view(illegal).find(typed) != std::string_view::npos)
        return false;
    insert(text.length, typed);
    return true;
}

bool VirtualKeyboard::addSpaceToStringKB() {
    addToStringKB(" ");
    return false;
}

bool VirtualKeyboard::deleteFromStringKB() {
    if (text.empty())
        return false;
    text.erase(text.length - 1, 1);
    cursor = std::max(cursor - 1, 0);
    return true;
}

// ---- The picture

void VirtualKeyboard::onUpdate() {
    constexpr f32 pulsesPerSecond = 2;
    const StringRef before = shownText(cursor);
    const f32 twoSpaces = textPen.width("  ");
    // A text is measured up to its last glyph's ink, so a space at the end counts only if another follows.
    const f32 offset = textPen.width(before) + (before.endsWith(' ') ? twoSpaces - textPen.width(" ") : 0);
    cursorPlace = {std::floor(typedTextCorner.x + offset), typedTextCorner.y, std::floor(twoSpaces),
                   std::floor(textPen.height())};
    const f32 phase = std::fmod(Seconds(), 1.0f) * pulsesPerSecond * 2 * std::numbers::pi_v<f32>;
    cursorAlpha = u8((std::sin(phase) * 127 + 127) / 2);
}

void VirtualKeyboard::onRender() {
    drawSheetPiece(buttons, layout::panel);
    for (const Place key : {highlighted, layout::pageKeys[page]})
        drawSheetPiece(buttons, {layout::shapeOf(key).window, layout::areaOf(key)}, {127, 127, 127, 80});
    drawSheetPiece(sheets[page / 2], layout::pageOfKeys(page));
    FESprite{.rect = cursorPlace, .colours = FEColour{127, 0, 0, cursorAlpha}}.draw();
    drawSheetPiece(buttons, layout::confirmIcon(g_region == JapaneseDisc), {0, 127, 0, 127});
    drawSheetPiece(buttons, layout::cancelIcon(g_region == JapaneseDisc), {127, 0, 0, 127});
    drawSheetPiece(buttons, layout::titleBar);

    titlePen.position = keyboardTitleFoot;
    titlePen.colours = FEColour{0, 0, 0, 128};
    titlePen.draw(title);
    titlePen.position = {keyboardTitleFoot.x + 1, keyboardTitleFoot.y - 1};
    titlePen.colours = FEColour{128, 128, 128, 128};
    titlePen.draw(title);
    textPen.draw(shownText(text.length));
}

}  // namespace corvanta
