#include "Online/QPSessionSettings.h"

#include "CommonSessionStatics.h"
#include "CommonSessionTypes.h"
#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/PlayerController.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreDelegates.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "Online/QPSessionGameSubsystem.h"
#include "Online/QPSessionInformationModel.h"
#include "Online/QPSessionSettingsModel.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "SessionDefinition.h"
#include "SessionInformation.h"
#include "Settings/QPNewGameSettings.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

// Session definitions (kinds of online sessions)

static UNetlaceState* GetNetlaceState(const UGameInstance* game)
{
	const UNetlaceSubsystem* const netlace = UGameInstance::GetSubsystem<UNetlaceSubsystem>(game);
	return netlace ? netlace->GetNetlaceState() : nullptr;
}

void UQPSessionSettings::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	collection.InitializeDependency<UNetlaceSubsystem>();
	if (const UNetlaceState* const state = GetNetlaceState(GetGameInstance()))
	{
		mCurrentSessionDefinition = state->GetSessionDefinitionByName(mSessionDefinitionName);
		if (!IsValid(mCurrentSessionDefinition))
		{
			mCurrentSessionDefinition = state->GetDefaultSessionDefinition();
		}
	}
	FCoreUObjectDelegates::PostLoadMapWithWorld.AddUObject(this, &ThisClass::PostLoadMap);
}

void UQPSessionSettings::Deinitialize()
{
	FCoreUObjectDelegates::PostLoadMapWithWorld.RemoveAll(this);
	Super::Deinitialize();
}

void UQPSessionSettings::PostLoadMap(UWorld* world)
{
	if (world && world->GetGameInstance() == GetGameInstance())
	{
		SetActiveSessionDefinition(UCommonSessionStatics::GetSessionDefinitionForWorld(world));
	}
}

void UQPSessionSettings::SetActiveSessionDefinition(USessionDefinition* definition)
{
	if (mActiveSessionDefinition != definition)
	{
		mActiveSessionDefinition = definition;
		OnActiveSessionDefinitionChanged.Broadcast(definition);
	}
}

// Profiles of session definitions

FName UQPSessionSettings::GetCurrentProfileForSessionDefinition(USessionDefinition* sessionDefinition) const
{
	if (!IsValid(sessionDefinition))
	{
		return NAME_None;
	}
	const FName* const remembered = mLastUsedProfilePerSessionDefinition.Find(sessionDefinition->GetFName());
	FSessionSettingsProfile profile;
	return remembered && sessionDefinition->GetProfile(*remembered, profile) ? *remembered
																			 : sessionDefinition->DefaultProfileName;
}

void UQPSessionSettings::SetSessionSettingsProfile(FName profileName)
{
	if (mSessionSettingsProfile != profileName)
	{
		mSessionSettingsProfile = profileName;
		SaveConfig();
	}
}

FSessionProfilePath UQPSessionSettings::MakeSessionProfilePathFromDefinitionAndProfile(
	USessionDefinition* sessionDefinition, const FSessionSettingsProfile& profile) const
{
	return MakeSessionProfilePathFromDefinitionAndProfileName(sessionDefinition, profile.Name);
}

FSessionProfilePath UQPSessionSettings::MakeSessionProfilePathFromDefinitionAndProfileName(
	USessionDefinition* sessionDefinition, FName profileName) const
{
	FSessionProfilePath path;
	if (IsValid(sessionDefinition))
	{
		path.Path = FString::Printf(TEXT("%s/%s"), *sessionDefinition->GetName(), *profileName.ToString());
	}
	return path;
}

USessionDefinition* UQPSessionSettings::SessionDefinitionFromProfilePath(const FSessionProfilePath& path) const
{
	FString definition;
	FString profile;
	const UNetlaceState* const state = GetNetlaceState(GetGameInstance());
	return state && path.Path.Split(TEXT("/"), &definition, &profile) ? state->GetSessionDefinitionByName(FName(*definition))
																	  : nullptr;
}

FName UQPSessionSettings::SessionProfileNameFromProfilePath(const FSessionProfilePath& path) const
{
	FString definition;
	FString profile;
	return path.Path.Split(TEXT("/"), &definition, &profile) ? FName(*profile) : NAME_None;
}

FSessionSettingsProfile UQPSessionSettings::SessionProfileFromProfilePath(const FSessionProfilePath& path) const
{
	FSessionSettingsProfile profile;
	if (const USessionDefinition* const definition = SessionDefinitionFromProfilePath(path); IsValid(definition))
	{
		definition->GetProfile(SessionProfileNameFromProfilePath(path), profile);
	}
	return profile;
}

// New sessions

FCommonSessionCreationSettings UQPSessionSettings::MakeSessionCreationSettings(APlayerController* playerController,
	const FString& sessionName, const FSoftObjectPath& mapPath, const FCreateNewGameParameters& parameters)
{
	FCommonSessionCreationSettings settings;
	settings.Options = parameters.ExtraOptions;
	settings.Options.Add(AQPGameMode::SessionNameOption, sessionName);
	if (!parameters.StartingLocation.IsEmpty())
	{
		settings.Options.Add(AQPGameMode::StartLocationOption, parameters.StartingLocation);
	}
	if (IsValid(parameters.AdvancedGameSettings.GetObject()))
	{
		const FString rules = parameters.AdvancedGameSettings->SerializeSettingsToString();
		if (!rules.IsEmpty())
		{
			settings.Options.Add(AQPGameMode::AdvancedGameSettingsOption, rules);
		}
	}
	if (parameters.bSkipOnboarding)
	{
		settings.Options.Add(AQPGameMode::SkipOnboarding, FString());
	}

	const UQPNewGameSettings* const newGame = UQPNewGameSettings::Get();
	settings.MapAssetPath = parameters.StartingLocation == TEXT("TestMap") ? newGame->mTestMap.ToSoftObjectPath().GetAssetPath()
							: mapPath.IsNull() ? newGame->mDefaultMap.ToSoftObjectPath().GetAssetPath()
											   : mapPath.GetAssetPath();
	settings.CustomSettings = parameters.InitialCustomSessionSettings;

	const ULocalPlayer* const player = playerController ? playerController->GetLocalPlayer() : nullptr;
	const UGameInstance* const game = player ? playerController->GetGameInstance() : nullptr;
	const UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(game);
	const UQPSessionSettings* const choice = UGameInstance::GetSubsystem<UQPSessionSettings>(game);
	if (users && choice)
	{
		settings.UserInfo = users->GetUserInfoForLocalPlayer(player);
		settings.SessionDefinition = choice->mCurrentSessionDefinition;
		settings.ProfileName = choice->GetCurrentProfileForSessionDefinition(settings.SessionDefinition);
	}
	settings.MaxPlayers = 4;
	GConfig->GetInt(TEXT("/Script/Engine.GameSession"), TEXT("MaxPlayers"), settings.MaxPlayers, GGameIni);
	return settings;
}

// Creating and applying settings models

UQPSessionSettingsModel* UQPSessionSettings::MakeSessionSettingsModel(AQPGameMode* gameMode)
{
	UQPSessionSettingsModel* const model = NewObject<UQPSessionSettingsModel>(this);
	model->Initialize(this, gameMode);
	return model;
}

void UQPSessionSettings::ApplySettingsModel(UQPSessionSettingsModel* model)
{
	if (!IsValid(model))
	{
		return;
	}
	if (model->HasPendingSessionName())
	{
		const FString sessionName = model->GetSessionName();
		model->SetSessionName(FString());
		if (AQPGameMode* const gameMode = GetWorld() ? GetWorld()->GetAuthGameMode<AQPGameMode>() : nullptr)
		{
			gameMode->SetSaveSessionName(sessionName);
		}
	}

	USessionDefinition* const definition = model->GetSessionDefinition();
	const bool hasDefinition = IsValid(definition);
	const bool hasNewProfile = model->HasPendingSessionProfile();
	const FName profile = model->GetSessionProfile();
	if (hasDefinition && definition != mCurrentSessionDefinition)
	{
		mCurrentSessionDefinition = definition;
		mSessionDefinitionName = definition->GetFName();
		OnCurrentSessionDefinitionChanged.Broadcast(definition);
	}
	if (hasNewProfile && IsValid(mCurrentSessionDefinition))
	{
		mLastUsedProfilePerSessionDefinition.Add(mCurrentSessionDefinition->GetFName(), profile);
		model->SetSessionProfile(MakeSessionProfilePathFromDefinitionAndProfileName(mCurrentSessionDefinition, profile));
	}
	if (hasDefinition || hasNewProfile)
	{
		SaveConfig();
	}
	if (model->IsForRunningGame() && hasDefinition && mCurrentSessionDefinition != mActiveSessionDefinition)
	{
		RestartSession();
	}
	else if (model->IsForRunningGame() && hasNewProfile)
	{
		ApplyProfileToSession();
	}
}

void UQPSessionSettings::RestartSession()
{
	const AQPGameMode* const gameMode = GetWorld() ? GetWorld()->GetAuthGameMode<AQPGameMode>() : nullptr;
	UQPSaveSession* const saveSession = gameMode ? gameMode->GetSaveSession() : nullptr;
	if (!saveSession)
	{
		return;
	}
	if (saveSession->IsSaving())
	{
		// The session has to be saved before it restarts. Another save is still running, so tries again in the next tick.
		GetWorld()->GetTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateUObject(this, &UQPSessionSettings::RestartSession));
		return;
	}
	UE_LOG(LogFactory, Log, TEXT("Changing session definition to %s. Restarting session for the change to apply."),
		*mCurrentSessionDefinition->GetName());
	const FString saveName = gameMode->GetRestartSessionSaveName();
	saveSession->SaveGame(saveName,
		FOnSaveGameComplete::CreateWeakLambda(this,
			[this, saveName](bool success, const FText&, void*)
			{
				UWorld* const world = GetWorld();
				const AQPGameMode* const rules = !success && world ? world->GetAuthGameMode<AQPGameMode>() : nullptr;
				if (rules)
				{
					// The session could not be saved, so it is not restarted. The reason was already reported.
					rules->TellHost(TEXT("The session goes on as it is"));
				}
				UQPSaveSystem* const saveSystem = success && world ? UQPSaveSystem::Get(world) : nullptr;
				FSaveHeader save;
				if (saveSystem && saveSystem->LoadSaveGameHeaderSync(saveName, save))
				{
					saveSystem->LoadSaveFile(save, FLoadSaveFileParameters(), world->GetFirstPlayerController());
				}
			}),
		nullptr, ESaveKind::Restart);
}

void UQPSessionSettings::ApplyProfileToSession() const
{
	const UQPSessionGameSubsystem* const game = GetGameInstance()->GetSubsystem<UQPSessionGameSubsystem>();
	const UQPSessionInformationModel* const model = game ? game->GetSessionInformationModel() : nullptr;
	if (USessionInformation* const session = model ? model->GetOnlineSession() : nullptr; IsValid(session))
	{
		const FName profile = GetCurrentProfileForSessionDefinition(mActiveSessionDefinition);
		UE_LOG(LogFactory, Log, TEXT("Changing session profile to %s"), *profile.ToString());
		session->ApplyProfile(profile);
	}
}
