#include "HostProcess.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <unistd.h>

// Players build one world by playing all rounds, which are console commands such as PlayTruckRound. Then others spend an evening there.

namespace
{
	using FClock = std::chrono::steady_clock;

	/**
	 * Reads a setting from the environment, for longer runs than other tests leave time for: EVENING_WAVES=3 for all rounds,
	 * EVENING_PLAYERS=8, EVENING_SECONDS=1800, EVENING_SPEED=1, EVENING_KEEP=1 to keep the folder, and EVENING_WORLD=FOLDER to continue
	 * with an existing one.
	 */
	int GetNumber(const char* name, int otherwise)
	{
		const char* const value = getenv(name);
		return value ? atoi(value) : otherwise;
	}

	struct FSeat
	{
		std::string Name;
		std::string Round;
	};
	const char* const Names[] = {"Ann", "Ben", "Cid", "Dan", "Eve", "Fay", "Gus", "Hal"};
	/**
	 * Rounds that build the world. The players of a wave play at the same time. Those who play a round together are listed
	 * first, next to each other.
	 */
	const std::vector<FSeat> Waves[] = {
		{{"Ann", "PlayRailwayRound"}, {"Ben", "PlayRailwayRound"}, {"Cid", "PlayChainRound"}, {"Dan", "PlayChainRound"},
			{"Eve", "PlayTruckRound"}, {"Fay", "PlayPortRound"}, {"Gus", "PlayBlueprintRound"},
			{"Hal", "PlayBlueprintBuilderRound"}},
		// Ann and Ben are left out, because they may still sit in their train.
		{{"Eve", "PlaySignRound"}, {"Fay", "PlaySignRound"}, {"Cid", "PlayHubRound"}, {"Dan", "PlayHubRound"},
			{"Ivy", "PlayWaterRound"}, {"Jon", "PlaySightsRound"}, {"Gus", "PlayArmsRound"}, {"Hal", "PlayWoodRound"}},
		{{"Ivy", "PlayFactoryRound"}, {"Kim", "PlayRound"}, {"Cid", "PlayLakeRound"}, {"Dan", "PlayBuildingRound"}},
	};

	/** Prefix of report lines that balance the items of the world. They can be compared only while the same server runs. */
	const char* const Books = "Books: ";

	std::string GetLines(const FHostProcess& host, std::initializer_list<const char*> words)
	{
		std::string found;
		std::istringstream log(host.GetLog());
		for (std::string line; std::getline(log, line);)
		{
			const bool isWanted =
				std::any_of(words.begin(), words.end(), [&](const char* word) { return line.find(word) != std::string::npos; });
			found += isWanted ? line + "\n" : "";
		}
		return found;
	}

	/** Returns the first lines that only one of the reports contains, and the number of all such lines. Empty if both are the same. */
	std::string TellDifferences(const std::string& one, const std::string& other, bool isServerAlone)
	{
		constexpr size_t Most = 40;
		std::multiset<std::string> lines[2];
		for (int side = 0; side < 2; ++side)
		{
			std::ifstream file(side == 0 ? one : other);
			for (std::string line; std::getline(file, line);)
			{
				if (line.rfind(Books, 0) != 0 && (isServerAlone || line.rfind("Server: ", 0) != 0))
				{
					lines[side].insert(line);
				}
			}
			if (lines[side].empty())
			{
				return "Nothing is written in " + (side == 0 ? one : other) + "\n";
			}
		}
		std::string text;
		for (int side = 0; side < 2; ++side)
		{
			std::vector<std::string> alone;
			std::set_difference(lines[side].begin(), lines[side].end(), lines[1 - side].begin(), lines[1 - side].end(),
				std::back_inserter(alone));
			for (size_t index = 0; index < std::min(alone.size(), Most); ++index)
			{
				text += (side == 0 ? one : other) + " alone has " + alone[index] + "\n";
			}
			text += alone.size() > Most ? "and " + std::to_string(alone.size() - Most) + " more\n" : "";
		}
		return text;
	}

	/** Returns the balance of each item. It stays the same unless an item appears or disappears by mistake. */
	std::string ReadBooks(const std::string& report)
	{
		std::string found;
		std::ifstream file(report);
		for (std::string line; std::getline(file, line);)
		{
			found += line.rfind(Books, 0) == 0 ? line + "\n" : "";
		}
		return found;
	}

	/**
	 * Adds up the players' final reports, such as "PlayDriveRound 2 of 3". Returns the activities that many have tried and nobody has
	 * completed.
	 */
	std::string FindVainTries(const std::vector<std::string>& stories)
	{
		constexpr int Many = 5;
		std::map<std::string, std::pair<int, int>> deeds;
		for (const std::string& story : stories)
		{
			std::istringstream words(story);
			for (std::string word; words >> word;)
			{
				int numDone = 0, numTried = 0;
				std::string of;
				if (word.rfind("Play", 0) == 0 && words >> numDone >> of >> numTried)
				{
					deeds[word].first += numDone;
					deeds[word].second += numTried;
				}
				words.clear();
			}
		}
		std::string vain;
		for (const auto& [name, counts] : deeds)
		{
			printf("All together: %s %d of %d\n", name.c_str(), counts.first, counts.second);
			vain += counts.first == 0 && counts.second >= Many ? name + " " : "";
		}
		return vain;
	}

	class Evening : public testing::Test
	{
	protected:
		std::string GetReport(const std::string& name) const { return (Folder.Path / (name + ".txt")).string(); }
		std::string GetLog(const std::string& name) const { return (Folder.Path / (name + ".log")).string(); }
		std::unique_ptr<FHostProcess> Host(const std::string& place, const std::string& commands)
		{
			auto server = std::make_unique<FHostProcess>(std::vector<std::string>{place, "-server", "-port=" + Port,
				"-Christmas=24", "-NoAutoSave", "-log=" + GetLog("Server"), "-ExecCmds=" + commands});
			EXPECT_TRUE(server->WaitFor("Others can join at port " + Port)) << server->GetLog();
			return server;
		}
		std::unique_ptr<FHostProcess> Join(const std::string& name, const std::string& command, bool isLineBad)
		{
			std::vector<std::string> arguments = {"127.0.0.1:" + Port, "-Login=" + name, "-Christmas=24", "-log=" + GetLog(name)};
			if (!command.empty())
			{
				arguments.push_back("-ExecCmds=" + command);
			}
			if (isLineBad)
			{
				arguments.insert(arguments.end(), {"-PktLag=150", "-PktLoss=5"});
			}
			auto player = std::make_unique<FHostProcess>(arguments);
			EXPECT_TRUE(player->WaitFor(command.empty() ? "Running" : "LogRound: ")) << player->GetLog();
			return player;
		}
		void WriteWorld(FHostProcess& host, const std::string& name)
		{
			EXPECT_TRUE(host.Ask("WriteWorld " + GetReport(name), "The state of the world was written")) << host.GetLog();
		}
		/** Waits until everything has arrived, and returns the differences between the worlds of the server and the clients. */
		std::string FindQuarrel(FHostProcess& server, const std::vector<std::unique_ptr<FHostProcess>>& players)
		{
			std::string quarrel;
			for (int attempt = 0; attempt < 5; ++attempt)
			{
				quarrel.clear();
				WriteWorld(server, "Server");
				for (size_t index = 0; index < players.size(); ++index)
				{
					const std::string name = Names[index];
					WriteWorld(*players[index], name);
					quarrel += TellDifferences(GetReport("Server"), GetReport(name), false);
				}
				if (quarrel.empty())
				{
					break;
				}
				players.front()->Listen(3000);
			}
			return quarrel;
		}

		void BuildWorld(int numWaves);
		void SpendEvening(int numPlayers, int seconds);

		/** Folder for settings, saves and reports. */
		const FSettingsFolder Folder{"Evening", getenv("EVENING_KEEP") != nullptr};
		const std::string Port = std::to_string(FindFreePort());
	};
}

void Evening::BuildWorld(int numWaves)
{
	const auto server = Host("Camp?listen?MaxPlayers=8", "slomo 3");
	for (int wave = 0; wave < numWaves; ++wave)
	{
		const FClock::time_point begin = FClock::now();
		std::vector<std::unique_ptr<FHostProcess>> players;
		for (const FSeat& seat : Waves[wave])
		{
			players.push_back(Join(seat.Name, seat.Round, false));
		}
		for (size_t index = 0; index < players.size(); ++index)
		{
			const FSeat& seat = Waves[wave][index];
			EXPECT_EQ(players[index]->Wait(), 0) << seat.Name << " " << seat.Round << "\n"
												 << GetLines(*players[index], {"LogRound: "});
			printf("%s has played %s after %.0f s\n", seat.Name.c_str(), seat.Round.c_str(),
				std::chrono::duration<double>(FClock::now() - begin).count());
			fflush(stdout);
			server->Listen(0);
		}
	}
	server->Say("TriggerWorldSave World");
	server->Say("quit");
	EXPECT_EQ(server->Wait(), 0) << server->GetLog();
}

void Evening::SpendEvening(int numPlayers, int seconds)
{
	const std::string speed = "slomo " + std::to_string(GetNumber("EVENING_SPEED", 2));
	std::vector<std::unique_ptr<FHostProcess>> players;
	{
		const auto server = Host("Camp?listen?MaxPlayers=8?loadgame=World", speed);
		EXPECT_TRUE(server->Ask("OpenBooks", "The server now counts")) << server->GetLog();
		WriteWorld(*server, "Before");
		const auto begin = [&](int player)
		{ return Join(Names[player], "PlayEvening " + std::to_string(player + 1), player % 2 == 1); };
		for (int player = 0; player < numPlayers; ++player)
		{
			players.push_back(begin(player));
		}
		const FClock::time_point start = FClock::now();
		bool hasDied = false;
		while (FClock::now() < start + std::chrono::seconds(seconds))
		{
			server->Listen(10);
			for (const auto& player : players)
			{
				player->Listen(10);
			}
			// One player's program is killed, and starts again.
			if (!hasDied && FClock::now() > start + std::chrono::seconds(seconds / 2))
			{
				hasDied = true;
				players.back().reset();
				players.back() = begin(numPlayers - 1);
			}
		}
		for (const auto& player : players)
		{
			player->Say("EndEvening");
		}
		std::vector<std::string> stories;
		for (int index = 0; index < numPlayers; ++index)
		{
			// Reads from all players in turn, because a program stops when nobody reads its output.
			const FClock::time_point late = FClock::now() + std::chrono::minutes(15);
			const auto isOver = [&] { return players[index]->GetLog().find("The evening is over") != std::string::npos; };
			while (!isOver() && FClock::now() < late)
			{
				for (const auto& player : players)
				{
					player->Listen(10);
				}
				server->Listen(10);
			}
			const std::string story = GetLines(*players[index], {"LogEvening: "});
			printf("%s\n%s", Names[index], story.c_str());
			fflush(stdout);
			EXPECT_TRUE(isOver()) << Names[index] << "\n" << GetLines(*players[index], {"LogRound: "});
			EXPECT_EQ(story.find("THROWN OFF"), std::string::npos) << Names[index];
			EXPECT_EQ(story.find("STUCK"), std::string::npos) << Names[index];
			stories.push_back(story);
		}
		EXPECT_EQ(FindVainTries(stories), "");
		EXPECT_EQ(FindQuarrel(*server, players), "");
		// Slows the game down, so that almost nothing changes between the report and the save, and after the save is loaded.
		server->Say("slomo 0.001");
		WriteWorld(*server, "After");
		EXPECT_NE(ReadBooks(GetReport("Before")), "");
		EXPECT_EQ(ReadBooks(GetReport("Before")), ReadBooks(GetReport("After"))) << "the books do not balance";
		server->Say("TriggerWorldSave Evening");
		server->Say("quit");
		EXPECT_EQ(server->Wait(), 0) << server->GetLog();
		players.clear();
	}
	const auto server = Host("Camp?listen?MaxPlayers=8?loadgame=Evening", "slomo 0.001,WriteWorld " + GetReport("Loaded"));
	EXPECT_TRUE(server->WaitFor("The state of the world was written")) << server->GetLog();
	EXPECT_EQ(TellDifferences(GetReport("After"), GetReport("Loaded"), true), "");
	server->Say("slomo 1");
	for (int player = 0; player < numPlayers; ++player)
	{
		players.push_back(Join(Names[player], "", false));
	}
	EXPECT_EQ(FindQuarrel(*server, players), "");
}

TEST_F(Evening, PlayersStayInSyncAndLoseNoItems)
{
	// Continues with the world of an earlier run.
	if (const char* const world = getenv("EVENING_WORLD"))
	{
		std::filesystem::copy(world, Folder.Path, std::filesystem::copy_options::recursive);
	}
	else
	{
		BuildWorld(GetNumber("EVENING_WAVES", 1));
	}
	SpendEvening(GetNumber("EVENING_PLAYERS", 2), GetNumber("EVENING_SECONDS", 40));
}
