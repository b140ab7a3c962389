// Console command "Help", which lists what can be entered on standard input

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
		return lines;
	}

	/** Keeps only the lines of the commands that the configuration lists for players or for dedicated servers, in that order. */
	void KeepImportant(TArray<FString>& lines)
	{
		TArray<FString> commands;
		GConfig->GetArray(
			TEXT("Host"), IsRunningDedicatedServer() ? TEXT("ServerCommands") : TEXT("PlayerCommands"), commands, GEngineIni);
		TArray<FString> kept;
		for (const FString& command : commands)
		{
			const FString* const line = lines.FindByPredicate([&command](const FString& each)
				{ return each == command || each.StartsWith(command + TEXT(":")) || each.StartsWith(command + TEXT(" ")); });
			if (line)
			{
				kept.Add(*line);
			}
		}
		lines = kept;
	}

	void Help(const TArray<FString>& words, UWorld* world, FOutputDevice& output)
	{
		const bool isForAll = words.IsEmpty() || words[0].Equals(TEXT("all"), ESearchCase::IgnoreCase);
		TArray<FString> lines = FindCommands(world, isForAll ? FString() : words[0]);
		if (words.IsEmpty())
		{
			KeepImportant(lines);
		}
		for (const FString& line : lines)
		{
			output.Logf(TEXT("  %s"), *line);
		}
		output.Logf(
			TEXT("\"Help all\" also lists commands for tests, and \"Help WORD\" all commands and variables that contain this "
				 "word. Some commands only work during a game, or on the host."));
	}

	const FAutoConsoleCommand HelpCommand(
		TEXT("Help"), TEXT("Lists console commands."), FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateStatic(&Help));
}
