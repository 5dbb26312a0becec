#include "track/track_events.h"

#include <algorithm>
#include <cstdio>
#include <optional>

namespace corvanta {
namespace {

TrackEventHandlers* registry = nullptr;

// How the file writes an event. The first row that matches is used.
struct EventText {
    const char* text;
    enum { Whole, Beginning } match;
    TrackEvent event;
    const char* beforeNumber = nullptr;  // of events with a value
};
constexpr EventText eventTexts[] = {
    {"sector_", EventText::Beginning, {TrackEvent::Sector, TrackEvent::SectorMarker}, "sector_sector"},
    {"start_", EventText::Beginning, {TrackEvent::Timing, TrackEvent::StartLine}},
    {"finish", EventText::Beginning, {TrackEvent::Timing, TrackEvent::FinishLine}},
    {"intermediate_intermediate1", EventText::Whole, {TrackEvent::Timing, TrackEvent::FirstSplit}},
    {"intermediate", EventText::Beginning, {TrackEvent::Timing, TrackEvent::OtherSplit}},
    {"tunnelin_tunnelin", EventText::Whole, {TrackEvent::Tunnel, TrackEvent::TunnelIn}},
    {"tunnel", EventText::Beginning, {TrackEvent::Tunnel, TrackEvent::TunnelOut}},
    {"pitspeedmarker",
     EventText::Beginning,
     {TrackEvent::Sector, TrackEvent::PitSpeedMarker},
     "pitspeedmarker"},
};

std::optional<TrackEvent> parseEvent(String text) {
    for (const EventText& known : eventTexts) {
        if (known.match == EventText::Whole ? text != known.text : !text.startsWith(known.text))
            continue;
        TrackEvent event = known.event;
        if (known.beforeNumber) {
            text.removeAll(known.beforeNumber);
            event.value = text.toInt(0);
        }
        return event;
    }
    return {};
}

}  // namespace

TrackEventHandlers::TrackEventHandlers() {
    Register(TrackEvent::Unused, [](void*, const TrackLine&, int, const TrackEvent&, int) {});
}

TrackEventHandlers& TrackEventHandlers::Get() {
    if (!registry)
        registry = new TrackEventHandlers;
    return *registry;
}

void TrackEventHandlers::Destroy() {
    delete registry;
    registry = nullptr;
}

void TrackEventHandlers::Register(int kind, Handler handler) { handlers.try_emplace(kind, handler); }

void TrackEventHandlers::Dispatch(void* context, const TrackLine& line, int point, const TrackEvent& event,
                                  int argument) const {
    const auto found = handlers.find(event.kind);
    if (found != handlers.end())
        found->second(context, line, point, event, argument);
}

TrackEvents::TrackEvents(const TrackLine& eventLine, Strings& events, StringRef stem) : line(eventLine) {
    Strings lines = getElement(events, line.name), content, attributes;
    Strings total = getElement(lines, "totalevents");
    total.removeEmpty();
    if (total.empty())
        return;
    while (extractElement(lines, "pointno", content, attributes)) {
        const int point = content.popFront().toInt(0);
        const int count = getElement(lines, "noevents").popFront().toInt(0);
        List list;
        for (int i = 0; i < count && extractElement(lines, "event", content, attributes); i++)
            if (const std::optional<TrackEvent> event = parseEvent(content.popFront()))
                list.push_back(*event);
        if (!Insert(point, list))
            std::printf("%s.tce has events at point %d, which %s doesn't have\n", String(stem).text, point,
                        line.name.text);
    }
}

const TrackEvents::List* TrackEvents::Find(int point) const {
    const auto found = lists.find(point);
    return found == lists.end() ? nullptr : &found->second;
}

int TrackEvents::FindPointOf(const TrackEvent& event) const {
    for (const auto& [point, list] : lists)
        if (std::ranges::find(list, event) != list.end())
            return point;
    return -1;
}

bool TrackEvents::Fire(int point, void* context, int argument) const {
    const List* const list = Find(point);
    if (!list)
        return false;
    for (const TrackEvent& event : *list)
        TrackEventHandlers::Get().Dispatch(context, line, point, event, argument);
    return true;
}

bool TrackEvents::AddAt(int point, const TrackEvent& event) {
    if (!line.HasPoint(point))
        return false;
    lists[point].push_back(event);
    return true;
}

bool TrackEvents::Insert(int point, const List& list) {
    if (!line.HasPoint(point))
        return false;
    lists.try_emplace(point, list);
    return true;
}

}  // namespace corvanta
