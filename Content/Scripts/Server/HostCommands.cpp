// Console commands for hosts. Commands of remote administrators arrive through AQPGameSession::RunAdminCommand.

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameSession.h"
#include "GameFramework/GameStateBase.h"
#include "HAL/IConsoleManager.h"
#include "Logging/LogMacros.h"
#include "Misc/OutputDevice.h"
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

static bool GiveRight(AQPGameSession& session, const FString& name)
{
	// Refuses if several players have the name, because anybody may use the name of another player.
	const TArray<AQPPlayerController*> players = FindPlayers(*session.GetWorld(), name);
	const bool isClear = players.Num() == 1;
	if (isClear)
	{
		session.AddAdmin(players[0]);
	}
	return isClear;
}

static bool TakeRight(AQPGameSession& session, const FString& name)
{
	USampleServer* const server = UGameInstance::GetSubsystem<USampleServer>(session.GetGameInstance());
	bool isChanged = server && server->ForgetAdmin(name);
	for (AQPPlayerController* const player : FindPlayers(*session.GetWorld(), name))
	{
		// The host always stays an administrator.
		if (session.IsPlayerAdmin(player) && !player->IsLocalController())
		{
			session.RemoveAdmin(player);
			isChanged = true;
		}
	}
	return isChanged;
}

static void ChangeAdmins(
	const TArray<FString>& arguments, const UWorld* world, FOutputDevice& output, bool (*change)(AQPGameSession&, const FString&))
{
	AQPGameSession* const session = AQPGameSession::Get(world);
	const FString name = FString::Join(arguments, TEXT(" "));
	const bool isChanged = session && change(*session, name);
	UE_CLOG(isChanged, LogServer, Display, TEXT("The console changes who administers the game: \"%s\""), *name);
	output.Logf(
		isChanged ? TEXT("Done: %s") : TEXT("Nothing changes: nobody is called \"%s\" for whom it would, or several are"), *name);
}

static const FAutoConsoleCommand AddAdminCommand(TEXT("AddAdmin"),
	TEXT("AddAdmin NAME: this player administers the game from now on."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ ChangeAdmins(arguments, world, output, &GiveRight); }));
static const FAutoConsoleCommand RemoveAdminCommand(TEXT("RemoveAdmin"),
	TEXT("RemoveAdmin NAME: this player is like all others again. A dedicated server forgets those who are not there, too."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ ChangeAdmins(arguments, world, output, &TakeRight); }));

static const FAutoConsoleCommand KickCommand(TEXT("Kick"), TEXT("Kick NAME: this player has to leave, and may come back."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{
			AQPGameSession* const session = AQPGameSession::Get(world);
			const FString name = FString::Join(arguments, TEXT(" "));
			TArray<AQPPlayerController*> players = session ? FindPlayers(*world, name) : TArray<AQPPlayerController*>();
			const auto isAdmin = [session](const AQPPlayerController* player) { return session->IsPlayerAdmin(player); };
			if (AQPGameSession::IsRunningForAdmin() && players.RemoveAll(isAdmin) > 0 && players.IsEmpty())
			{
				output.Logf(TEXT("Only the host may do that: \"%s\" is an admin"), *name);
				return;
			}
			bool isKicked = false;
			for (AQPPlayerController* const player : players)
			{
				// Has no effect on the host.
				isKicked |=
					session->KickPlayer(player, FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/YouGotKicked")));
			}
			output.Logf(isKicked ? TEXT("Done: %s") : TEXT("Nobody has joined who is called \"%s\""), *name);
		}));

static const FAutoConsoleCommand PlayersCommand(TEXT("Players"), TEXT("Who plays, and who of them administers the game."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>&, UWorld* world, FOutputDevice& output)
		{
			const AGameStateBase* const game = world ? world->GetGameState() : nullptr;
			for (const TObjectPtr<APlayerState>& each : game ? game->PlayerArray : TArray<TObjectPtr<APlayerState>>())
			{
				const AQPPlayerState* const player = Cast<AQPPlayerState>(each.Get());
				output.Logf(player && player->IsServerAdmin() ? TEXT("%s (administrator)") : TEXT("%s"), *each->GetPlayerName());
			}
			output.Logf(TEXT("%d play"), game ? game->PlayerArray.Num() : 0);
		}));

// Options

/** Rejects text such as "5:00", which would otherwise be read as 5 or 0. */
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
	output.Logf(TEXT("Nothing changes: %s can be from %s to %s"), *option.GetId(), *FString::SanitizeFloat(slider->MinValue),
		*FString::SanitizeFloat(slider->MaxValue));
}

/** @param chosen   the only option to list; null for all options that servers use */
static void ListOptions(const UQPGameUserSettings& settings, const UQPUserSettingApplyType* chosen, FOutputDevice& output)
{
	TArray<UQPUserSettingApplyType*> all;
	settings.GetAllUserSettings(all);
	for (const UQPUserSettingApplyType* const option : all)
	{
		const UQPUserSetting* const description = option->GetUserSetting();
		if (chosen ? option == chosen : description->bRelevantForDedicatedServer)
		{
			output.Logf(TEXT("%s %s: %s"), *option->GetId(), *UQPUserSettingApplyType::VariantAsString(option->GetAppliedValue()),
				*description->DisplayName.ToString());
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
		output.Log(TEXT("Only the host may do that. \"Option\" tells which ones admins may set"));
	}
	else if (chosen && arguments.Num() > 1 &&
			 (arguments.Num() > 2 || !IsOfKind(arguments[1], chosen->GetAppliedValue().GetType())))
	{
		output.Logf(TEXT("Nothing changes: %s cannot be \"%s\""), *arguments[0], *arguments.Last());
	}
	else if (chosen && arguments.Num() == 2)
	{
		SetOption(*settings, *chosen, arguments[1], output);
	}
	ListOptions(*settings, chosen, output);
	if (isOfServers && world && world->GetNetMode() == NM_Client)
	{
		output.Logf(TEXT("This holds for games at this machine. The server where you play keeps its own: its console sets them"));
	}
}

static const FAutoConsoleCommand OptionCommand(TEXT("Option"),
	TEXT("Option NAME VALUE: sets an option of this machine, also for later. Without a value it only tells, without a name it "
		 "tells those of servers."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{ SetAndListOptions(arguments, world, output); }));

// Maps

static const FAutoConsoleCommand TravelCommand(TEXT("Travel"), TEXT("Travel MAP: everybody goes there, and a new game begins."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{
			FURL url(nullptr, arguments.IsEmpty() ? TEXT("") : *arguments[0], TRAVEL_Absolute);
			if (AQPGameSession::IsRunningForAdmin())
			{
				// This option would let players come back under another name and take over characters of others.
				url.RemoveOption(*AQPGameMode::AllowPossessAnyOption);
				// This option could send the server to the main menu, where remote administrators cannot start a game again.
				url.RemoveOption(TEXT("game"));
			}
			if (world->GetNetMode() == NM_ListenServer)
			{
				url.AddOption(TEXT("listen"));
			}
			if (!GEngine->MakeSureMapNameIsValid(url.Map) || !world->ServerTravel(url.ToString(), true))
			{
				output.Logf(TEXT("Nobody travels: there is no such map, or this is not the server"));
			}
		}));
