#include "HostProcess.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>

// What somebody reads who starts the real program

namespace
{
	class FTerminal : public testing::Test
	{
	protected:
		FTerminal()
		{
			setenv("TERM", "xterm", true);
			setenv("NO_COLOR", "1", true);
		}

		const FSettingsFolder Settings;
		const std::string Port = "-port=" + std::to_string(FindFreePort());
	};
}

TEST_F(FTerminal, ShowsPlayersWhatTheySeeWhileTheyType)
{
	// Text of others, such as chat, must not control the terminal. This would change the title of its window.
	FHostProcess ann({"FlatGround", Port, "-Login=Ann", "-ExecCmds=\x1b]0;Eve\x07"}, FHostProcess::EStreams::Terminal);
	ASSERT_TRUE(ann.WaitFor("There is no command \"?]0;Eve?\"")) << ann.GetLog();
	ASSERT_TRUE(ann.WaitFor("Goal ")) << ann.GetLog();
	EXPECT_FALSE(ann.HasUsualTerminal());

	// Text that appears meanwhile does not disturb the line that she types.
	ann.Type("Press Enter Good mor");
	ann.Type("\x1b[D\x1b[D\x1b[D\x1b[C\x1b[C\x1b[C");
	ASSERT_TRUE(ann.WaitFor("mor")) << ann.GetLog();
	// Ctrl+Z does not stop the game, because no shell could continue it.
	ann.Type("\x1a");
	ann.Say("ning");
	EXPECT_TRUE(ann.WaitFor("Chat     Ann: Good morning")) << ann.GetLog();
	// Pasted lines stay together and run in their order.
	ann.Say("Press Turn 90\nPress Tab\nPress WalkTo Nowhere");
	EXPECT_TRUE(ann.WaitFor("inventory slots are used")) << ann.GetLog();
	EXPECT_TRUE(ann.WaitFor("!        ")) << ann.GetLog();
	EXPECT_EQ(ann.GetLog().find("LogScreen"), std::string::npos) << ann.GetLog();
	// Routine messages of the log are shown on request.
	EXPECT_EQ(ann.GetLog().find("Loading /Game"), std::string::npos) << ann.GetLog();
	ann.Say("Log LogQPCharacterMovement Log\nPress Escape\nPress Space Bar");
	EXPECT_TRUE(ann.WaitFor("On Movement mode changed")) << ann.GetLog();

	// Ctrl+C. She can copy the command that continues the game, even if it is longer than a line of the terminal.
	ann.Resize(40);
	ann.Type("\x03");
	EXPECT_EQ(ann.Wait(), 0) << ann.GetLog();
	EXPECT_NE(ann.GetLog().find("' -Login='Ann' -port='"), std::string::npos) << ann.GetLog();
	EXPECT_TRUE(ann.HasUsualTerminal());
	const size_t path = ann.GetLog().find("/", ann.GetLog().find("The complete log is in "));
	ASSERT_NE(path, std::string::npos) << ann.GetLog();
	std::ifstream file(ann.GetLog().substr(path, ann.GetLog().find('\r', path) - path));
	const std::string log((std::istreambuf_iterator<char>(file)), {});
	EXPECT_NE(log.find("LogScreen: Display: On the screen: Display_Goal: Title"), std::string::npos) << log;
}

TEST_F(FTerminal, ShowsTheResultOfEachCommandBeforeTheNextOne)
{
	FHostProcess ann({"Camp", Port, "-Login=Ann"}, FHostProcess::EStreams::Terminal);
	ASSERT_TRUE(ann.WaitFor("Goal ")) << ann.GetLog();
	ann.Say("Press WalkTo Small Container\nPress E\nPress Put half of Iron Plate\nPress Put half of Iron Plate");
	ann.Say("Press Wait 2\nPress Close");
	EXPECT_TRUE(ann.WaitFor("Window   Closed")) << ann.GetLog();
	EXPECT_NE(ann.GetLog().find("15 Iron Plate"), std::string::npos) << ann.GetLog();

	// After each turn, she learns whether there is room for the building, even if the answer is the same.
	ASSERT_TRUE(ann.Ask("Press N Low Pole\nPress Turn 0 -10\nPress Wait 2\nPress Enter Ready", "Ann: Ready")) << ann.GetLog();
	EXPECT_TRUE(ann.Ask("Press Turn 0 -10", "Status   Builds Low Pole")) << ann.GetLog();

	// Ctrl+S stops the output, but not the end of the game.
	ann.Type("\x13");
	ann.Signal(SIGTERM);
	EXPECT_EQ(ann.Wait(), 0) << ann.GetLog();
}

TEST_F(FTerminal, ContinuesAnUnsavedGameUntilItsInputEnds)
{
	// Larger files cannot be written, as on a full disk.
	rlimit normal = {};
	getrlimit(RLIMIT_FSIZE, &normal);
	const rlimit small = {.rlim_cur = 10'000, .rlim_max = normal.rlim_max};
	setrlimit(RLIMIT_FSIZE, &small);
	FHostProcess ann({"FlatGround", Port, "-Login=Ann"}, FHostProcess::EStreams::Terminal);
	setrlimit(RLIMIT_FSIZE, &normal);
	ASSERT_TRUE(ann.WaitFor("Goal ")) << ann.GetLog();
	ann.Say("Press Escape\nPress Leave");
	EXPECT_TRUE(ann.WaitFor("type \"Press Leave\" again")) << ann.GetLog();

	// Ctrl+D
	ann.Type("\x04");
	EXPECT_EQ(ann.Wait(), 1) << ann.GetLog();
	EXPECT_NE(ann.GetLog().find("Everything since the last save is lost"), std::string::npos) << ann.GetLog();
}

TEST_F(FTerminal, KeepsTheLogFromFillingTheDisk)
{
	FHostProcess ann({"FlatGround", Port, "-Login=Ann"}, FHostProcess::EStreams::Terminal);
	ASSERT_TRUE(ann.WaitFor("Goal ")) << ann.GetLog();
	const size_t start = ann.GetLog().find("/", ann.GetLog().find("The complete log is in "));
	const std::string path = ann.GetLog().substr(start, ann.GetLog().find('\r', start) - start);
	// The file only appears to be large, and takes no space on the disk.
	constexpr uintmax_t size = uintmax_t(2) << 30;
	std::filesystem::resize_file(path, size);
	ann.Say("Press Enter Good morning");
	EXPECT_TRUE(ann.WaitFor("Chat     Ann: Good morning")) << ann.GetLog();
	EXPECT_EQ(std::filesystem::file_size(path), size);
}

TEST_F(FTerminal, PrintsTheLogForScriptsAndServers)
{
	const struct
	{
		std::vector<std::string> Arguments;
		FHostProcess::EStreams Streams;
	} cases[] = {
		{{"FlatGround", Port, "-ExecCmds=Press"}, FHostProcess::EStreams::Pipes},
		{{"FlatGround", Port, "-ExecCmds=Press", "-log"}, FHostProcess::EStreams::Terminal},
	};
	for (const auto& [arguments, streams] : cases)
	{
		FHostProcess host(arguments, streams);
		EXPECT_TRUE(host.WaitFor("]LogScreen: Display: On the screen: Display_Player: Health \"100\"")) << host.GetLog();
		host.Signal(SIGTERM);
		EXPECT_EQ(host.Wait(), 0) << host.GetLog();
		std::istringstream lines(host.GetLog());
		for (std::string line; std::getline(lines, line);)
		{
			EXPECT_TRUE(line.starts_with("[20")) << line;
		}
	}
}
