#include "cameras/messenger.h"

#include <gtest/gtest.h>

#include <string>

#include "core/data_registry.h"
#include "render/scene/render_layers.h"
#include "tests/support/chain_fixture.h"

namespace corvanta {
namespace {

const HString results = StringRef("results").hash(), banner = StringRef("banner").hash();

class MessengerTest : public ChainTest {
protected:
    // Notes what happens to it, and asks its state to go on whenever it is updated.
    struct Screen : OverlayScreen {
        Screen(HString key, std::string name, std::string& itsLog)
            : OverlayScreen(key), title(std::move(name)), log(itsLog) {}
        ~Screen() override { log += title + " deleted, "; }
        void Enter() override { log += title + " enters, "; }
        void Exit() override { log += title + " leaves, "; }
        void Update(const MessageQueue::Sender& sender) override { sender.Post(id, 22); }
        void Draw(f32 time, f32 scale) override {
            log += title + " at " + std::to_string(int(time * scale)) + ", ";
        }

        const std::string title;
        std::string& log;
    };

    MessengerTest() {
        MessageQueue::Receiver("").Flush();
        scene.AddLayer(RL_HUD);
        DataRegistry::Publish(StringRef("player0.overlay").hash(), &state, sizeof state);
        messenger->AddScreen(results, std::make_unique<Screen>(results, "results", log));
        messenger->AddScreen(banner, std::make_unique<Screen>(banner, "banner", log));
    }
    ~MessengerTest() override { DataRegistry::Withdraw(StringRef("player0.overlay").hash()); }

    // What the screens do in one frame.
    std::string frame(HString key, f32 time) {
        state = {key, 0, time};
        log.clear();
        scene.PreUpdatePass();
        messenger->Render(nullptr);
        return log;
    }

    std::string log;
    OverlayState state;
    RenderLayers scene;
    std::unique_ptr<Messenger> messenger = std::make_unique<Messenger>("player0.overlay");
};

TEST_F(MessengerTest, ShowsTheScreenOfThePublishedState) {
    EXPECT_EQ(frame(noName, 0), "");
    EXPECT_EQ(frame(results, 1), "results enters, results at 1, ");
    EXPECT_EQ(frame(results, 2), "results at 2, ");
    EXPECT_EQ(frame(banner, 3), "results leaves, banner enters, banner at 3, ");
    EXPECT_EQ(frame(banner, 0), "banner leaves, banner enters, banner at 0, ");
    EXPECT_EQ(frame(StringRef("no screen").hash(), 1), "banner leaves, ");
    EXPECT_EQ(frame(results, 2), "results enters, results at 2, ");
    EXPECT_EQ(frame(noName, 0), "results leaves, ");
}

TEST_F(MessengerTest, DeliversCodesUnderTheKeyOfTheState) {
    const MessageQueue::Receiver player("player0");
    frame(results, 1);
    EXPECT_EQ(player.Receive(results), 0);
    frame(results, 2);
    EXPECT_EQ(player.Receive(results), 22);
    messenger->Post(25);
    EXPECT_EQ(player.Receive(results), 25);
}

TEST_F(MessengerTest, OwnsItsScreens) {
    frame(results, 1);
    log.clear();
    messenger->AddScreen(results, std::make_unique<Screen>(results, "podium", log));
    EXPECT_EQ(log, "results leaves, results deleted, ");
    EXPECT_EQ(frame(results, 2), "");
    EXPECT_NE(messenger->Find(results), nullptr);
    EXPECT_EQ(messenger->Find(HString{5}), nullptr);

    messenger->AddScreen(banner, nullptr);
    log.clear();
    messenger = nullptr;
    EXPECT_EQ(log, "podium deleted, ");
}

}  // namespace
}  // namespace corvanta
