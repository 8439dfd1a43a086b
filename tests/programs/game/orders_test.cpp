#include "game/orders.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "support/temporary_folder.h"

TEST(Orders, ComeInPiecesAndTheLastOneWithoutItsEnd) {
    const TemporaryFolder folder;
    phone::window::RunningPhone phone(phone::device::loadProfile(folder.path()), {.visible = false});
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    game::Orders orders(phone, pipe[0]);
    const auto send = [&](const std::string& text) {
        ASSERT_EQ(::write(pipe[1], text.data(), text.size()), ssize_t(text.size()));
        orders.read();
    };
    auto& profile = phone.getPhone().profile;
    send("position 1.5 2.5\nfree-space 1");
    EXPECT_EQ(profile.position.latitude, 1.5);
    EXPECT_FALSE(profile.freeSpace) << "the number may go on";
    send("2\nlink game://rooms/7");
    EXPECT_EQ(profile.freeSpace, 12);
    EXPECT_FALSE(profile.launchLink);
    ::close(pipe[1]);
    orders.read();
    EXPECT_EQ(profile.launchLink, "game://rooms/7");
    ::close(pipe[0]);

    for (const char* const wrong :
         {"position here", "free-space much", "silent", "notify", "sign-in maybe", "dance"})
        EXPECT_NE(orders.obey(wrong), "") << wrong;
}
