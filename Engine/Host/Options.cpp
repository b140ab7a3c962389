#include "Options.h"

#include "Containers/StringConv.h"
#include "Engine/EngineBaseTypes.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/Parse.h"
#include "Misc/Suggestion.h"

#include <charconv>

namespace
{
	/** A switch such as "-server", or an option of a map such as "?listen". */
	struct FSwitch
	{
		/** "Name", "Name=VALUE", or "Name[=VALUE]" if the value is optional. */
		FString Usage;
		FString Help;

		FString GetName() const
		{
			int32 length = 0;
			while (length < Usage.Len() && Usage[length] != TEXT('=') && Usage[length] != TEXT('['))
			{
				++length;
			}
			return Usage.Left(length);
		}
		bool TakesValue() const { return Usage.Contains(TEXT("=")); }
		bool NeedsValue() const { return TakesValue() && !Usage.Contains(TEXT("[=")); }
	};

	/** Adds the switches that the game's configuration defines. */
	void AddOfGame(const TCHAR* key, TArray<FSwitch>& switches)
	{
		TArray<FString> lines;
		GConfig->GetArray(TEXT("Host"), key, lines, GEngineIni);
		for (const FString& line : lines)
		{
			FSwitch& added = switches.AddDefaulted_GetRef();
			FParse::Value(*line, TEXT("Usage="), added.Usage);
			FParse::Value(*line, TEXT("Help="), added.Help);
		}
	}

	/** Returns the options that may follow the name of a map, as in "Camp?listen". */
	TArray<FSwitch> GetMapOptions()
	{
		TArray<FSwitch> options = {
			{TEXT("listen"), TEXT("let others join. Servers always do")},
			{TEXT("MaxPlayers=NUMBER"), TEXT("maximum number of players, 0 for no limit")},
			{TEXT("game=CLASS"), TEXT("use another game mode")},
		};
		AddOfGame(TEXT("MapOptions"), options);
		return options;
	}

	/** Returns all switches: those of the engine, then those that the game's configuration defines. */
	TArray<FSwitch> GetSwitches()
	{
		TArray<FSwitch> switches = {
			{TEXT("help"), TEXT("show this help")},
			{TEXT("server"), TEXT("start a dedicated server")},
			{TEXT("Login=NAME"), TEXT("play as another player. Two players on one computer need different names")},
			{TEXT("port=NUMBER"), TEXT("UDP port of the server (default: 7777)")},
			{TEXT("PktLag=MS"), TEXT("simulate a bad connection: delay each packet by so many milliseconds")},
			{TEXT("PktJitter=MS"), TEXT("simulate a bad connection: add a random delay of up to so many milliseconds")},
			{TEXT("PktLoss=PERCENT"), TEXT("simulate a bad connection: lose this percentage of all packets")},
			{TEXT("log[=NAME]"), TEXT("also write the log to Saved/Logs/NAME.log. NAME can be a path, too")},
			{TEXT("LogCmds=\"LogNet Verbose\""), TEXT("show more or less of a part of the log")},
			{TEXT("FixedStep=SECONDS"), TEXT("advance the game by this time in each frame, and run as fast as possible")},
			{TEXT("PlayFor=SECONDS"), TEXT("exit after this much game time")},
			{TEXT("ExecCmds=\"ONE,ANOTHER\""), TEXT("run these console commands at the start")},
		};
		AddOfGame(TEXT("Switches"), switches);
		return switches;
	}

	/** Returns a message about the mistake in a switch, or an empty string. `sign` is "-" for the command line and "?" for a URL. */
	FString FindMistake(const TCHAR* kind, const TCHAR* sign, const FString& word, const TArray<FSwitch>& switches)
	{
		FString name = word;
		FString value;
		const bool hasValue = word.Split(TEXT("="), &name, &value);
		const FSwitch* const found = switches.FindByPredicate(
			[&name](const FSwitch& known) { return known.GetName().Equals(name, ESearchCase::IgnoreCase); });
		if (!found)
		{
			TArray<FString> names;
			for (const FSwitch& known : switches)
			{
				names.Add(sign + known.GetName());
			}
			name = sign + name;
			return FString::Printf(TEXT("There is no %s %s%s"), kind, *name, *SuggestName(name, names));
		}
		if (hasValue && !found->TakesValue())
		{
			return FString::Printf(TEXT("%s%s takes no value"), sign, *found->Usage);
		}
		if (value.IsEmpty() && found->NeedsValue())
		{
			return FString::Printf(TEXT("%s%s needs a value: %s%s"), sign, *found->GetName(), sign, *found->Usage);
		}
		if (found->Usage.EndsWith(TEXT("=NUMBER")) && !value.IsNumeric())
		{
			return FString::Printf(TEXT("%s%s needs a number, not \"%s\""), sign, *found->GetName(), *value);
		}
		return FString();
	}

	/** Checks the options of a map, such as "listen" in "Camp?listen". Returns an error message, or an empty string. */
	FString FindMistakeInPlace(const FString& place)
	{
		const FURL url(nullptr, *place, TRAVEL_Absolute);
		FString mistake;
		// Options for another host are not checked, because only that host knows which are valid.
		for (int32 index = 0; index < url.Op.Num() && url.IsLocalInternal() && mistake.IsEmpty(); ++index)
		{
			mistake = FindMistake(TEXT("option"), TEXT("?"), url.Op[index], GetMapOptions());
		}
		return mistake;
	}

	/** Does not change `out` if the switch is not given. */
	template <typename Number>
	void ReadNumber(const TCHAR* name, Number least, Number most, Number& out, FString& outError)
	{
		FString text;
		if (!FParse::Value(FCommandLine::Get(), *FString::Printf(TEXT("-%s="), name), text, false))
		{
			return;
		}
		const FTCHARToUTF8 digits(*text);
		const char* const textEnd = digits.Get() + digits.Length();
		Number number = 0;
		const auto [end, problem] = std::from_chars(digits.Get(), textEnd, number);
		if (problem != std::errc() || end != textEnd || !(number >= least && number <= most))
		{
			outError =
				FString::Printf(TEXT("-%s needs a number from %g to %g, not \"%s\""), name, double(least), double(most), *text);
			return;
		}
		out = number;
	}
}

FHostOptions FHostOptions::Read(int32 argc, const ANSICHAR* const* argv, FString& outError)
{
	FHostOptions options;
	const TArray<FSwitch> known = GetSwitches();
	const ANSICHAR* place = nullptr;
	TArray<const ANSICHAR*> line = {argv[0]};
	for (int32 index = 1; index < argc && outError.IsEmpty(); ++index)
	{
		const ANSICHAR* word = argv[index];
		if (!*word)
		{
			continue;
		}
		if (*word != '-')
		{
			outError = place
						   ? FString::Printf(TEXT("Only one map or address is possible, not both \"%S\" and \"%S\""), place, word)
						   : FindMistakeInPlace(UTF8_TO_TCHAR(word));
			place = word;
			continue;
		}
		// Two leading dashes mean the same as one.
		word += word[1] == '-';
		line.Add(word);
		const FString name = UTF8_TO_TCHAR(word + 1);
		options.ShowHelp |= name == TEXT("help") || name == TEXT("h");
		outError = options.ShowHelp ? FString() : FindMistake(TEXT("switch"), TEXT("-"), name, known);
	}
	FString usualPlace;
	GConfig->GetString(TEXT("Host"), TEXT("Start"), usualPlace, GEngineIni);
	const FTCHARToUTF8 usual(*usualPlace);
	if (place || usual.Length() > 0)
	{
		line.Insert(place ? place : usual.Get(), 1);
	}
	FCommandLine::Set(FCommandLine::BuildFromArgV(line.Num(), line.GetData()));
	if (options.ShowHelp || !outError.IsEmpty())
	{
		return options;
	}

	options.DedicatedServer = FParse::Param(FCommandLine::Get(), TEXT("server"));
	// Only reports invalid values. The network code reads these options itself.
	int32 port = 0;
	float trouble = 0.f;
	ReadNumber(TEXT("port"), 1, 65535, port, outError);
	ReadNumber(TEXT("PktLag"), 0.f, 5000.f, trouble, outError);
	ReadNumber(TEXT("PktJitter"), 0.f, 5000.f, trouble, outError);
	ReadNumber(TEXT("PktLoss"), 0.f, 100.f, trouble, outError);
	ReadNumber(TEXT("FixedStep"), 0.0001, 1., options.FixedStep, outError);
	ReadNumber(TEXT("PlayFor"), 0.0001, 1e9, options.PlayFor, outError);
	FString commands;
	FParse::Value(FCommandLine::Get(), TEXT("-ExecCmds="), commands, false);
	commands.ParseIntoArray(options.Commands, TEXT(","));
	return options;
}

FString FHostOptions::GetHelp()
{
	// Before the game is built, the script `run` prints the commands at the beginning. An empty line has to follow them.
	FString help = TEXT(R"(Usage: ./run [MAP or ADDRESS][?OPTION=VALUE...] [SWITCHES]

  ./run                        play in the camp, where everything can be tried. Others can join
  ./run Landing                start a new game alone. Landing?listen lets others join
  ./run "Landing?continue=Home"
                               start the game "Home", or continue it. Landing?listen?continue=Home lets others join
  ./run 127.0.0.1              join the game at this address. 127.0.0.1:7800 uses another port
  ./run Menu                   start in the main menu. Type "Press Host" to press a button
  ./run -server                start a dedicated server

Switches:

)");
	for (const FSwitch& known : GetSwitches())
	{
		help += FString::Printf(TEXT("  -%-27s %s\n"), *known.Usage, *known.Help);
	}
	help += TEXT("\nOptions, which follow the name of the map, for example \"Camp?MaxPlayers=8?loadgame=Evening\":\n\n");
	for (const FSwitch& known : GetMapOptions())
	{
		help += FString::Printf(TEXT("  ?%-27s %s\n"), *known.Usage, *known.Help);
	}
	help += TEXT(R"(
While the game runs, type console commands into the terminal. "Help" lists them. "quit" or Ctrl+C saves and exits.
)");
	return help;
}
