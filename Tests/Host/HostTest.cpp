#include "Crowd.h"
#include "HostProcess.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sstream>
#include <thread>

// Tests of the real program, started as users do

/** Returns the actions of the sample player. If something went wrong, the last line says what. */
static std::string GetStory(const FHostProcess& host)
{
	std::string story;
	std::istringstream log(host.GetLog());
	for (std::string line; std::getline(log, line);)
	{
		const size_t found = line.find("LogRound: ");
		story += found != std::string::npos ? line.substr(found) + "\n" : "";
	}
	return story.empty() ? host.GetLog() : story;
}

namespace
{
	/** Games are saved when they end. This folder keeps these saves apart from those of the person who runs the tests. */
	const FSettingsFolder CommonSettings("HostTests");

	/** Lets these players join one after the other, and play the round at the same time. */
	void PlayTogether(const std::string& port, const std::string& round, const std::vector<std::string>& names)
	{
		std::vector<std::unique_ptr<FHostProcess>> players;
		for (const std::string& name : names)
		{
			players.push_back(std::make_unique<FHostProcess>(
				std::vector<std::string>{"127.0.0.1:" + port, "-Login=" + name, "-ExecCmds=" + round}));
		}
		for (const auto& player : players)
		{
			EXPECT_EQ(player->Wait(), 0) << GetStory(*player);
			EXPECT_NE(player->GetLog().find("everything went well"), std::string::npos) << GetStory(*player);
		}
	}
}

TEST(Host, ExitsWithoutErrorAfterTheGivenPlayTime)
{
	FHostProcess host({"FlatGround", "-FixedStep=0.02", "-PlayFor=120"});
	EXPECT_EQ(host.Wait(), 0) << host.GetLog();
}

TEST(Host, ReportsStartupErrorsWithAnExitCode)
{
	const struct
	{
		std::vector<std::string> Arguments;
		int ExitCode;
		const char* Reason;
	} cases[] = {
		{{"-prot=7800"}, 2, "There is no switch -prot, did you mean -port?"},
		{{"-port", "7800"}, 2, "-port needs a value"},
		{{"-PktLoss=101"}, 2, "-PktLoss needs a number from 0 to 100"},
		{{"-Login=Ben", "127.0.0.1", "FlatGround"}, 2, "not both \"127.0.0.1\" and \"FlatGround\""},
		{{"Camp?maxplayer=3"}, 2, "There is no option ?maxplayer, did you mean ?MaxPlayers?"},
		{{"Camp?MaxPlayers=abc"}, 2, "?MaxPlayers needs a number"},
		{{"Camp?QPEnableTestManager?QPStartupTest"}, 2, "?QPStartupTest needs a value"},
		{{"-server", "FlatGround?loadgame=Evenning", "-port=" + std::to_string(FindFreePort())}, 1,
			"There is no save 'Evenning' in "},
		{{"-FixedStep=1", "FlatGruond"}, 1, "there is no map FlatGruond, did you mean FlatGround?"},
		{{"127.0.0.1:" + std::to_string(FindFreePort())}, 1, "does not answer"},
		{{"FlatGround", "-FixedStep=0.2", "-ExecCmds=PlayRound"}, 1, "did not finish the step \"picks up the ingots\""},
	};
	for (const auto& [arguments, exitCode, reason] : cases)
	{
		FHostProcess host(arguments);
		EXPECT_EQ(host.Wait(), exitCode) << host.GetLog();
		EXPECT_NE(host.GetLog().find(reason), std::string::npos) << host.GetLog();
	}
}

TEST(Host, LetsAnotherProcessJoinOverUdp)
{
	const std::string port = std::to_string(FindFreePort());
	FHostProcess server({"--server", "-port=" + port});
	ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
	EXPECT_TRUE(server.Ask("AddAdmin Ann", "because no player with this name is in the game")) << server.GetLog();
	FHostProcess client({"-Login=Ann", "127.0.0.1:" + port, "-PktLag=60", "-PktJitter=20", "-PktLoss=10"});
	EXPECT_TRUE(server.WaitFor("\"Ann\" (127.0.0.1:")) << server.GetLog() << client.GetLog();
	EXPECT_TRUE(client.Ask("Kick Ann", "Only the server can remove players")) << client.GetLog();
	client.Say("Press");
	server.Say("AddAdmin Ann");
	EXPECT_TRUE(server.WaitFor("Ann is now an admin")) << server.GetLog();
	EXPECT_TRUE(client.WaitFor("You are an admin now")) << client.GetLog();
	client.Say("quit");
	EXPECT_EQ(client.Wait(), 0) << client.GetLog();
	EXPECT_TRUE(server.WaitFor("has left\n")) << server.GetLog();
	server.Say("quit");
	EXPECT_EQ(server.Wait(), 0) << server.GetLog();
}

TEST(Host, ServerCannotBeCommandedOverTheNetwork)
{
	const int port = FindFreePort();
	FHostProcess server({"-server", "-port=" + std::to_string(port)}, FHostProcess::EStreams::NoInput);
	ASSERT_TRUE(server.WaitFor("Running")) << server.GetLog();
	SendDatagram(port, "quit\n");
	FHostProcess client({"127.0.0.1:" + std::to_string(port), "-Login=Eve\n[2026]LogHost: \"quit\""});
	EXPECT_TRUE(server.WaitFor(" has joined\n")) << server.GetLog() << client.GetLog();
	EXPECT_EQ(server.GetLog().find("\n[2026]"), std::string::npos) << server.GetLog();
	server.Signal(SIGHUP);
	EXPECT_EQ(server.Wait(), 0) << server.GetLog();
	EXPECT_TRUE(client.WaitFor("The server has ended the game")) << client.GetLog();
}

/** Returns the last line of the log, which a user reads first. */
static std::string GetLastLine(const FHostProcess& host)
{
	const std::string& log = host.GetLog();
	return log.substr(log.find_last_of('\n', log.size() - 2) + 1);
}

TEST(Host, ServerContinuesAfterACrashAndReportsConflicts)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	const std::vector<std::string> line = {"-server", "FlatGround?continue=Friends", "-port=" + port};
	const auto join = [&] { return std::make_unique<FHostProcess>(std::vector<std::string>{"127.0.0.1:" + port, "-Login=Ann"}); };
	{
		FHostProcess server(line);
		ASSERT_TRUE(server.WaitFor("Running")) << server.GetLog();
		const auto ann = join();
		ASSERT_TRUE(server.WaitFor("\" (127.0.0.1:")) << server.GetLog() << ann->GetLog();
		EXPECT_TRUE(server.Ask("AddAdmin Ann", "Ann is now an admin")) << server.GetLog();
		EXPECT_TRUE(server.Ask("TriggerWorldSave Evening", "The game is saved in ")) << server.GetLog();
		server.Signal(SIGKILL);
		EXPECT_EQ(server.Wait(), -1);
	}
	FHostProcess elsewhere({"-server", "Camp?continue=Friends", "-port=" + port});
	EXPECT_EQ(elsewhere.Wait(), 1) << elsewhere.GetLog();
	EXPECT_NE(GetLastLine(elsewhere).find("Start with \"FlatGround?continue=Friends\""), std::string::npos) << elsewhere.GetLog();
	FHostProcess server(line);
	ASSERT_TRUE(server.WaitFor("Running")) << server.GetLog();
	EXPECT_NE(server.GetLog().find("goes on with its newest save, 'Evening'"), std::string::npos) << server.GetLog();

	// Somebody starts the same game a second time, with the same port and with another one.
	for (const std::string& otherPort : {port, std::to_string(FindFreePort())})
	{
		FHostProcess second({"-server", "FlatGround?loadgame=Evening", "-port=" + otherPort});
		EXPECT_EQ(second.Wait(), 1) << second.GetLog();
		EXPECT_NE(second.GetLog().find("played by another program"), std::string::npos) << second.GetLog();
		EXPECT_EQ(second.GetLog().find("The game is saved"), std::string::npos) << second.GetLog();
	}
	FHostProcess neighbour({"-server", "FlatGround?continue=Neighbours", "-port=" + port});
	EXPECT_EQ(neighbour.Wait(), 1) << neighbour.GetLog();
	EXPECT_NE(GetLastLine(neighbour).find("UDP port " + port + " cannot be used"), std::string::npos) << neighbour.GetLog();
	const auto ann = join();
	ASSERT_TRUE(server.WaitFor("\" (127.0.0.1:")) << server.GetLog() << ann->GetLog();
	EXPECT_TRUE(server.AskUntil("Players", "Ann (admin)")) << server.GetLog();

	// The server cannot save when it ends, because a file has replaced the folder for saves. So `quit` has to be typed twice.
	const std::filesystem::path saves = std::filesystem::path(getenv("XDG_CONFIG_HOME")) / "Varnholt/Saved/SaveGames";
	std::filesystem::remove_all(saves);
	std::ofstream(saves) << "no folder";
	EXPECT_TRUE(server.Ask("quit", "type \"quit\" again")) << server.GetLog();
	EXPECT_TRUE(server.Ask("Players", "Ann (admin)")) << server.GetLog();
	server.Say("quit");
	EXPECT_EQ(server.Wait(), 1) << server.GetLog();
	EXPECT_NE(server.GetLog().find("Everything since the last save is lost"), std::string::npos) << server.GetLog();
	FHostProcess next(line);
	EXPECT_EQ(next.Wait(), 1) << next.GetLog();
	EXPECT_NE(GetLastLine(next).find("Cannot save games in "), std::string::npos) << next.GetLog();
}

TEST(Host, RoundsSucceedForASinglePlayer)
{
	// After an immediate death, the new body stands on the belongings of the old one.
	for (const char* const round : {"PlayRound", "PlayDeathRound"})
	{
		FHostProcess host({"Camp", "-FixedStep=0.02", "-Login=Ann", std::string("-ExecCmds=") + round});
		EXPECT_EQ(host.Wait(), 0) << host.GetLog();
		EXPECT_NE(host.GetLog().find("everything went well"), std::string::npos) << GetStory(host);
	}
}

TEST(Host, ReboundKeysAreKeptAfterARestart)
{
	const FSettingsFolder settings;
	for (const char* const round : {"PlayKeysRound", "PlayRound"})
	{
		FHostProcess host({"Camp", "-FixedStep=0.02", "-Login=Ann", std::string("-ExecCmds=") + round});
		EXPECT_EQ(host.Wait(), 0) << host.GetLog();
		EXPECT_NE(host.GetLog().find("ingots with Left Shift + C\n"), std::string::npos) << GetStory(host);
		EXPECT_NE(host.GetLog().find("everything went well"), std::string::npos) << GetStory(host);
	}
}

TEST(Host, RoundsSucceedForJoinedPlayers)
{
	const struct
	{
		const char* Round;
		std::vector<std::string> Names;
	} rounds[] = {{"PlayRound", {"Ben", "Cid"}}, {"PlayBuildingRound", {"Ben", "Cid"}}, {"PlayFactoryRound", {"Ben"}},
		{"PlayToolRound", {"Ben"}}};
	for (const auto& [round, names] : rounds)
	{
		SCOPED_TRACE(round);
		const std::string port = std::to_string(FindFreePort());
		FHostProcess server({"-server", "-port=" + port, "-ExecCmds=slomo 4"});
		ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
		PlayTogether(port, round, names);
	}
}

TEST(Host, FactoriesOfTwoPlayersWorkAfterLoading)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	{
		FHostProcess server({"-server", "-port=" + port, "-ExecCmds=slomo 4"});
		ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
		PlayTogether(port, "PlayChainRound", {"Ben", "Cid"});
		server.Say("TriggerWorldSave Evening");
		server.Say("quit");
		ASSERT_EQ(server.Wait(), 0) << server.GetLog();
	}
	FHostProcess server({"Camp?listen?loadgame=Evening", "-server", "-port=" + port, "-ExecCmds=slomo 4"});
	ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
	PlayTogether(port, "PlayReturnRound", {"Ben", "Cid"});
}

TEST(Host, SignTextsReachAllPlayersAndAreSaved)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	std::string signs;
	const auto play = [&](const std::vector<std::pair<std::string, std::string>>& players)
	{
		std::vector<std::unique_ptr<FHostProcess>> machines;
		for (const auto& [name, round] : players)
		{
			machines.push_back(std::make_unique<FHostProcess>(std::vector<std::string>{
				"127.0.0.1:" + port, "-Login=" + name, "-PktLag=150", "-PktLoss=5", "-ExecCmds=" + round}));
		}
		for (const auto& machine : machines)
		{
			EXPECT_EQ(machine->Wait(), 0) << GetStory(*machine);
			const std::string story = GetStory(*machine);
			const size_t reads = story.find(" reads ");
			if (reads == std::string::npos)
			{
				// This player may only have waited for another one, whose log contains the reason.
				ADD_FAILURE() << story;
				continue;
			}
			const std::string read = story.substr(reads, story.find('\n', reads) - reads);
			signs = signs.empty() ? read : signs;
			EXPECT_EQ(read, signs);
		}
	};
	{
		FHostProcess server({"-server", "-port=" + port, "-Christmas=24", "-ExecCmds=slomo 2"});
		ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
		play({{"Ben", "PlaySignRound"}, {"Cid", "PlaySignRound"}});
		ASSERT_FALSE(HasFailure());
		play({{"Dan", "PlaySignReadingRound"}});
		server.Say("TriggerWorldSave Evening");
		server.Say("quit");
		ASSERT_EQ(server.Wait(), 0) << server.GetLog();
	}
	FHostProcess server({"Camp?listen?loadgame=Evening", "-server", "-port=" + port, "-ExecCmds=slomo 2"});
	ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
	play({{"Eve", "PlaySignReadingRound"}});
}

TEST(Host, ProgressOfHostAndGuestIsSharedAndSaved)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	std::string earned;
	for (const auto& [map, round] :
		{std::pair("Camp?listen", "PlayHubRound"), std::pair("Camp?listen?loadgame=Evening", "PlayHubReturnRound")})
	{
		FHostProcess ann({map, "-port=" + port, "-Login=Ann", "-ExecCmds=slomo 4," + std::string(round)});
		ASSERT_TRUE(ann.WaitFor("Others can join at port " + port)) << ann.GetLog();
		FHostProcess ben({"127.0.0.1:" + port, "-Login=Ben", "-ExecCmds=" + std::string(round)});
		// If one of them is stuck, the other one leaves, so the reason may be in either story.
		const std::vector<int> results = {ben.Wait(), ann.Wait()};
		ASSERT_EQ(results, (std::vector{0, 0})) << GetStory(ben) << GetStory(ann);
		for (const FHostProcess* const player : {&ben, &ann})
		{
			const std::string story = GetStory(*player);
			const size_t owns = story.find(" owns ");
			ASSERT_NE(owns, std::string::npos) << story;
			const std::string has = story.substr(owns, story.find('\n', owns) - owns);
			earned = earned.empty() ? has : earned;
			EXPECT_EQ(has, earned) << "on both machines, also after loading";
		}
	}
}

TEST(Host, PlayersKeepTheirInventoryAfterTheirClientCrashed)
{
	const std::string port = std::to_string(FindFreePort());
	const std::string address = "127.0.0.1:" + port;
	FHostProcess server({"-server", "-port=" + port});
	ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
	{
		FHostProcess ann({address, "-Login=Ann", "-ExecCmds=PlayRound"});
		ASSERT_TRUE(ann.WaitFor("Ann picks up 12 ingots")) << GetStory(ann);
	}
	// Another player on the same computer is a different person.
	FHostProcess ben({address, "-Login=Ben", "-ExecCmds=PlayRound"});
	EXPECT_TRUE(ben.WaitFor("Ben picks up 12 ingots")) << GetStory(ben);
	EXPECT_NE(ben.GetLog().find("Ben stands in the camp, with 20 Iron Plate\n"), std::string::npos) << GetStory(ben);

	FHostProcess ann({address, "-Login=Ann", "-ExecCmds=PlayRound"});
	EXPECT_TRUE(ann.WaitFor("Ann stands in the camp, with 20 Iron Plate, 12 Iron Ingot")) << GetStory(ann);
}

TEST(Host, LoadsItsLastSaveAfterBeingKilledWhileSaving)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	const std::string address = "127.0.0.1:" + port;
	{
		FHostProcess server({"-server", "-port=" + port});
		ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
		FHostProcess ann({address, "-Login=Ann", "-ExecCmds=PlayRound"});
		ASSERT_TRUE(ann.WaitFor("Ann picks up 12 ingots")) << GetStory(ann);
		for (int save = 0; save < 20; ++save)
		{
			server.Say("TriggerWorldSave Evening");
		}
		ASSERT_TRUE(server.WaitFor("Write To Disk")) << server.GetLog();
	}
	FHostProcess server({"Camp?listen?loadgame=Evening", "-server", "-port=" + port});
	ASSERT_TRUE(server.WaitFor("Others can join at port " + port)) << server.GetLog();
	FHostProcess ann({address, "-Login=Ann", "-ExecCmds=PlayRound"});
	EXPECT_TRUE(ann.WaitFor("Ann stands in the camp, with 20 Iron Plate, 12 Iron Ingot")) << GetStory(ann) << server.GetLog();
}

TEST(Host, ServerSavesTheGameOnQuitAndOnSignals)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	std::string save;
	for (const int signal : {0, SIGTERM, SIGINT, SIGHUP})
	{
		FHostProcess server({save.empty() ? "Camp?listen" : "Camp?listen?loadgame=" + save, "-server", "-port=" + port});
		ASSERT_TRUE(server.WaitFor("Running")) << server.GetLog();
		EXPECT_EQ(server.GetLog().find("There is no save"), std::string::npos) << server.GetLog();
		signal ? server.Signal(signal) : server.Say("quit");
		EXPECT_EQ(server.Wait(), 0) << server.GetLog();
		const std::string told = "The game is saved in ";
		const size_t found = server.GetLog().find(told);
		ASSERT_NE(found, std::string::npos) << server.GetLog();
		const size_t start = found + told.size();
		EXPECT_EQ(server.GetLog().find(told, start), std::string::npos) << "once is enough: " << server.GetLog();
		const std::filesystem::path file = server.GetLog().substr(start, server.GetLog().find('\n', start) - start);
		EXPECT_TRUE(std::filesystem::exists(file)) << file;
		save = file.stem();
	}
}

TEST(Host, TellsPlayersHowToContinueTheirGame)
{
	const FSettingsFolder settings;
	FHostProcess ann({"Camp?continue=Base", "-Login=Ann"});
	ASSERT_TRUE(ann.WaitFor("Running")) << ann.GetLog();
	EXPECT_TRUE(ann.Ask("quit", "./run 'Camp?continue=Base' -Login='Ann'")) << ann.GetLog();
	EXPECT_EQ(ann.Wait(), 0) << ann.GetLog();
	FHostProcess forgetful({"Camp?continue=Base"});
	ASSERT_TRUE(forgetful.WaitFor("Running")) << forgetful.GetLog();
	EXPECT_TRUE(forgetful.Ask("Press", "If you have played here before under another name")) << forgetful.GetLog();
}

TEST(Host, PlayersCanHostAndJoinFromTheMainMenu)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	FHostProcess ann({"Menu", "-port=" + port, "-Login=Ann"});
	FHostProcess ben({"Menu", "-Login=Ben"});
	ASSERT_TRUE(ann.WaitFor("Main menu: Host")) << ann.GetLog();
	ASSERT_TRUE(ben.WaitFor("Main menu: Host")) << ben.GetLog();
	ben.Say("Press Join no place at all");
	EXPECT_TRUE(ben.WaitFor("Main menu: Not a valid session id or address.")) << ben.GetLog();
	ben.Say("Press Okay");
	ann.Say("Press Host");
	ASSERT_TRUE(ann.WaitFor("Others can join at port " + port)) << ann.GetLog();
	ben.Say("Press Join 127.0.0.1:" + port);
	EXPECT_TRUE(ann.WaitFor("\"Ben\" (127.0.0.1:")) << ann.GetLog() << ben.GetLog();
	ann.Say("Press Escape");
	ann.Say("Press Save Evening");
	EXPECT_TRUE(ann.WaitFor("On the screen: Popup_Message: Body \"The game is saved.\" [Okay]")) << ann.GetLog();
	ann.Say("Press Okay");
	ben.Say("Press Hold W 1000");
	ben.Say("Press Wait 1000");
	// The game was begun without a name, so its name is the time.
	EXPECT_TRUE(ann.Ask("Press Leave", "Saved games: Game 20")) << ann.GetLog();
	EXPECT_EQ(ann.GetLog().find("Network Error"), std::string::npos) << "she wanted to go: " << ann.GetLog();
	EXPECT_TRUE(ben.WaitFor("Main menu: The host has left the game.")) << ben.GetLog();
	ben.Say("Press Okay");
	for (FHostProcess* const player : {&ann, &ben})
	{
		player->Say("Press Quit");
		EXPECT_EQ(player->Wait(), 0) << player->GetLog();
	}
}

TEST(Host, SinglePlayerGamesCanBeOpenedToOthers)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	{
		FHostProcess ann({"FlatGround", "-port=" + port, "-Login=Ann Lee"});
		ASSERT_TRUE(ann.WaitFor("Running")) << ann.GetLog();
		ann.Say("Press Escape");
		ann.Say("Press Save Anns evening");
		ASSERT_TRUE(ann.WaitFor("The game is saved.")) << ann.GetLog();
		ann.Say("quit");
		EXPECT_EQ(ann.Wait(), 0) << ann.GetLog();
	}
	FHostProcess ann({"-Login=Ann Lee", "-port=" + port, "FlatGround?loadgame=Anns evening"});
	ASSERT_TRUE(ann.WaitFor("Running")) << ann.GetLog();
	EXPECT_EQ(ann.GetLog().find("There is no save"), std::string::npos) << ann.GetLog();
	ann.Say("Press Escape");
	ann.Say("Press Players Others can join");
	ASSERT_TRUE(ann.WaitFor("Others can join at port " + port)) << ann.GetLog();
	FHostProcess ben({"127.0.0.1:" + port, "-Login=Ben", "-ExecCmds=Press"});
	ASSERT_TRUE(ann.WaitFor("\"Ben\" (127.0.0.1:")) << ann.GetLog() << ben.GetLog();
	ASSERT_TRUE(ben.WaitFor("Q: Build")) << "he has a body: " << ben.GetLog();
	ben.Say("Press Escape");
	ASSERT_TRUE(ben.WaitFor("[Leave]")) << ben.GetLog();
	EXPECT_EQ(ben.GetLog().find("[Players "), std::string::npos) << "who may join is the host's choice: " << ben.GetLog();
	// The message appears even if the player enters the next line at once.
	ben.Say("Press Save Mine");
	ben.Say("Press Turn 1");
	EXPECT_TRUE(ben.WaitFor("Only the host and admins can save this game")) << ben.GetLog();
	// Presses gamepad buttons by the names that the screen shows.
	EXPECT_TRUE(ben.Ask("Press Gamepad DPad Left", "Gamepad buttons are turned off")) << ben.GetLog();
	ben.Say("qp.ForceMouseAndKeyboardDeviceType 0");
	ben.Say("Press Gamepad Face Button Right");
	ben.Say("Press Wait 1");
	ben.Say("Press Gamepad DPad Left");
	EXPECT_TRUE(ben.WaitFor("On the screen: Window_Inventory")) << ben.GetLog();
}

/** Enters all lines at once, as a player does who pastes them. */
TEST(Host, PastedCommandsWaitUntilTheNextMapIsLoaded)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	FHostProcess ann({"Menu", "-port=" + port, "-Login=Ann"});
	for (const char* const line :
		{"Press NewGame", "Press GameName Home", "Press Map FlatGround", "Press Begin", "Press Escape", "Press Save",
			"Press Wait 1", "Press Leave", "Press SavedGames", "Press Wait 1", "Press Load Home", "Press Enter I am back"})
	{
		ann.Say(line);
	}
	ASSERT_TRUE(ann.WaitFor("Ann: I am back")) << ann.GetLog();
	// The last autosave is newer than the save from the menu, which is called like the game.
	EXPECT_NE(ann.GetLog().find("goes on with the save 'Home_autosave_0'"), std::string::npos) << ann.GetLog();
	FHostProcess ben({"Menu", "-Login=Ben"});
	ben.Say("Press Join 127.0.0.1:" + port);
	ben.Say("Press Enter Hello + \"good evening\"");
	EXPECT_TRUE(ann.WaitFor("Ben: Hello + \"good evening\"")) << ann.GetLog() << ben.GetLog();
}

TEST(Host, HotbarsAndFiltersFollowPlayersToAnotherComputer)
{
	const FSettingsFolder settings;
	const std::string port = std::to_string(FindFreePort());
	std::string habits;
	const std::vector<std::pair<std::vector<const char*>, std::string>> days = {
		{{"Press NewGame", "Press Map Camp", "Press Begin"}, "PlayHabitsRound"},
		{{"Press Load Evening"}, "PlayHabitsReturnRound"}};
	for (const auto& [buttons, round] : days)
	{
		FHostProcess ann({"Menu", "-port=" + port, "-Login=Ann"});
		ASSERT_TRUE(ann.WaitFor("Main menu: Host")) << ann.GetLog();
		for (const char* const button : buttons)
		{
			ann.Say(button);
		}
		ASSERT_TRUE(ann.WaitFor("Others can join at port " + port)) << ann.GetLog();
		{
			const FSettingsFolder machine(round);
			FHostProcess ben({"127.0.0.1:" + port, "-Login=Ben", "-ExecCmds=" + round});
			EXPECT_EQ(ben.Wait(), 0) << GetStory(ben);
			const std::string story = GetStory(ben);
			const size_t keeps = story.find(" keeps ");
			ASSERT_NE(keeps, std::string::npos) << story;
			const std::string found = story.substr(keeps, story.find('\n', keeps) - keeps);
			habits = habits.empty() ? found : habits;
			EXPECT_EQ(found, habits);
		}
		ann.Say("TriggerWorldSave Evening");
		ann.Say("quit");
		ASSERT_EQ(ann.Wait(), 0) << ann.GetLog();
	}
}

TEST(Host, StaysResponsiveWhileStrangersFloodIt)
{
	using FClock = std::chrono::steady_clock;
	// Two periods. STRANGERS_SECONDS makes them longer for exact measurements.
	const char* const asked = getenv("STRANGERS_SECONDS");
	const std::chrono::seconds period(asked ? atoi(asked) : 5);
	const int port = FindFreePort();
	const FSettingsFolder settings;
	setenv("ASAN_OPTIONS", KeepLittleFreedMemory, false);
	FHostProcess server({"-server", "-NoAutoSave", "-port=" + std::to_string(port)});
	unsetenv("ASAN_OPTIONS");
	ASSERT_TRUE(server.WaitFor("Running")) << server.GetLog();
	const auto play = [&](const std::string& name)
	{
		FHostProcess player({"127.0.0.1:" + std::to_string(port), "-Login=" + name});
		EXPECT_TRUE(server.WaitFor("\"" + name + "\" (127.0.0.1:")) << server.GetLog() << player.GetLog();
		EXPECT_TRUE(player.WaitFor("Running")) << player.GetLog();
		player.Say("quit");
		EXPECT_EQ(player.Wait(), 0) << player.GetLog();
	};
	// The first player needs memory that has nothing to do with the strangers.
	play("Ann");
	double memory[3] = {server.GetMemory()};
	const FCrowd crowd(port);
	double longest = 0.;
	int question = 0;
	for (int round = 1; round <= 2; ++round)
	{
		for (const FClock::time_point end = FClock::now() + period; FClock::now() < end;)
		{
			const std::string word = "Question" + std::to_string(++question) + ".";
			const double asking = server.GetWork();
			server.Say(word);
			ASSERT_TRUE(server.WaitFor("There is no command \"" + word)) << server.GetLog();
			longest = std::max(longest, server.GetWork() - asking);
			std::this_thread::sleep_for(std::chrono::milliseconds(50));
		}
		memory[round] = server.GetMemory();
		play(round == 1 ? "Ben" : "Cid");
	}
	printf("%lld packets; the console answered after %.0f ms of work; memory: %.0f, %.0f, %.0f MB\n",
		(long long)crowd.GetNumSent(), longest * 1000., memory[0], memory[1], memory[2]);
	// Generous limits, because the test build is slow.
	EXPECT_LT(longest, 3.);
	EXPECT_LT(memory[1] - memory[0], 50.);
	EXPECT_LT(memory[2] - memory[1], 10.);
}
