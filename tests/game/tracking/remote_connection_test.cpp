#include "game/tracking/remote_connection.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"

using namespace Lumora;

TEST(RemoteConnection, GoesThroughItsStates) {
    engine::LogCapture log;
    engine::FrameLoop loop;
    auto run = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) loop.Run(0.1);
    };
    RemoteConnection client(false), host(true);
    auto first = client.Connect("token"), second = client.Connect("other");
    EXPECT_FALSE(second.Result());
    run(2.9);
    EXPECT_FALSE(first.IsDone());
    run(0.2);
    EXPECT_TRUE(first.Result());
    EXPECT_EQ(client.token, "token");
    EXPECT_TRUE(client.WaitForConnection().IsDone());

    EXPECT_FALSE(host.Connect("token").Result());
    EXPECT_EQ(log.Texts().back(), "A Host RemoteConnection does not support Connect function");
    auto waiting = host.WaitForConnection();
    run(10);
    EXPECT_FALSE(waiting.IsDone());
    run(3);
    EXPECT_TRUE(waiting.IsDone());
    EXPECT_EQ(host.connectionState, RemoteConnection::ConnectionState::CONNECTED);
}

TEST(RemoteConnection, KnowsItsOwnAddress) {
    const auto address = NetworkUtil::GetLANIP(NetworkUtil::ADDRESSFAM::IPv4);
    ASSERT_TRUE(address);
    if (!address->empty()) EXPECT_EQ(std::count(address->begin(), address->end(), '.'), 3);
}
