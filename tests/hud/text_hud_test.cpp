#include "hud/text_hud.h"

#include "hud/online_status.h"
#include "tests/hud/screens/screen_fixture.h"

namespace corvanta {
namespace {

class TextHud : public ScreenFixture, protected OnlineStatus {
protected:
    TextHud() { OnlineStatus::set(this); }
    ~TextHud() override { OnlineStatus::set(nullptr); }

    bool isMaster() const override { return master; }
    f32 sessionTime() const override { return 75.9f; }
    f32 routerLatency() const override { return 0.0078125f; }
    std::optional<Client> client(int slot) const override {
        if (slot == 20)
            return Client{StringRef("z\x01\0%sbeyond", 5), 0.125f};
        return slot == 3 ? std::optional(Client{"Ren\xE9", 0.03125f}) : std::nullopt;
    }

    // The texts that the HUD draws, without their outlines.
    static std::string textOf(TextHUD& hud) {
        const FlatDrawing drawn = Drawn([&] { hud.Render(nullptr); });
        writeFrame(resultPath("screen_text.png"), drawn.picture);
        std::string text;
        for (const FlatDrawing::Line& line : drawn.lines)
            text += line.colour & 0xFFFFFF ? line.text + "|" : "";
        return text;
    }

    bool master = false;
};

TEST_F(TextHud, ShowsTheMasterHisCarAndHisClientsUntilTheStart) {
    sample_game::Create(GameKind::Custom1P);
    sample_game::Frames(1);
    Published<NetState> network(StringRef(NetState::name).hash(), {MasterState::Lobby});
    TextHUD hud(Director());
    EXPECT_EQ(textOf(hud), "");
    master = true;
    network.masterState = MasterState::StartScheduled;
    EXPECT_EQ(textOf(hud), "");

    network.masterState = MasterState::Lobby;
    PlayersCar().dynamics.telemetry.speed = 50;
    PlayersCar().dynamics.telemetry.gear = -1;
    PlayersCar().state.laps = 1;
    PlayersCar().state.lastLap.lap = 83.5f;
    EXPECT_EQ(textOf(hud),
              "SPEED|180 KMH|GEAR|R|LAP|2/3|POSITION|9/20|LAPTIME|--:--.---|LAST LAP|1:23.500|"
              "MASTER: PRESS SELECT TO START RACE|SESSION TIME: |75|GAS LATENCY: |07|"
              "01: REN\xC9, PING: 31|02: Z%S, PING: 125|");
}

}  // namespace
}  // namespace corvanta
