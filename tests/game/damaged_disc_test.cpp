// The whole game on a disc whose files of one kind are cut and changed at random. Whatever it makes of them,
// it goes on. DAMAGE_SEED chooses other damage.

#include "tests/support/damaged_disc.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "game/current_game.h"
#include "platform/system.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using namespace sample_game;

struct FileKind {
    const char* ending;
    f32 chance = 1;  // of each file
};

void PrintTo(const FileKind& kind, std::ostream* out) { *out << kind.ending; }

u32 damageSeed() {
    const char* const seed = std::getenv("DAMAGE_SEED");
    return seed ? u32(std::atoi(seed)) : 1;
}

void lookAndGoOn(int frames) {
    SetVideo(Video::Pictures);
    Frames(2);
    SetVideo(Video::Blind);
    Frames(frames);
}

void visitMenus() {
    for (const char* const node : {"title", "race"}) {
        OpenMenus(node);
        MenuFrames(20);
        CloseMenus();
    }
}

// In the rain, with the pit crew, through the cockpit, the ceremonies and the television.
void race() {
    Script(
        "game.gamemode(game.mode_custom_race_1p) game.climate(game.lightrain) j4exec.set_options_from_fe() "
        "j4exec.create_game(game.gamemode())");
    if (!HasCurrentGame())
        return;
    Server& mode = *Server::current;
    lookAndGoOn(5);
    for (const std::string ceremony : {"GridWalk", "Podium"}) {
        Script("game.start_" + ceremony + "()");
        lookAndGoOn(10);
        Script("game.stop_" + ceremony + "()");
    }
    Tap("triangle");
    mode.DriverAt(0)->HandCarToAI();
    for (int second = 0; second < 100; second++) {
        Steps(49);
        Frames(1);
    }
    lookAndGoOn(10);
    mode.HandleEvent(ModeEvent::Replay);
    lookAndGoOn(20);

    Script(
        "game.gamemode(game.mode_raceweekend) j4exec.set_options_from_fe() "
        "j4exec.create_game(game.gamemode()) "
        "game.start_Pitcrew()");
    Frames(2);
    DestroyCurrentGame();
}

class DamagedFiles : public testing::TestWithParam<FileKind> {};

TEST_P(DamagedFiles, NeitherCrashNorHangTheGame) {
    Boot();
    const DamagedDisc disc(GetParam().ending, GetParam().chance, damageSeed());
    ASSERT_GT(disc.damagedFiles, 0);
    Start();
    visitMenus();
    race();
}

INSTANTIATE_TEST_SUITE_P(
    SampleDisc, DamagedFiles,
    testing::ValuesIn<FileKind>({{".xml", 0.1f},  {".txt", 0.3f}, {".options"},  {".bin"},    {".hxt"},
                                 {".mip", 0.2f},  {".pct"},       {".tga"},      {".font"},   {".grf"},
                                 {".pkt", 0.5f},  {".lod", 0.5f}, {".loc"},      {".shd"},    {".vop"},
                                 {".pov"},        {".oov"},       {".iov"},      {".iol"},    {".skin", 0.5f},
                                 {".skel", 0.5f}, {".skelps2"},   {".poses"},    {".dmk"},    {".anim"},
                                 {".stream"},     {".pb"},        {".cam"},      {"Splines"}, {"Splines1"},
                                 {".pos"},        {".tce"},       {".sod"},      {".seg"},    {".crv"},
                                 {".aid"},        {".trd"},       {".lights"},   {".awt"},    {".ogg"},
                                 {".pss"},        {".ipu"},       {".wad", 0.3f}}));

// A screen that names scripts which aren't there may end the program, as every error of a script does.
TEST(DamagedScreens, EndTheGameInOrderIfAtAll) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto play = [] {
        Boot();
        const DamagedDisc disc(".scr", 1, damageSeed());
        Start();
        visitMenus();
        platform::system::exit(0);
    };
    EXPECT_EXIT(
        play(), [](int status) { return WIFEXITED(status); }, "^$");
}

}  // namespace
}  // namespace corvanta
