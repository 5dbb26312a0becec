#include "hud/screens/time_attack_screens.h"

#include <algorithm>

#include "cameras/replay_director.h"
#include "core/text/text_field.h"
#include "database/driver.h"
#include "database/game_config.h"
#include "database/team.h"
#include "hud/hud_element.h"
#include "hud/screens/button_map.h"
#include "modes/time_attack/time_attack_states.h"
#include "ui/captions/caption_atlas.h"
#include "ui/captions/caption_facts.h"
#include "view/scene_context.h"
#include "world/server_options.h"
#include "world/weather_state.h"

namespace corvanta {
namespace {

GameKind kindOfScene() { return SceneContext::current->options.kind; }

bool isTestDay() {
    return kindOfScene() == GameKind::CareerSingleLapTurns || kindOfScene() == GameKind::CareerMultiLapTurn;
}

void answer(const MessageQueue::Sender& sender, HString state, TAAnswer given) {
    sender.Post(state, i32(given));
}

bool backPressed() { return ButtonMap::GetCurrent().JustPressed(LogicalButton::Back); }

StringRef topTenTitle(bool hasRows) {
    switch (kindOfScene()) {
        case GameKind::CareerMultiLapTurn:
            return "Beat The Total Session Time";
        case GameKind::CareerSingleLapTurns:
            return "Beat The Time For A Single Lap";
        default:
            return hasRows ? "Time Attack Top Ten Table" : "Set a Time for the Top Ten Table";
    }
}

}  // namespace

// ---- The summary

TimeAttackSummaryScreen::TimeAttackSummaryScreen(HString stateKey)
    : OverlayScreen(stateKey), challenge(isTestDay()) {
    cross.SetLabel(challenge ? "CONTINUE" : "RESTART GAME");
    triangle.SetLabel("QUIT");
}

void TimeAttackSummaryScreen::Enter() {
    title.SetTexts(CaptionRaceCountry(),
                   LocalisedHUDText(challenge ? "Session Summary" : "Time Attack Session Summary"));
    FillTable();
    title.FadeIn();
    header.FadeIn();
    table.FadeIn();
    cross.AskLater();
}

// Players without a time come last.
void TimeAttackSummaryScreen::FillTable() {
    TimeAttackSummary sorted = *summary;
    const std::span runs(sorted.runs, std::min<size_t>(sorted.count, std::size(sorted.runs)));
    std::ranges::sort(runs, {}, [](const LapRecord& run) { return std::pair(run.time == 0, run.time); });
    table.FillLines(int(runs.size()), [&](CaptionSectorTimes& line, int i) {
        const LapRecord& run = runs[size_t(i)];
        line.SetPlace(i + 1);
        line.SetName(CaptionName(g_Drivers.Find(run.driver)));
        line.SetTimes(run.time, run.splits[0], run.splits[1], run.splits[2]);
    });
}

void TimeAttackSummaryScreen::Update(const MessageQueue::Sender& sender) {
    FillTable();
    if (cross.IsConfirmed())
        answer(sender, id, challenge ? TAAnswer::Quit : TAAnswer::RaceAgain);
    else if (!challenge && cross.IsThere() && backPressed())
        answer(sender, id, TAAnswer::Quit);
}

void TimeAttackSummaryScreen::Draw(f32, f32) {
    constexpr i32 left = 26;
    title.Draw(left, BoardLayout::top);
    header.Draw(left + TVMetrics::cellWidth + TVMetrics::nameWidth, BoardLayout::headingsTop);
    table.Draw(left, BoardLayout::tableTop);
    if (!challenge && cross.IsThere())
        triangle.Draw();
    cross.Draw();
}

// ---- The top ten

TimeAttackTableScreen::TimeAttackTableScreen(HString stateKey, const ReplayDirector& viewDirector,
                                             Kind screenKind)
    : OverlayScreen(stateKey),
      director(viewDirector),
      kind(screenKind),
      named(StringRef(kind == Kind::TopTen ? namedTopTenBlockName : "dontcareaboutthis").hash()) {
    cross.SetLabel(kind == Kind::TopTen ? "CONTINUE" : "RESTART GAME");
    triangle.SetLabel("BACK TO LOBBY");
}

void TimeAttackTableScreen::Enter() {
    weatherKind = Subscription<WeatherState>()->kind;
    named = *results;
    named.count = u32(named.Rows().size());

    rowBeingNamed.reset();
    for (size_t row = 0; row < named.count; ++row)
        if (named.records[row].Name().empty())
            BeginNaming(row);

    title.SetTexts(CaptionRaceCountry(), LocalisedHUDText(topTenTitle(named.count > 0)));
    FillTable();
    title.FadeIn();
    table.FadeIn();
    if (kind == Kind::NetworkSummary)
        cross.AskLater();
}

void TimeAttackTableScreen::Exit() {
    nameEntry.Deactivate();
    const bool isOwnTable =
        kindOfScene() == GameKind::TimeAttack || kindOfScene() == GameKind::TimeAttackMultiplayer;
    if (GameConfig* const game = GameConfig::current; game && kind == Kind::TopTen && isOwnTable)
        game->profile.storeBestLaps(game->getTrackIndex(), g_ServerOptions.climate, named);
    title.FadeOut();
    table.FadeOut();
}

void TimeAttackTableScreen::FillTable() {
    table.FillLines(int(results->Rows().size()), [&](CaptionLapLine& line, int i) {
        const LapRecord& run = results->records[i];
        line.SetPlace(i + 1);
        line.SetName(run.Name().empty() ? named.records[i].Name() : run.Name());
        line.SetTeam(CaptionName(g_Teams.Find(run.team)));
        line.SetTime(run.time);
    });
}

String& TimeAttackTableScreen::NameOfDriver() {
    const CarModel* const car = director.ControlledCar();
    return namesByDriver[car && car->driver ? car->driver->name.hash() : noName];
}

void TimeAttackTableScreen::BeginNaming(size_t row) {
    constexpr i32 longestName = 13;
    rowBeingNamed = row;
    nameEntry.SetMaxLength(longestName);
    nameEntry.Activate();
    nameEntry.setTitle(LocalisedHUDText("Enter Your Name"));
    nameEntry.SetText(NameOfDriver());
}

void TimeAttackTableScreen::UpdateNaming() {
    nameEntry.Update();
    if (!nameEntry.IsDone())
        return;
    setTextField(named.records[*rowBeingNamed].playerName, NameOfDriver() = nameEntry.GetText());
    rowBeingNamed.reset();
}

void TimeAttackTableScreen::Update(const MessageQueue::Sender& sender) {
    if (rowBeingNamed) {
        UpdateNaming();
    } else if (cross.IsThere()) {
        if (ConfirmPressed())
            answer(sender, id, kind == Kind::TopTen ? TAAnswer::Continue : TAAnswer::RaceAgain);
        if (kind == Kind::NetworkSummary && backPressed())
            answer(sender, id, TAAnswer::BackToLobby);
    }
    FillTable();
}

void TimeAttackTableScreen::Draw(f32, f32 scale) {
    cross.Draw();
    if (kind == Kind::NetworkSummary && cross.IsThere())
        triangle.Draw();
    if (rowBeingNamed) {
        nameEntry.Draw();
        return;
    }
    DrawCaptionSymbol(weatherKind, BoardLayout::left - TVMetrics::cellWidth, BoardLayout::top, 1, scale);
    title.Draw(BoardLayout::left, BoardLayout::top);
    table.Draw(BoardLayout::left, BoardLayout::tableTop);
}

}  // namespace corvanta
