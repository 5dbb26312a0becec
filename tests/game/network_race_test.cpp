#include <bit>
#include <random>

#include "platform/testing.h"
#include "session/race_session.h"
#include "tests/game/network_race_fixture.h"

namespace corvanta {
namespace {

using RaceOfAHost = NetworkRaceFixture;
using RaceOfAJoiner = NetworkRaceFixture;

TEST_F(RaceOfAHost, StartsAtANewPressOnceAllHaveASlot) {
    const HString ownDriver = g_ServerOptions.drivers[g_ServerOptions.playerControlled[0]].driver;
    Host();
    EXPECT_EQ(World().cars.size(), 3u);
    EXPECT_EQ(World().state.lapTotal, 3);
    EXPECT_EQ(PlayersCar().driverId, ownDriver);

    bert.Sit(1);
    Pad("press select");
    cora.Sit(2);
    Play(1);
    EXPECT_EQ(Progress().lobbyStep, LobbyStep::Seated);
    EXPECT_TRUE(Shows("InGameLobby"));

    Pad("release select");
    Pad("press select");
    Pad("release select");
    EXPECT_EQ(cora.heard, (std::vector{RaceMessage::Join, RaceMessage::Ready, RaceMessage::Start}));
    Play(4.7f);
    EXPECT_EQ(Progress().masterState, MasterState::StartScheduled);
    Play(0.3f);
    EXPECT_EQ(Progress().masterState, MasterState::Racing);
}

TEST_F(RaceOfAHost, StartsAfterHalfAMinuteWithoutPlayersWhoAreNotReady) {
    Host();
    bert.Say(JoinMessage{.slot = 1, .stream = bert.stream});  // and Cora takes no slot
    Play(28);
    EXPECT_FALSE(Mode().OptionEnabled(ModeEvent::SkipToRace));
    Pad("tap cross");
    EXPECT_EQ(Progress().lobbyStep, LobbyStep::Seated);
    Play(2);
    EXPECT_TRUE(Mode().OptionEnabled(ModeEvent::SkipToRace)) << "the menu has to say so";
    Pad("tap cross");
    Play(6);
    EXPECT_EQ(Progress().masterState, MasterState::Racing);
    EXPECT_EQ(Grid().HeldCount(), 1);

    Play(8);
    PlayersCar().GotoLastLap();
    PlayersCar().PlaceOnLine(World().racingLine.Wrap(World().trackData.finishPoint - 20));
    Player().HandCarToAI();
    Play(15);
    EXPECT_EQ(Progress().masterState, MasterState::Results);
    Send(ModeEvent::Restart);
    EXPECT_EQ(Progress().masterState, MasterState::Lobby) << "they wait for the next race";
}

TEST_F(RaceOfAHost, TakesNoOrdersAndNoFalseClaims) {
    Host();
    bert.Say(JoinMessage{.slot = 0, .stream = bert.stream});
    bert.Say(JoinMessage{.slot = 3, .stream = bert.stream});
    bert.Say(JoinMessage{.slot = 1, .stream = cora.stream});
    bert.Say(ReadyMessage{.type = RaceMessage::Join, .slot = 1});
    bert.Say(StartIn(1));
    bert.Say(RaceMessage::NewMaster);
    Play(2);
    EXPECT_EQ(Grid().HeldCount(), 1);
    EXPECT_EQ(Grid().SlotOf(OwnId()), 0);
    EXPECT_EQ(Progress().masterState, MasterState::Lobby);

    StartAsHost();
    bert.Say(RaceMessage::Restart);
    bert.Say(RaceMessage::NotReady);
    Play(6);
    EXPECT_EQ(Progress().masterState, MasterState::Racing);
    EXPECT_FALSE(World().cars[1]->IsOut());
}

TEST_F(RaceOfAHost, DrivesTheOthersCarsByTheirControlsAlone) {
    Host();
    StartAsHost();
    Play(14);
    const CarLogic &berts = *World().cars[1], &coras = *World().cars[2];
    CarStateRecord record = CaptureCarRecord(coras, 0);
    const v4f corasPlace = coras.Position(), bertsPlace = berts.Position();
    record.controls = {.throttle = 127, .steering = 300, .buttons = ~0u};
    Play(2, [&] {
        record.time = NetworkSystem::GetSessionTime();
        bert.Stream(record);
    });
    EXPECT_EQ(berts.GetControls(), (CarControlBlock{127, 0, 300, CarControlBlock::playersButtons}));
    EXPECT_FALSE(berts.dynamics.telemetry.flags & CarDynamicsState::Automatic) << "the AI's grip and brakes";
    EXPECT_GT(dot(berts.Position() - bertsPlace, berts.dynamics.state.Forward()), 8);
    EXPECT_LT(length(coras.Position() - corasPlace), 1);

    Play(1.2f);
    EXPECT_EQ(berts.GetControls(), CarControlBlock());
}

TEST_F(RaceOfAHost, TellsWhoIsSilentAndThatTheHostIsNotWhenHisPadIsOut) {
    Host();
    StartAsHost();
    Play(6);
    cora.Stream(CaptureCarRecord(*World().cars[2], NetworkSystem::GetSessionTime()));
    CarStateRecord own, coras;
    bert.Watch(0, own);
    bert.Watch(2, coras);
    Pad("pull");
    Play(1.5f);
    EXPECT_TRUE(PlayersCar().GetControls().buttons & CarControlBlock::ControllerMissing);
    EXPECT_FALSE(own.controls.buttons & CarControlBlock::ControllerMissing);
    EXPECT_TRUE(coras.controls.buttons & CarControlBlock::ControllerMissing);
    EXPECT_GT(own.time, 0);
    Pad("plug analogue");
}

TEST_F(RaceOfAHost, LetsItsOwnAIDriveForAPlayerWhoHasFinishedAndLetGo) {
    Host();
    StartAsHost();
    Play(14);
    CarLogic& berts = *World().cars[1];
    const auto streams = [&](u32 buttons) {
        CarStateRecord record = CaptureCarRecord(berts, NetworkSystem::GetSessionTime());
        record.controls = {.buttons = buttons};
        bert.Stream(record);
        Play(0.1f);
    };
    streams(CarControlBlock::ByAI);
    EXPECT_FALSE(berts.IsAutoDriven());
    berts.SetFinished();
    streams(0);
    EXPECT_FALSE(berts.IsAutoDriven());
    streams(CarControlBlock::ByAI);
    EXPECT_TRUE(berts.IsAutoDriven());
}

TEST_F(RaceOfAHost, IsFinishedAloneWhenTheOthersHaveLeft) {
    Host();
    StartAsHost();
    net.Kill(cora.client);
    Play(14);
    bert.Say(RaceMessage::Leave);
    Play(0.1f);
    for (const CarLogic* left : {World().cars[1], World().cars[2]})
        EXPECT_TRUE(left->IsOut() && !left->state.solid && !left->dynamics.state.solid);

    PlayersCar().state.laps = 0;
    PlayersCar().PlaceOnLine(World().racingLine.Wrap(World().trackData.finishPoint - 20));
    Player().HandCarToAI();
    for (int tries = 0; tries < 100 && !PlayersCar().HasFinished(); ++tries)
        Play(0.1f);
    Play(2.8f);
    EXPECT_EQ(Progress().masterState, MasterState::Racing);
    Play(0.3f);
    EXPECT_EQ(Progress().masterState, MasterState::Results);
    EXPECT_TRUE(dynamic_cast<NetworkRace&>(Mode()).FinishedInTopThree());
    ASSERT_EQ(Results().count, 3u);
    EXPECT_EQ(Results().entries[0].carNumber, 1u);
    EXPECT_EQ(Results().entries[2].status, RaceResultEntry::Retired);

    net.Kill(bert.client);
    Play(0.1f);
    EXPECT_EQ(Menu(), "0 3 ");
    Send(ModeEvent::Quit);
    EXPECT_FALSE(UpdateNetworkGame(1));
    DestroyCurrentGame();
    EXPECT_FALSE(NetworkSystem::InSession());
}

TEST_F(RaceOfAJoiner, IsNotBuiltFromOptionsThatMakeNoSense) {
    Join([](ServerOptions& options) { options.playerControlled[0] = 200; });
    EXPECT_FALSE(HasCurrentGame());
    EXPECT_FALSE(NetworkSystem::InSession());
}

TEST_F(RaceOfAJoiner, IsNotWaitedForForEver) {
    bert.Enter(true);
    net.Join(net.Game());
    const f32 before = Seconds();
    EXPECT_TRUE(Refuses([] { sample_game::Script("j4exec.join_simulationnet()"); }));
    EXPECT_NEAR(Seconds() - before, 30, 1);
}

TEST_F(RaceOfAJoiner, AsksAgainForASlotAndRidesInTheCarThatItGets) {
    Join();
    GridConfig taken(3);
    for (const int slot : {0, 1, 2})
        taken.Claim(900 + slot, slot, {});
    bert.SendGrid(taken);
    Play(1.9f);
    EXPECT_EQ(bert.heard, std::vector(4, RaceMessage::Join));

    GridConfig tooLarge(4);
    tooLarge.Claim(OwnId(), 3, {});
    bert.SendGrid(tooLarge);
    Play(0.1f);
    EXPECT_EQ(Grid().SlotCount(), 3);

    taken.Claim(OwnId(), 2, {}, true);
    bert.SendGrid(taken);
    Pad("tap down");
    Pad("tap down");
    EXPECT_EQ(bert.heard.back(), RaceMessage::Ready);
    EXPECT_EQ(&PlayersCar(), World().cars[2]);
    EXPECT_EQ(RaceSession::current->GetCar(3)->viewIndex, 0);
    EXPECT_EQ(RaceSession::current->GetCar(1)->viewIndex, -1);
}

TEST_F(RaceOfAJoiner, StartsAndRestartsOnlyAtItsMastersWord) {
    JoinAndSit();
    cora.Say(StartIn(1));
    for (const f32 delay : {11.0f, -11.0f, NAN})
        bert.Say(StartIn(delay));
    Play(0.1f);
    EXPECT_EQ(Progress().masterState, MasterState::Lobby);

    bert.Say(StartIn(1));
    Play(0.94f);
    EXPECT_EQ(Progress().masterState, MasterState::StartScheduled);
    cora.Say(RaceMessage::Restart);
    Play(10);
    EXPECT_EQ(World().state.phase, RacePhase::Running);

    bert.Say(RaceMessage::Restart);
    Play(0.2f);
    EXPECT_EQ(World().state.phase, RacePhase::NotStarted);
    EXPECT_EQ(Progress().masterState, MasterState::Lobby);
    EXPECT_EQ(Progress().lobbyStep, LobbyStep::Ready);
    EXPECT_FALSE(published<PlayerRecord>("player0").inputEnabled) << "his instruments would show already";
}

TEST_F(RaceOfAJoiner, SeesTheStartLightsWithTheOthersAfterAStall) {
    JoinAndSit();
    bert.Say(StartIn(1));
    Play(3);
    const auto lead = [] { return GameClock::Time() - NetworkSystem::GetSessionTime(); };
    const f32 before = lead();
    platform::testing::addTime(3'000'000);
    Play(0.1f);
    EXPECT_NEAR(lead(), before, 0.12f);
}

TEST_F(RaceOfAJoiner, CountsAPlayerWhoLeavesOnlyIfHeHasFinished) {
    JoinAndSit();
    GridConfig withoutCora = FullGrid();
    withoutCora.Release(cora.Id());
    for (const bool hasCora : {true, false}) {
        bert.Say(StartIn(0));
        Play(0.2f);
        if (hasCora)
            World().cars[2]->SetFinished();
        bert.SendGrid(withoutCora);
        Play(0.2f);
        EXPECT_EQ(published<TrackState>("track").carCount, hasCora ? 3 : 2);
        bert.Say(RaceMessage::Restart);
        Play(0.2f);
    }
}

// What the second car does in a local race is played to the joiner as his master's stream, 60 ms late.
TEST_F(RaceOfAJoiner, HasItsCarAsTheMasterHasIt) {
    constexpr size_t steps = 1500, delay = 3;
    const auto lightsAreOut = [] { return World().state.phase == RacePhase::Running; };
    std::vector<std::pair<CarStateRecord, CarDynamicsState>> truth;
    sample_game::Create(GameKind::Custom1P);
    Until(lightsAreOut, 20);
    for (const CarLogic& car = *World().cars[1]; truth.size() < steps; sample_game::Steps(1))
        truth.emplace_back(CaptureCarRecord(car, 0), car.dynamics.telemetry);
    DestroyCurrentGame();

    Join([](ServerOptions& options) { options.forceAIControl = 1; });
    bert.SendGrid(FullGrid());
    Play(0.2f);
    bert.Say(StartIn(0));
    for (int step = 0; step < 500 && !lightsAreOut(); ++step)
        Play(0.02f);

    const CarLogic& car = PlayersCar();
    const CarDynamicsState& shown = car.dynamics.telemetry;
    size_t inPlace = 0, atSpeed = 0, rolling = 0, inGear = 0, atPitch = 0;
    for (size_t step = delay; step < steps; ++step) {
        CarStateRecord record = truth[step - delay].first;
        Play(0.02f, [&] {
            record.time = NetworkSystem::GetSessionTime() - delay * 0.02f;
            if (step % 2)
                bert.Stream(record);
        });
        const auto& [place, real] = truth[step];
        inPlace += length(car.Position() - place.Position()) < 0.2f;
        atSpeed += std::abs(shown.speed - real.speed) < 3;
        rolling += std::abs(shown.rollingSpeed - real.rollingSpeed) / wheelCount < 4;
        inGear += shown.gear == real.gear;
        atPitch += std::abs(shown.engineSpeed / real.engineSpeed - 1) < 0.1f;
    }
    for (const size_t right : {inPlace, atSpeed, rolling})
        EXPECT_GT(right, steps * 95 / 100);
    for (const size_t right : {inGear, atPitch})  // it changes gear that much later
        EXPECT_GT(right, steps * 80 / 100);
}

// In the master's game, whose records come 100 ms late, the joiner's car rolls straight on.
TEST_F(RaceOfAJoiner, ItsCarTurnsAtThePressAndStaysInItsMastersPlace) {
    constexpr f32 speed = 30, delay = 0.1f;
    JoinAndSit();
    bert.Say(StartIn(0));
    Play(10);
    ASSERT_EQ(World().state.phase, RacePhase::Running);
    const CarLogic& car = PlayersCar();
    const RigidBodyState start = car.dynamics.state;
    const f32 begin = NetworkSystem::GetSessionTime();
    const auto placeAt = [&](f32 time) {
        return start.position + start.Forward() * (speed * (time - begin));
    };
    const auto roll = [&] {
        CarStateRecord record = CaptureCarRecord(car, NetworkSystem::GetSessionTime() - delay);
        record.SetPose(placeAt(record.time), Quaternion::FromMatrix(start.rows));
        bert.Stream(record);
    };
    Play(1, roll);
    EXPECT_NEAR(dot(car.dynamics.state.Forward(), start.Right()), 0, 0.001f);
    Pad("press left");
    Play(0.1f, roll);
    EXPECT_LT(dot(car.dynamics.state.Forward(), start.Right()), -0.01f);
    EXPECT_LT(length(car.Position() - placeAt(NetworkSystem::GetSessionTime())), 0.7f);
    Pad("release left");
}

TEST_F(RaceOfAJoiner, GetsANewMasterBeforeTheStart) {
    JoinAndSit();
    bert.Say(StartIn(1));
    Play(0.5f);
    cora.heard.clear();
    net.Kill(bert.client);
    Play(3);
    EXPECT_TRUE(NetworkSystem::IsMaster());
    EXPECT_EQ(cora.heard, (std::vector{RaceMessage::NewMaster, RaceMessage::MasterContinues}));
    EXPECT_FALSE(Grid().IsHeld(0));
    EXPECT_EQ(Progress().masterState, MasterState::Lobby);

    Pad("tap cross");
    Play(6);
    EXPECT_EQ(Progress().masterState, MasterState::Racing);
    EXPECT_EQ(&PlayersCar(), World().cars[1]);
    EXPECT_TRUE(World().cars[0]->IsOut());
}

TEST_F(RaceOfAJoiner, GoesOnWhereItsMasterHasItAfterEightSecondsWithoutALine) {
    JoinAndSit();
    bert.Say(StartIn(0));
    const auto silent = [] { return dynamic_cast<const NetworkRace&>(Mode()).SilentPlayer(); };
    CarStateRecord record = CaptureCarRecord(PlayersCar(), 0);
    const auto stream = [&](f32 seconds) {
        Play(seconds, [&] {
            record.time = NetworkSystem::GetSessionTime();
            bert.Stream(record);
        });
    };
    stream(2);
    EXPECT_EQ(silent(), "");

    net.CutLine(net.Game());
    record.position[0] += 30;
    stream(8);
    EXPECT_NE(silent(), "");
    EXPECT_EQ(Progress().masterState, MasterState::Racing);

    net.MendLine(net.Game());
    stream(0.5f);
    EXPECT_EQ(silent(), "");
    EXPECT_LT(length(PlayersCar().Position() - record.Position()), 1);
}

TEST_F(RaceOfAJoiner, CanOnlyBeLeftOnceItsMasterIsLost) {
    JoinAndSit();
    bert.Say(StartIn(0));
    Play(1);
    net.Kill(bert.client);
    Play(0.1f);
    Send(ModeEvent::Continue);
    EXPECT_EQ(Mode().State(), ModeState::ConnectionLost);
    Send(ModeEvent::Quit);
    EXPECT_EQ(Mode().State(), ModeState::Ended);
}

// Random and mutated messages, records and tables.
class RaceUnderFire : public NetworkRaceFixture {
protected:
    template <class Record>
    Record Mutated(const Record& sound) {
        auto bytes = std::bit_cast<std::array<u8, sizeof sound>>(sound);
        for (auto changes = random() % (random() % 8 ? 3 : bytes.size()); changes > 0; --changes)
            bytes[random() % bytes.size()] = u8(random() % 2 ? random() : random() % 4);
        return std::bit_cast<Record>(bytes);
    }
    void Fire(Rival& rival) {
        rival.Say(Mutated(JoinMessage{.slot = u32(random() % 4), .stream = rival.stream}));
        rival.Say(Mutated(ReadyMessage{}));
        if (random() % 100 == 0) {
            rival.Say(Mutated(StartIn(0.2f)));
            rival.Say(RaceMessage(random() % 10));
        }
        rival.Stream(Mutated(CaptureCarRecord(PlayersCar(), NetworkSystem::GetSessionTime())));
        for (const CarLogic* car : World().cars)
            ASSERT_TRUE(car->dynamics.state.IsSound());
        ASSERT_TRUE(Grid().IsSound(3));
    }

    std::minstd_rand random{27};
};

TEST_F(RaceUnderFire, AHostGetsToHisResults) {
    Host();
    const auto fire = [&] { Fire(cora); };
    Play(10, fire);
    cora.Say(RaceMessage::Leave);
    StartAsHost();
    Play(20, fire);
    PlayersCar().GotoLastLap();
    PlayersCar().PlaceOnLine(World().racingLine.Wrap(World().trackData.finishPoint - 400));
    Player().HandCarToAI();
    Play(30, fire);
    EXPECT_EQ(Progress().masterState, MasterState::Results);
    EXPECT_EQ(Results().entries[0].status, RaceResultEntry::Classified);
}

TEST_F(RaceUnderFire, AJoinerOutlivesItsMaster) {
    JoinAndSit();
    int stepsRaced = 0;
    for (int round = 0; round < 10; ++round) {
        bert.Say(RaceMessage::Restart);
        bert.SendGrid(FullGrid());
        bert.Say(StartIn(0.5f));
        Play(10, [&] {
            Fire(bert);
            Fire(cora);
            if (Progress().masterState != MasterState::Racing)
                return;
            ++stepsRaced;
            if (round % 2)
                bert.SendGrid(Mutated(FullGrid()));
            bert.SendGrid(FullGrid());
        });
    }
    EXPECT_GT(stepsRaced, 1000);
    EXPECT_EQ(Mode().State(), ModeState::Running);
}

// Options that pass a joiner's check reach the mode just as a host's own options do.
TEST_F(RaceUnderFire, AnyOptionsAreRacedOrRefused) {
    using Rules = std::array<u8, offsetof(ServerOptions, track)>;
    const ServerOptions sound = g_ServerOptions;
    int raced = 0;
    for (int round = 0; round < 20; ++round) {
        Rules rules;
        std::memcpy(&rules, &sound, sizeof rules);
        for (int times = 0; times < 8; ++times)
            rules = Mutated(rules);
        std::memcpy(static_cast<void*>(&g_ServerOptions), &rules, sizeof rules);
        g_ServerOptions.forceAIControl = 1;
        net.Host(net.Game(), protocol::raceKind);
        sample_game::Script("j4exec.create_simulationnet()");
        Play(18);
        raced += HasCurrentGame() && PlayersCar().Speed() > 1;
        DestroyCurrentGame();
    }
    EXPECT_GT(raced, 10);
}

using OnlineRows = ModeFixture;

TEST_F(OnlineRows, DoNothingWithoutTheModuleOrASession) {
    const std::string rows =
        "j4exec.create_simulationnet() j4exec.join_simulationnet() j4exec.DisconnectGAS() "
        "assert(j4exec.CreateSession('a') == 0 and j4exec.ExpandSession('a') == 0) "
        "assert(not j4exec.UpdateNetworkGame()) ";
    EXPECT_EQ(sample_game::Script("j4frontend.unload_online() j4exec.ConnectGAS() " + rows +
                                  "assert(j4exec.InitialiseGAS() == 0)"),
              "");
    EXPECT_EQ(sample_game::Script("j4frontend.load_online() j4frontend.load_online() " + rows +
                                  "assert(j4exec.InitialiseGAS() == 1) j4frontend.unload_online() "
                                  "assert(j4exec.InitialiseGAS() == 0)"),
              "");
}

TEST_F(OnlineRows, UnloadingEndsANetworkGame) {
    sample_game::Script("j4frontend.load_online() j4exec.set_options_from_fe()");
    OnlineFixture net;
    net.ConnectGame("Anna");
    net.Host(net.Game(), protocol::raceKind);
    sample_game::Script("j4exec.create_simulationnet()");
    ASSERT_TRUE(HasCurrentGame());
    sample_game::Script("j4frontend.unload_online()");
    EXPECT_FALSE(HasCurrentGame());
}

}  // namespace
}  // namespace corvanta
