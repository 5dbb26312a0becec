#include "hud/elements/race_order.h"

#include "database/driver.h"
#include "platform/numbers.h"
#include "ui/captions/caption_atlas.h"

namespace corvanta {
namespace {

constexpr f32 transitionTime = 0.5f;  // s, of a slide or a fade
constexpr f32 gapHoldTime = 3;        // s
constexpr f32 bandOpacity = 0.6f;
constexpr i32 gapBoxWidth = 61;

ShortText shortNameOf(const CarModel* car) {
    return ShortText("%s", car && car->driver ? car->driver->abbrev.text : "-");
}

// Null when nobody is behind the car, or only cars that are out of the race.
const CarModel* rivalBehind(const CarModel& car) {
    const CarModel* const behind = car.GetCarBehind();
    return behind && behind->logic->raceState != RaceState::Retired ? behind : nullptr;
}

f32 transitionSince(f32 start) { return std::clamp((HUDClock() - start) / transitionTime, 0.0f, 1.0f); }

}  // namespace

void HUDElementSplitTime::layout(HUDLayoutRect& free) {
    top = free.leftTop;
    free.leftTop += 71;
}

void HUDElementSplitTime::enter(State next) {
    display.state = next;
    display.stateStart = HUDClock();
}

f32 HUDElementSplitTime::progress() const { return transitionSince(display.stateStart); }

void HUDElementSplitTime::update(const CarModel& car) {
    switch (display.state) {
        case State::Idle:
            watchForLine(car);
            break;
        case State::SlidingIn:
            if (progress() == 1)
                enter(State::AwaitingCarBehind);
            else if (car.logic->racePosition != display.position)
                display.state = State::SlidingOut;
            break;
        case State::AwaitingCarBehind:
            followCarBehind(car);
            fadeInAndHold(car);
            break;
        case State::FadingIn:
        case State::Holding:
            fadeInAndHold(car);
            break;
        case State::FadingOut:
            display.gapFade = 1 - progress();
            if (display.gapFade == 0)
                enter(State::SlidingOut);
            break;
        case State::SlidingOut:
            if (progress() == 1) {
                reset();
                display.line.Note(*car.logic);
            }
            break;
    }
}

void HUDElementSplitTime::watchForLine(const CarModel& car) {
    const bool passed = display.line.HasPassed(*car.logic);
    display.line.Note(*car.logic);
    const CarModel* const ahead = car.GetCarAhead();
    const f32 gapAhead = viewer.record->gapAhead;
    if (!passed || (ahead && gapAhead <= 0))
        return;
    display.position = car.logic->racePosition;
    display.ahead = {
        shortNameOf(ahead),
        ahead ? FormatGap("+", car.logic->lapsToAhead, Precision::Thousandths, gapAhead) : ShortText()};
    display.behind = {shortNameOf(rivalBehind(car)), {}};
    enter(State::SlidingIn);
}

void HUDElementSplitTime::followCarBehind(const CarModel& car) {
    const CarModel* const behind = rivalBehind(car);
    const f32 seconds = viewer.record->gapBehind;
    const i32 laps = car.logic->lapsToBehind;
    const bool settled = !behind || laps >= 1 || seconds == display.lastGapBehind;
    display.lastGapBehind = seconds;
    if (settled)
        display.state = State::FadingIn;

    display.behind.name = shortNameOf(behind);
    if (!behind)
        display.behind.gap = {};
    else if (seconds != PlayerRecord::noGap || laps >= 1)
        display.behind.gap =
            FormatGap("-", laps, settled ? Precision::Thousandths : Precision::Hundredths, seconds);
}

void HUDElementSplitTime::fadeInAndHold(const CarModel& car) {
    constexpr f32 longestWait = 10;  // s, for the car behind
    if (display.state != State::Holding)
        display.gapFade = progress();
    if (display.state == State::FadingIn && display.gapFade == 1)
        enter(State::Holding);

    const f32 limit = display.state == State::Holding ? gapHoldTime : longestWait;
    if (HUDClock() - display.stateStart <= limit && car.logic->racePosition == display.position)
        return;
    if (display.gapFade == 1)
        display.stateStart = HUDClock();
    display.state = State::FadingOut;
}

void HUDElementSplitTime::draw(const CarModel&) const {
    if (display.state == State::Idle)
        return;
    const f32 outside = display.state == State::SlidingIn    ? 1 - progress()
                        : display.state == State::SlidingOut ? progress()
                                                             : 0;
    const i32 x = -platform::truncToInt(width * outside);

    i32 y = top;
    DrawCaptionPanelPiece(PanelPiece::Light, x, y, width, 1, bandOpacity);
    DrawCaptionTextDark(x + leftAnchor, y + TVMetrics::textDrop, Align::Left,
                        ShortText("P%d", display.position + 1), 1, 1);
    for (const Neighbour* const neighbour : {&display.ahead, &display.behind}) {
        y += TVMetrics::cellHeight;
        DrawCaptionPanelPiece(PanelPiece::Light, x, y, width, 1, bandOpacity);
        DrawCaptionTextDark(x + width - TVMetrics::textMargin, y + TVMetrics::textDrop, Align::Right,
                            neighbour->name, 1, 1);
        const f32 fade = display.gapFade;
        if (fade == 0 || StringRef(neighbour->gap).empty())
            continue;
        DrawCaptionPanelPiece(PanelPiece::Dark, width, y, gapBoxWidth, fade, bandOpacity * fade);
        DrawCaptionText(width + TVMetrics::textMargin, y + TVMetrics::textDrop, Align::Left, neighbour->gap,
                        fade, fade);
    }
}

void HUDElementPositionFeed::layout(HUDLayoutRect& free) {
    top = free.rightTop + 1;
    free.rightTop += mostRows * rowHeight + gap;
}

void HUDElementPositionFeed::reset() {
    rows = {};
    bubble = {};
}

// Uses running positions, by which the cars are linked: a retired car shares its race position with another.
void HUDElementPositionFeed::update(const CarModel& car) {
    const i32 cars = viewer.race->carCount;
    rowCount = std::min(cars, mostRows);
    const i32 firstPosition =
        std::max(std::min(car.logic->runningPosition - rowCount / 2, cars - rowCount), 0);

    const CarModel* first = &car;
    f32 secondsBehind = 0;
    for (i32 steps = 0; first->logic->runningPosition != firstPosition; steps++) {
        secondsBehind += first->logic->intervalAhead;
        first = first->GetCarAhead();
        if (!first || steps == cars)
            return;
    }

    const CarModel* next = first;
    for (i32 i = 0; i < rowCount && next; i++, next = next->GetCarBehind())
        rows[size_t(i)] = {ShortText("%d", next->logic->runningPosition + 1), shortNameOf(next),
                           next == &car};
    updateBubble(car, *first, secondsBehind);
}

void HUDElementPositionFeed::updateBubble(const CarModel& car, const CarModel& first, f32 secondsBehind) {
    const auto enter = [this](State next) {
        bubble.state = next;
        bubble.stateStart = HUDClock();
    };
    const auto lapsDriven = [](const CarModel& one) { return f32(one.logic->laps) + one.logic->lapFraction; };

    switch (bubble.state) {
        case State::Idle:
            if (bubble.line.HasPassed(*car.logic) && car.logic->runningPosition >= 2) {
                const i32 laps = platform::truncToInt(lapsDriven(first) - lapsDriven(car));
                bubble.text = FormatGap("+", laps, Precision::Thousandths, secondsBehind);
                bubble.first = &first;
                enter(State::FadingIn);
            }
            bubble.line.Note(*car.logic);
            break;
        case State::FadingIn:
            bubble.fade = transitionSince(bubble.stateStart);
            if (bubble.fade == 1)
                enter(State::Holding);
            else if (&first != bubble.first)
                bubble.state = State::FadingOut;
            break;
        case State::Holding:
            if (HUDClock() - bubble.stateStart > gapHoldTime || &first != bubble.first)
                enter(State::FadingOut);
            break;
        case State::FadingOut:
            bubble.fade = 1 - transitionSince(bubble.stateStart);
            if (bubble.fade == 0)
                enter(State::Idle);
            break;
    }
}

void HUDElementPositionFeed::draw(const CarModel&) const {
    constexpr i32 positionWidth = 15;
    constexpr f32 squash = f32(rowHeight) / TVMetrics::cellHeight;
    const i32 left = HUDRightPanelX(), nameLeft = left + positionWidth;

    for (i32 i = 0; i < rowCount; i++) {
        const Row& row = rows[size_t(i)];
        const i32 y = top + i * rowHeight;
        DrawCaptionPanelPiece(row.viewed ? PanelPiece::Orange : PanelPiece::Blue, left, y - 2, positionWidth,
                              squash, bandOpacity);
        DrawCaptionPanelPiece(PanelPiece::Light, nameLeft, y - 2, width, squash, bandOpacity);
        TextPrinter{font, nameLeft + 2, y, HUDBlack}.draw(row.name);
        TextPrinter{font, nameLeft - 2, y, HUDWhite, Align::Right}.draw(row.position);
    }
    if (bubble.fade == 0)
        return;
    DrawCaptionPanelPiece(PanelPiece::Dark, left - gapBoxWidth, top - 2, gapBoxWidth, squash * bubble.fade,
                          bandOpacity * bubble.fade);
    TextPrinter{font,
                left - 2,
                top + font->tallest / 2,
                faded(HUDWhite, bubble.fade),
                Align::Right,
                VerticalAlign::Centre,
                1,
                bubble.fade}
        .draw(bubble.text);
}

}  // namespace corvanta
