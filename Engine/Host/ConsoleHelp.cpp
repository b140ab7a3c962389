// Console command "Help", which lists everything that can be entered on standard input

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "GameFramework/CheatManager.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreGlobals.h"
#include "Misc/OutputDevice.h"
#include "Templates/Casts.h"
#include "UObject/Class.h"
#include "UObject/ObjectIterator.h"
#include "UObject/Property.h"

namespace
{
	/** Returns a command with the names of its parameters. */
	FString Describe(const UFunction& command)
	{
		FString line = command.GetName();
		for (TFieldIterator<FProperty> parameter(&command); parameter; ++parameter)
		{
			line += TEXT(" ") + parameter->GetName();
		}
		return line;
	}

	/** Returns the commands that match a word. Variables are included only if a word is given, because there are many. */
	TArray<FString> FindCommands(UWorld* world, const FString& word)
	{
		TArray<FString> lines;
		IConsoleManager::Get().ForEachConsoleObjectThatStartsWith(FConsoleObjectVisitor::CreateLambda(
			[&](const TCHAR* name, IConsoleObject* object)
			{
				if (object->AsCommand() || !word.IsEmpty())
				{
					const FString help = FString(object->GetHelp()).TrimEnd().Replace(TEXT("\n"), TEXT(" "));
					lines.Add(FString::Printf(TEXT("%s: %s"), name, *help));
				}
			}));
		// Only players who may cheat have a cheat manager.
		TArray<UObject*> cheats;
		GetObjectsOfClass(UCheatManager::StaticClass(), cheats);
		const bool hasCheats = cheats.ContainsByPredicate([](const UObject* object) { return !object->IsTemplate(); });
		// Without a local player, only the engine and the game mode can receive commands.
		const bool hasPlayer = GEngine->GetFirstGamePlayer(world) != nullptr;
		const AGameModeBase* const rules = world ? world->GetAuthGameMode() : nullptr;
		const auto canReceive = [&](const UClass* owner)
		{ return hasPlayer || GEngine->IsA(owner) || (rules && rules->IsA(owner)); };
		TArray<UObject*> functions;
		GetObjectsOfClass(UFunction::StaticClass(), functions);
		for (const UObject* const object : functions)
		{
			const UFunction* const function = CastChecked<UFunction>(object);
			const UClass* const owner = function->GetOwnerClass();
			if (function->HasAnyFunctionFlags(FUNC_Exec) && (hasCheats || !owner->IsChildOf<UCheatManager>()) &&
				canReceive(owner))
			{
				lines.AddUnique(Describe(*function));
			}
		}
		lines.RemoveAll([&word](const FString& line) { return !line.Contains(word); });
		lines.Sort();
		// In a terminal, the last lines stay in view. So the commands that every player needs come last.
		const auto isEssential = [](const FString& line)
		{ return line.StartsWith(TEXT("Press:")) || line.StartsWith(TEXT("quit:")) || line.StartsWith(TEXT("slomo:")); };
		lines.StableSort([&](const FString& a, const FString& b) { return !isEssential(a) && isEssential(b); });
		return lines;
	}

	/** Removes the commands that server operators do not need from the list, and returns their names. */
	FString TakeOthers(TArray<FString>& lines)
	{
		TArray<FString> needed;
		GConfig->GetArray(TEXT("Host"), TEXT("ServerCommands"), needed, GEngineIni);
		TArray<FString> others;
		lines.RemoveAll(
			[&](const FString& line)
			{
				int32 length = 0;
				while (length < line.Len() && line[length] != ':' && line[length] != ' ')
				{
					++length;
				}
				const FString name = line.Left(length);
				if (needed.Contains(name))
				{
					return false;
				}
				others.Add(name);
				return true;
			});
		return FString::Join(others, TEXT(", "));
	}

	void Help(const TArray<FString>& words, UWorld* world, FOutputDevice& output)
	{
		const FString word = words.IsEmpty() ? FString() : words[0];
		TArray<FString> lines = FindCommands(world, word);
		const FString others = word.IsEmpty() && IsRunningDedicatedServer() ? TakeOthers(lines) : FString();
		for (const FString& line : lines)
		{
			output.Logf(TEXT("  %s"), *line);
		}
		if (!others.IsEmpty())
		{
			output.Logf(TEXT("Other commands, mostly for tests: %s"), *others);
		}
		output.Logf(TEXT("\"Help WORD\" lists all commands and variables that contain this word. Some commands only work during "
						 "a game, or on the host."));
	}

	const FAutoConsoleCommand HelpCommand(TEXT("Help"), TEXT("Lists all console commands."),
		FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateStatic(&Help));
}
