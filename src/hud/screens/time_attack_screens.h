#pragma once

#include <optional>
#include <unordered_map>

#include "core/published.h"
#include "core/subscription.h"
#include "hud/screens/button_prompt.h"
#include "hud/screens/caption_screen.h"
#include "hud/screens/name_entry.h"
#include "modes/time_attack/time_attack_summary.h"
#include "ui/captions/caption_items.h"
#include "ui/captions/caption_list.h"

namespace corvanta {

class ReplayDirector;

// The best run of each player, with its sectors, at the end of a session.
class TimeAttackSummaryScreen : public OverlayScreen {
public:
    explicit TimeAttackSummaryScreen(HString stateKey);

    void Enter() override;
    void Update(const MessageQueue::Sender& sender) override;
    void Draw(f32, f32) override;

private:
    void FillTable();

    const bool challenge;  // a test of the career, which can't be restarted
    const Subscription<TimeAttackSummary> summary;

    CaptionTitle title;
    CaptionSectorHeader header;
    CaptionList<CaptionSectorTimes, std::extent_v<decltype(TimeAttackSummary::runs)>> table;
    ContinuePrompt cross;
    ButtonPrompt triangle{ButtonPrompt::Icon::Triangle};
};

// The top ten. When one of its rows has no name, the keyboard for that name comes first.
class TimeAttackTableScreen : public OverlayScreen {
public:
    enum class Kind { TopTen, NetworkSummary };

    TimeAttackTableScreen(HString stateKey, const ReplayDirector& viewDirector, Kind screenKind);

    void Enter() override;
    void Exit() override;
    void Update(const MessageQueue::Sender& sender) override;
    void Draw(f32, f32 scale) override;

private:
    void FillTable();
    void BeginNaming(size_t row);
    void UpdateNaming();
    String& NameOfDriver();  // the name last entered for the driver whose turn it is

    const ReplayDirector& director;
    const Kind kind;
    const Subscription<LapRecordTable> results{topTenBlockName};
    Published<LapRecordTable> named;  // the results as they were on entering, and the name that was typed
    std::optional<size_t> rowBeingNamed;
    std::unordered_map<HString, String> namesByDriver;
    i32 weatherKind = 0;

    CaptionTitle title;
    CaptionList<CaptionLapLine, std::extent_v<decltype(LapRecordTable::records)>> table;
    NameEntry nameEntry;
    ContinuePrompt cross;
    ButtonPrompt triangle{ButtonPrompt::Icon::Triangle};
};

}  // namespace corvanta
