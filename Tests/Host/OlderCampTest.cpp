#include "HostProcess.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <vector>

// OlderCamp contains files of an older program: the save of a camp where the sample player has played every round, the output of WriteWorld
// in that camp, a blueprint, and settings. They must not be replaced by newer files, because players have such old ones.

namespace
{
	std::vector<std::string> ReadLines(const std::filesystem::path& path)
	{
		std::vector<std::string> lines;
		std::ifstream file(path);
		for (std::string line; std::getline(file, line);)
		{
			lines.push_back(line);
		}
		return lines;
	}
	/** Removes the line from `now`, and returns false if it is missing. A newer program may have added text to its end. */
	bool IsStillThere(const std::string& line, std::vector<std::string>& now)
	{
		const auto found =
			std::find_if(now.begin(), now.end(), [&](const std::string& other) { return other.rfind(line, 0) == 0; });
		if (found == now.end())
		{
			return false;
		}
		now.erase(found);
		return true;
	}
}

TEST(OlderCamp, LoadsSaveAndSettingsOfAnOlderVersion)
{
	const std::filesystem::path older = "Tests/Host/OlderCamp";
	const FSettingsFolder folder("OlderCamp");
	const std::filesystem::path saved = folder.Path / "Varnholt/Saved";
	std::filesystem::create_directories(saved / "SaveGames/server");
	std::filesystem::create_directories(saved / "Config");
	std::filesystem::copy(older / "Camp.sav", saved / "SaveGames/server");
	std::filesystem::copy(older / "GameUserSettings.ini", saved / "Config");
	const std::string report = folder.Path / "Report.txt";
	FHostProcess host({"Camp?loadgame=Camp", "-server", "-port=" + std::to_string(FindFreePort()), "-Christmas=24", "-NoAutoSave",
		"-ExecCmds=slomo 0.001,WriteWorld " + report + ",quit"});
	EXPECT_EQ(host.Wait(), 0) << host.GetLog();

	std::vector<std::string> now = ReadLines(report);
	std::vector<std::string> wanted = ReadLines(older / "Report.txt");
	// The report now counts 20 iron plates and 5 plate frames that the camp's truck returns when it is dismantled, and what stands in drafting
	// rooms.
	for (const auto& [before, after] : {std::pair("Server: 3222 Desc_IronPlate_C", "Server: 3286 Desc_IronPlate_C"),
			 {"Books: 3235 Desc_IronPlate_C", "Books: 3299 Desc_IronPlate_C"},
			 {"Server: 408 Desc_PlateFrame_C", "Server: 413 Desc_PlateFrame_C"},
			 {"Books: 408 Desc_PlateFrame_C", "Books: 413 Desc_PlateFrame_C"},
			 {"Server: 3046 Desc_IronScrew_C", "Server: 3074 Desc_IronScrew_C"},
			 {"Books: 3068 Desc_IronScrew_C", "Books: 3096 Desc_IronScrew_C"},
			 {"Server: 2007 Desc_IronOre_C", "Server: 2107 Desc_IronOre_C"},
			 {"Books: 2007 Desc_IronOre_C", "Books: 2107 Desc_IronOre_C"}})
	{
		std::replace(wanted.begin(), wanted.end(), std::string(before), std::string(after));
	}
	// Longer lines come first, so that a shorter line does not take their match.
	std::stable_sort(wanted.begin(), wanted.end(), [](const auto& one, const auto& other) { return one.size() > other.size(); });
	EXPECT_GT(wanted.size(), 300u);
	for (const std::string& line : wanted)
	{
		EXPECT_TRUE(IsStillThere(line, now)) << line;
	}

	// The settings are written again when the game ends.
	std::ostringstream settings;
	settings << std::ifstream(saved / "Config/GameUserSettings.ini").rdbuf();
	for (const char* const choice : {"(\"QP.InvertLook\", 1)", "(\"QP.PlayerRules.KeepInventory\", 0)", "(\"QP.FOV\", 84.0)",
			 "(\"QP.AutosaveInterval\", 123.0)"})
	{
		EXPECT_NE(settings.str().find(choice), std::string::npos) << choice << "\n" << settings.str();
	}
}
