#include "HostProcess.h"

#include <gtest/gtest.h>

// The real program, as people start it.

TEST(Host, PlaysForAWhileAndEndsInOrder)
{
	FHostProcess host({"FlatGround", "-FixedStep=0.02", "-PlayFor=120"});
	EXPECT_EQ(host.Wait(), 0) << host.GetLog();
}

TEST(Host, LetsAnotherProcessJoinOverUdp)
{
	const std::string port = std::to_string(FindFreePort());
	FHostProcess server({"-server", "-port=" + port});
	ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
	FHostProcess client({"127.0.0.1:" + port, "-Login=Ann"});
	EXPECT_TRUE(server.WaitFor("has joined from 127.0.0.1")) << server.GetLog() << client.GetLog();
	client.Say("quit");
	EXPECT_EQ(client.Wait(), 0) << client.GetLog();
	EXPECT_TRUE(server.WaitFor("The player has left")) << server.GetLog();
	server.Say("quit");
	EXPECT_EQ(server.Wait(), 0) << server.GetLog();
}
