#include "hud/screens/points_screen.h"

#include "core/subscription.h"
#include "database/arcade_season.h"
#include "database/championship.h"
#include "database/driver.h"
#include "database/team.h"
#include "hud/hud_element.h"
#include "ui/captions/caption_facts.h"

namespace corvanta {
namespace {

// Writes the line of a driver or a team.
template <class Record>
void writeStanding(CaptionStandingsLine& line, int standing, const Record* record, int points) {
    line.SetPlace(standing + 1);
    line.SetName(CaptionName(record));
    line.SetFlag(CaptionFlag(record));
    line.SetPoints(points);
}

}  // namespace

void PointsScreen::Enter() {
    if (kind == Kind::Drivers)
        FillDrivers();
    else if (kind == Kind::Teams)
        FillTeams();
    else
        FillArcadeSeason();
    title.FadeIn();
    table.FadeIn();
}

void PointsScreen::FillDrivers() {
    title.SetTexts(LocalisedHUDText("IG_WorldChampionship"), LocalisedHUDText("IG_DriverStandings"));
    table.FillLines(g_Championship.GetNumDrivers(), [](CaptionStandingsLine& line, int standing) {
        const HString driver = g_Championship.GetDriverAtStanding(standing);
        writeStanding(line, standing, g_Drivers.Find(driver), g_Championship.GetDriverPoints(driver));
    });
}

void PointsScreen::FillTeams() {
    title.SetTexts(LocalisedHUDText("IG_WorldChampionship"), LocalisedHUDText("IG_ConstructorStandings"));
    table.FillLines(g_Championship.GetNumTeams(), [](CaptionStandingsLine& line, int standing) {
        const HString team = g_Championship.GetTeamAtStanding(standing);
        writeStanding(line, standing, g_Teams.Find(team), g_Championship.GetTeamPoints(team));
    });
}

void PointsScreen::FillArcadeSeason() {
    title.SetTexts(LocalisedHUDText("IG_Arcade"), LocalisedHUDText("IG_SeasonStandings"));
    const ArcadeRankTable ranks = Subscription<ArcadeSeasonInfo>()->BuildRankTable();
    table.FillLines(int(ranks.count), [&](CaptionStandingsLine& line, int standing) {
        const ArcadeRankRow& row = ranks.rows[standing];
        writeStanding(line, standing, g_Drivers.Find(row.driver), int(row.points));
    });
}

void PointsScreen::Exit() {
    title.FadeOut();
    table.FadeOut();
}

void PointsScreen::Draw(f32, f32) {
    title.Draw(BoardLayout::left, BoardLayout::top);
    table.Draw(tableLeft, BoardLayout::tableTop);
    prompt.Draw();
}

}  // namespace corvanta
