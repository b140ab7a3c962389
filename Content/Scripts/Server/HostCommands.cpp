// Console commands for hosts. Commands of remote administrators arrive through AQPGameSession::RunAdminCommand.

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameSession.h"
#include "GameFramework/GameStateBase.h"
#include "HAL/IConsoleManager.h"
#include "Logging/LogMacros.h"
#include "Misc/OutputDevice.h"
#include "Misc/PlayerTerminal.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "SampleServer.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPUserSetting.h"

DEFINE_LOG_CATEGORY_STATIC(LogServer, Log, All);

// Players

static TArray<AQPPlayerController*> FindPlayers(const UWorld& world, const FString& name)
{
	TArray<AQPPlayerController*> players;
	for (FConstPlayerControllerIterator it = world.GetPlayerControllerIterator(); it; ++it)
	{
		AQPPlayerController* const player = Cast<AQPPlayerController>(it->Get());
		if (player && player->PlayerState && player->PlayerState->GetPlayerName() == name)
		{
			players.Add(player);
		}
	}
	return players;
}

/** Makes a player an administrator. Returns an error message if that fails. */
static FString GiveRight(AQPGameSession& session, const FString& name)
{
	const TArray<AQPPlayerController*> players = FindPlayers(*session.GetWorld(), name);
	if (players.IsEmpty())
	{
		return FString::Printf(
			TEXT("\"%s\" cannot become an admin now, because no player with this name is in the game. Type the "
				 "command again when the player has joined. \"Players\" lists all players"),
			*name);
	}
	if (players.Num() > 1)
	{
		// Refuses to choose one of them, because anybody may join with the name of another player.
		return FString::Printf(TEXT("Nobody became an admin, because %d players are called \"%s\". One of them has to join with "
									"another name (-Login=NAME)"),
			players.Num(), *name);
	}
	session.AddAdmin(players[0]);
	return FString();
}

/** Removes the administrator right from all players with this name. Returns an error message if nothing changes. */
static FString TakeRight(AQPGameSession& session, const FString& name)
{
	USampleServer* const server = UGameInstance::GetSubsystem<USampleServer>(session.GetGameInstance());
	bool isChanged = server && server->GetAdmins().Forget(name);
	bool isHost = false;
	for (AQPPlayerController* const player : FindPlayers(*session.GetWorld(), name))
	{
		isHost |= player->IsLocalController();
		if (session.IsPlayerAdmin(player) && !player->IsLocalController())
		{
			session.RemoveAdmin(player);
			isChanged = true;
		}
	}
	return isChanged ? FString()
		   : isHost  ? FString::Printf(TEXT("\"%s\" hosts this game and always stays an admin"), *name)
					 : FString::Printf(TEXT("No admin is called \"%s\""), *name);
}

static void ChangeAdmins(const TArray<FString>& arguments, const UWorld* world, FOutputDevice& output,
	FString (*change)(AQPGameSession&, const FString&))
{
	AQPGameSession* const session = AQPGameSession::Get(world);
	const FString name = FString::Join(arguments, TEXT(" "));
	const FString problem = !session         ? FString(TEXT("Only the server can change who is an admin"))
							: name.IsEmpty() ? FString(TEXT("Write the name of the player after the command"))
											 : change(*session, name);
	{
		// The player in the terminal reads the answer below.
		const FScopedLogOnly scope;
		UE_CLOG(problem.IsEmpty(), LogServer, Display, TEXT("The console changes who administers the game: \"%s\""), *name);
	}
	const TCHAR* const result = change == &GiveRight ? TEXT(" is now an admin") : TEXT(" is no longer an admin");
	output.Log(problem.IsEmpty() ? name + result : problem);
}

static const FAutoConsoleCommand AddAdminCommand(TEXT("AddAdmin"),
	TEXT("AddAdmin NAME: makes this player an admin. The player has to be in the game."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ ChangeAdmins(arguments, world, output, &GiveRight); }));
static const FAutoConsoleCommand RemoveAdminCommand(TEXT("RemoveAdmin"),
	TEXT("RemoveAdmin NAME: this player is no longer an admin. On a dedicated server, the player can be absent."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ ChangeAdmins(arguments, world, output, &TakeRight); }));

static const FAutoConsoleCommand KickCommand(TEXT("Kick"),
	TEXT("Kick NAME: removes this player from the game. The player can join again."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{
			AQPGameSession* const session = AQPGameSession::Get(world);
			if (!session)
			{
				output.Log(TEXT("Only the server can remove players from the game"));
				return;
			}
			if (arguments.IsEmpty())
			{
				output.Log(TEXT("Write the name of the player after the command"));
				return;
			}
			const FString name = FString::Join(arguments, TEXT(" "));
			TArray<AQPPlayerController*> players = FindPlayers(*world, name);
			const auto isAdmin = [session](const AQPPlayerController* player) { return session->IsPlayerAdmin(player); };
			if (AQPGameSession::IsRunningForAdmin() && players.RemoveAll(isAdmin) > 0 && players.IsEmpty())
			{
				output.Logf(TEXT("Only the host may do that, because \"%s\" is an admin"), *name);
				return;
			}
			bool isKicked = false;
			for (AQPPlayerController* const player : players)
			{
				// KickPlayer returns false for the host, who cannot be removed.
				isKicked |=
					session->KickPlayer(player, FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/YouGotKicked")));
			}
			output.Logf(isKicked            ? TEXT("Done: %s")
						: players.IsEmpty() ? TEXT("No player called \"%s\" is in the game. \"Players\" lists all players")
											: TEXT("\"%s\" hosts this game and cannot be removed"),
				*name);
		}));

static const FAutoConsoleCommand PlayersCommand(TEXT("Players"), TEXT("Lists all players in the game, and who is an admin."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>&, UWorld* world, FOutputDevice& output)
		{
			const AGameStateBase* const game = world ? world->GetGameState() : nullptr;
			for (const TObjectPtr<APlayerState>& each : game ? game->PlayerArray : TArray<TObjectPtr<APlayerState>>())
			{
				const AQPPlayerState* const player = Cast<AQPPlayerState>(each.Get());
				output.Logf(player && player->IsServerAdmin() ? TEXT("%s (admin)") : TEXT("%s"), *each->GetPlayerName());
			}
			output.Logf(TEXT("Players: %d"), game ? game->PlayerArray.Num() : 0);
		}));

// Console command "Option"

/** Returns true if the text can be converted to this type. Rejects text such as "5:00", which would otherwise be read as 5. */
static bool IsOfKind(const FString& text, EVariantTypes kind)
{
	return text.IsNumeric() || kind == EVariantTypes::Name ||
		   (kind == EVariantTypes::Bool &&
			   (text.Equals(TEXT("True"), ESearchCase::IgnoreCase) || text.Equals(TEXT("False"), ESearchCase::IgnoreCase)));
}

static void SetOption(
	UQPGameUserSettings& settings, const UQPUserSettingApplyType& option, const FString& text, FOutputDevice& output)
{
	FVariant value;
	UQPUserSettingApplyType::StringAsVariant(text, option.GetAppliedValue().GetType(), value);
	const UQPUserSetting* const description = option.GetUserSetting();
	if (description->Limit(value) == value)
	{
		settings.SetOptionValue(option.GetId(), value);
		settings.ApplyChanges();
		return;
	}
	const UQPUserSetting_Slider* const slider = CastChecked<UQPUserSetting_Slider>(description->ValueSelector);
	output.Logf(TEXT("%s was not changed. It has to be between %s and %s"), *option.GetId(),
		*FString::SanitizeFloat(slider->MinValue), *FString::SanitizeFloat(slider->MaxValue));
}

/** @param chosen   the only option to list. If null, lists all options that matter on dedicated servers */
static void ListOptions(const UQPGameUserSettings& settings, const UQPUserSettingApplyType* chosen, FOutputDevice& output)
{
	TArray<UQPUserSettingApplyType*> all;
	settings.GetAllUserSettings(all);
	for (const UQPUserSettingApplyType* const option : all)
	{
		const UQPUserSetting* const description = option->GetUserSetting();
		if (chosen ? option == chosen : description->bRelevantForDedicatedServer)
		{
			const bool isWaiting = option->HasSessionRestartRequiredChanges() || option->HasGameRestartRequiredChanges();
			const FString later = UQPUserSettingApplyType::VariantAsString(option->GetPendingAppliedValue());
			output.Logf(TEXT("%s %s: %s%s"), *option->GetId(),
				*UQPUserSettingApplyType::VariantAsString(option->GetAppliedValue()), *description->DisplayName.ToString(),
				isWaiting ? *FString::Printf(TEXT(" (%s after a restart)"), *later) : TEXT(""));
		}
	}
}

static void SetAndListOptions(const TArray<FString>& arguments, const UWorld* world, FOutputDevice& output)
{
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (!settings)
	{
		return;
	}
	const UQPUserSettingApplyType* const chosen = arguments.IsEmpty() ? nullptr : settings->FindUserSetting(arguments[0]);
	const bool isOfServers = !chosen || chosen->GetUserSetting()->bRelevantForDedicatedServer;
	if (arguments.Num() > 1 && !isOfServers && AQPGameSession::IsRunningForAdmin())
	{
		output.Log(TEXT("Only the host may do that. \"Option\" lists the options that admins can change"));
	}
	else if (chosen && arguments.Num() > 1 &&
			 (arguments.Num() > 2 || !IsOfKind(arguments[1], chosen->GetAppliedValue().GetType())))
	{
		output.Logf(TEXT("%s was not changed, because \"%s\" is not a valid value"), *arguments[0], *arguments.Last());
	}
	else if (chosen && arguments.Num() == 2)
	{
		SetOption(*settings, *chosen, arguments[1], output);
	}
	else if (!chosen && !arguments.IsEmpty())
	{
		output.Logf(TEXT("There is no option \"%s\". Servers have these options:"), *arguments[0]);
	}
	ListOptions(*settings, chosen, output);
	if (isOfServers && world && world->GetNetMode() == NM_Client)
	{
		output.Logf(
			TEXT("These options belong to games that this computer hosts. To change the options of the server, use its console"));
	}
}

static const FAutoConsoleCommand OptionCommand(TEXT("Option"),
	TEXT("Option NAME VALUE: changes an option permanently. \"Option NAME\" shows its value, and \"Option\" lists all options of "
		 "servers."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ SetAndListOptions(arguments, world, output); }));

// Maps

static const FAutoConsoleCommand TravelCommand(TEXT("Travel"),
	TEXT("Travel MAP: starts a new game on this map and takes all players there."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{
			if (arguments.IsEmpty())
			{
				output.Log(TEXT("Write the name of a map after the command, for example \"Travel Camp\""));
				return;
			}
			FURL url(nullptr, *arguments[0], TRAVEL_Absolute);
			if (AQPGameSession::IsRunningForAdmin())
			{
				// This option would let joining players take over the characters of players who have left.
				url.RemoveOption(*AQPGameMode::AllowPossessAnyOption);
				// This option could send the server to the main menu, where remote administrators cannot start a game again.
				url.RemoveOption(TEXT("game"));
			}
			if (world->GetNetMode() == NM_ListenServer)
			{
				url.AddOption(TEXT("listen"));
			}
			if (!GEngine->MakeSureMapNameIsValid(url.Map))
			{
				output.Logf(TEXT("There is no map \"%s\""), *url.Map);
			}
			else if (!world->ServerTravel(url.ToString(), true))
			{
				output.Log(TEXT("The map cannot be changed: this computer is not the server, or the map is already changing"));
			}
		}));
