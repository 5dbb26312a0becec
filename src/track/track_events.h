#pragma once

#include <map>
#include <vector>

#include "core/text/strings.h"
#include "track/track_line.h"

namespace corvanta {

// Something that happens to a car at a point of a line.
struct TrackEvent {
    enum Kind { Sector, Timing, Tunnel, Pits, VisibleBend, Unused };
    enum Code {
        StartLine,
        FinishLine,
        FirstSplit,
        OtherSplit,
        SectorMarker,    // value: its number, from 1
        PitSpeedMarker,  // value: its number, from 1
        TunnelIn,
        TunnelOut,
        BendStart,  // value: the bend's number in the upper half, its type in the lower one
        BendEnd,    // value: as for BendStart
        GarageBox,
        GarageTurnOff,  // value: the garage, from 1
        PitBox,
        PitBoxTurnOff,  // value: the pit stop, from 1
        PitExit,
        PitEntry
    };

    i32 kind = 0, code = 0, value = 0;

    bool operator==(const TrackEvent&) const = default;
};

// The handlers for each kind of event. The car logic registers them, so that this folder needn't know it.
class TrackEventHandlers {
public:
    using Handler = void (*)(void* context, const TrackLine& line, int point, const TrackEvent& event,
                             int argument);

    static TrackEventHandlers& Get();  // made by the first call
    static void Destroy();

    void Register(int kind, Handler handler);  // the first one for a kind stays
    void Dispatch(void* context, const TrackLine& line, int point, const TrackEvent& event,
                  int argument) const;

private:
    TrackEventHandlers();

    std::map<i32, Handler> handlers;
};

// The events of one line, by its points.
class TrackEvents {
public:
    using List = std::vector<TrackEvent>;

    // Takes the line's element out of the "events" element of the track's ".tce" file.
    TrackEvents(const TrackLine& eventLine, Strings& events, StringRef stem);

    const List* Find(int point) const;               // null when the file doesn't list the point
    int FindPointOf(const TrackEvent& event) const;  // the lowest; -1 when there is none

    // False when the point has no list. The context goes to the handlers.
    bool Fire(int point, void* context, int argument) const;

    // False when the line has no such point.
    bool AddAt(int point, const TrackEvent& event);
    bool Insert(int point, const List& list);  // changes nothing at a point that has a list

    const TrackLine& line;

private:
    std::map<i32, List> lists;
};

}  // namespace corvanta
