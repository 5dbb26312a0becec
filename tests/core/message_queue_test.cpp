#include "core/message_queue.h"

#include <gtest/gtest.h>

namespace corvanta {
namespace {

const MessageQueue::Sender sender("screens");
const MessageQueue::Receiver receiver("player");
constexpr HString anna{1}, bert{2};

TEST(MessageQueue, DropsWhatComesBeforeTheReceiversMessage) {
    EXPECT_EQ(receiver.Receive(anna), 0);
    EXPECT_EQ(sender.Post(anna, 5), 1);
    EXPECT_EQ(sender.Post(bert, 6), 2);
    EXPECT_EQ(sender.Post(anna, 7), 3);
    EXPECT_EQ(receiver.Receive(bert), 6);
    EXPECT_EQ(receiver.Receive(bert), 0);
    EXPECT_EQ(receiver.Receive(anna), 0);
}

TEST(MessageQueue, EndsASearchAtAnArgumentOfZero) {
    for (const i32 argument : {0, 5})
        sender.Post(anna, argument);
    EXPECT_EQ(receiver.Receive(bert), 0);
    EXPECT_EQ(receiver.Receive(anna), 5);
}

TEST(MessageQueue, HoldsThirtyTwoMessages) {
    for (int i = 1; i <= 32; ++i)
        EXPECT_EQ(sender.Post(anna, i), i);
    EXPECT_EQ(sender.Post(anna, 33), 0);
    for (int i = 1; i <= 32; ++i)
        EXPECT_EQ(receiver.Receive(anna), i);
    EXPECT_EQ(receiver.Receive(anna), 0);

    sender.Post(anna, 1);
    receiver.Flush();
    EXPECT_EQ(receiver.Receive(anna), 0);
}

}  // namespace
}  // namespace corvanta
