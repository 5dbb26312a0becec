#include "hud/elements/warnings.h"

#include "platform/numbers.h"

namespace corvanta {
namespace {

constexpr i32 signSize = 64, signMargin = 5;
constexpr Rect signTexels{0, 0, signSize, signSize};
constexpr f32 signFadeTime = 0.5f;  // s

// Round signs stay round: a wide display's pixels are a third wider.
void drawSign(Texture* sign, i32 middle, i32 top, i32 size, u32 colour, Rect texels = signTexels) {
    const i32 half = WidthOnDisplay(size) / 2;
    drawSprite(sign, {middle - half, top, middle + half, top + size}, texels, colour);
}

// From 1 down to 0. A clock that went back ends the fade.
f32 opacitySince(f32 fadeStart) {
    const f32 age = HUDClock() - fadeStart;
    return age >= 0 && age < signFadeTime ? 1 - age / signFadeTime : 0;
}

// Green up to 90 % of the corner's speed, red from 140 %.
u32 speedColour(f32 speed, f32 cornerSpeed) {
    const f32 ratio = cornerSpeed != 0 ? platform::safeDivide(speed, cornerSpeed) : 0;
    const f32 excess = 2 * std::clamp(ratio - 0.9f, 0.0f, 0.5f);
    return rgba(u8(127 * excess), u8(102 * (1 - excess)), 0, 127);
}

}  // namespace

void HUDElementFlags::layout(HUDLayoutRect& free) {
    size = free.split ? signSize / 2 : signSize;
    top = free.leftBottom - size - 2 * signMargin;
    free.leftBottom = top - gap;
}

std::optional<HUDElementFlags::Flag> HUDElementFlags::flagOf(const CarLogicState& car) const {
    constexpr f32 chequeredTime = 3;  // s
    constexpr std::pair<u32, Flag> byPriority[] = {{CarStatus::Black | CarStatus::ServablePenalty, Black},
                                                   {CarStatus::Green, Green},
                                                   {CarStatus::AnyYellow, Yellow},
                                                   {CarStatus::AnyBlue, Blue},
                                                   {CarStatus::White, White},
                                                   {CarStatus::Red, Red}};

    const i32 lapTotal = viewer.race->lapTotal;
    if (lapTotal > 0 && car.laps == lapTotal && HUDClock() - car.currentLap.start < chequeredTime)
        return Chequered;
    for (const auto& [bits, flag] : byPriority)
        if (car.status & bits)
            return flag;
    return {};
}

void HUDElementFlags::update(const CarModel& car) {
    if (const std::optional<Flag> flag = flagOf(*car.logic)) {
        if (state == State::Idle)
            penalty = flag == Black && car.logic->status & CarStatus::ServablePenalty;
        state = State::Shown;
        shown = *flag;
        opacity = 1;
    } else if (state == State::Shown) {
        state = State::Fading;
        fadeStart = HUDClock();
    } else if (state == State::Fading) {
        opacity = opacitySince(fadeStart);
        if (opacity == 0)
            state = State::Idle;
    }
}

void HUDElementFlags::draw(const CarModel&) const {
    if (state == State::Idle)
        return;
    const i32 height = size + 2 * signMargin;
    const u32 colour = faded(HUDWhite, opacity);
    drawPanel({0, top, width, top + height}, faded(HUDPanel, opacity));
    drawSign(pictures[shown], width / 2, top + signMargin, size, colour);
    if (penalty)
        TextPrinter{font, width / 2, top + height / 2, colour, Align::Centre, VerticalAlign::Centre}.draw(
            HUDLabel("PENALTY").Text());
}

void HUDElementDamage::layout(HUDLayoutRect& free) {
    top = free.leftBottom - 64;
    free.leftBottom = top - gap;
}

void HUDElementDamage::draw(const CarModel& car) const {
    constexpr u32 whole = rgba(255, 0, 0, 102), lost = rgba(255, 255, 255, 76);
    constexpr struct {
        i32 top, bottom;
        f32 health;  // percent; above it the bar is whole
    } bars[] = {{16, 28, 83.3f}, {30, 38, 66.7f}, {40, 46, 50},
                {48, 53, 33.3f}, {55, 60, 16.7f}, {62, 64, 0}};

    drawLeftPanel(top, top + 14);
    for (const auto& bar : bars)
        drawPanel({0, top + bar.top, width, top + bar.bottom},
                  100 - car.logic->damage > bar.health ? whole : lost);
    TextPrinter{font, leftAnchor, top, HUDWhite}.draw(HUDLabel("DAMAGE").Text());
}

void HUDElementCorner::reset() {
    state = State::None;
    shown = noSign;
}

i32 HUDElementCorner::signFor(const CarLogicState& car) const {
    if (car.status & CarStatus::WrongWay)
        return wrongWay;
    const bool known = car.nextCorner >= 0 && car.nextCorner < wrongWay;
    return known && viewer.Options().cornerIndicators ? car.nextCorner : noSign;
}

void HUDElementCorner::show(i32 sign, const CarModel& car) {
    if (sign != shown)
        cornerSpeed = car.logic->cornerReference;
    state = State::Shown;
    shown = sign;
    opacity = 1;
    colour = sign == wrongWay ? rgba(127, 0, 0, 127) : speedColour(car.dynamics->speed, cornerSpeed);
}

void HUDElementCorner::update(const CarModel& car) {
    constexpr f32 wrongWayDelay = 1;  // s, so that a spin gives no warning
    const i32 sign = signFor(*car.logic);
    const auto enter = [this](State next) {
        state = next;
        stateStart = HUDClock();
    };

    if (sign == wrongWay && state == State::None) {
        enter(State::WrongWayPending);
    } else if (sign != noSign) {
        if (sign != wrongWay || state != State::WrongWayPending || HUDClock() - stateStart >= wrongWayDelay)
            show(sign, car);
    } else if (state == State::Shown) {
        enter(State::Fading);
    } else {
        opacity = state == State::Fading ? opacitySince(stateStart) : 0;
        if (opacity == 0)
            reset();
    }
}

void HUDElementCorner::draw(const CarModel&) const {
    if (shown == noSign)
        return;
    const bool mirrored = shown >= firstLeftTurn;
    const SharedImage& picture =
        shown == wrongWay ? wrongWaySign : corners[mirrored ? wrongWay - 1 - shown : shown];
    drawPanel({centreLeft, top, centreRight, top + signSize}, faded(HUDPanel, opacity));
    drawSign(picture, centreAnchor, top, signSize, faded(colour, opacity),
             mirrored ? Rect{signSize, 0, 0, signSize} : signTexels);
}

void HUDElementPitRequest::layout(HUDLayoutRect& free) {
    top = free.leftBottom - signSize - 2 * signMargin;
    free.leftBottom = top - gap;
}

void HUDElementPitRequest::draw(const CarModel& car) const {
    constexpr u32 off = rgba(127, 127, 127, 19), amber = rgba(64, 32, 0, 127), red = rgba(64, 0, 0, 127),
                  green = rgba(0, 64, 0, 127), blue = rgba(0, 0, 64, 127);
    constexpr u32 byState[] = {off, amber, off, red, green, blue, green};  // PitStopState

    const u32 state = u32(car.logic->pitStopState);
    drawLeftPanel(top, top + signSize + 2 * signMargin);
    drawSign(lamp, width / 2, top + signMargin, signSize, state < std::size(byState) ? byState[state] : off);
}

}  // namespace corvanta
