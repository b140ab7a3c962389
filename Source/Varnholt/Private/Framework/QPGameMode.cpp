#include "Framework/QPGameMode.h"

#include "Character/QPCharacterPlayer.h"
#include "Containers/StringConv.h"
#include "Engine/World.h"
#include "Framework/QPDedicatedServerInterface.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameSession.h"
#include "Framework/QPGameState.h"
#include "Interface/QPHUD.h"
#include "Kismet/GameplayStatics.h"
#include "Metrovane.h"
#include "Misc/CoreDelegates.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"

AQPGameMode* UQPDedicatedServerGameModeComponentInterface::GetOwnerGameMode() const
{
	return CastChecked<AQPGameMode>(GetOuter());
}

UWorld* UQPDedicatedServerGameModeComponentInterface::GetWorld() const
{
	return GetOuter() ? GetOuter()->GetWorld() : nullptr;
}

AQPGameMode::AQPGameMode()
{
	DefaultPawnClass = AQPCharacterPlayer::StaticClass();
	HUDClass = AQPHUD::StaticClass();
	GameStateClass = AQPGameState::StaticClass();
	PlayerControllerClass = AQPPlayerController::StaticClass();
	PlayerStateClass = AQPPlayerState::StaticClass();
	GameSessionClass = AQPGameSessionOnline::StaticClass();
	InactivePlayerStateLifeSpan = 0.f;
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = true;
	PrimaryActorTick.bTickEvenWhenPaused = true;
}

const FString AQPGameMode::StartLocationOption(TEXT("startloc"));
const FString AQPGameMode::LoadGameOption(TEXT("loadgame"));
const FString AQPGameMode::LoadFromCommonOption(TEXT("loadFromCommon"));
const FString AQPGameMode::ContinueOption(TEXT("continue"));
const FString AQPGameMode::SessionNameOption(TEXT("sessionName"));
const FString AQPGameMode::SkipOnboarding(TEXT("skiponboarding"));
const FString AQPGameMode::AdvancedGameSettingsOption(TEXT("advancedGameSettings"));
const FString AQPGameMode::EnableAdvancedGameSettingsOption(TEXT("enableAdvancedGameSettings"));
const FString AQPGameMode::AllowPossessAnyOption(TEXT("allowPossessAny"));
const TSet<FString> AQPGameMode::MapOptionsToNeverSave = {TEXT("listen"), LoadGameOption, LoadFromCommonOption, ContinueOption,
	SessionNameOption, StartLocationOption, AdvancedGameSettingsOption, EnableAdvancedGameSettingsOption, AllowPossessAnyOption,
	TEXT("ClientIdentity"), TEXT("LoginId"), TEXT("FormerLogin"), TEXT("EncryptionToken")};

static FString KeepLastingOptions(const FString& options)
{
	FString kept;
	FString rest = options;
	FString option;
	while (UGameplayStatics::GrabOption(rest, option))
	{
		FString key;
		FString value;
		UGameplayStatics::GetKeyValue(option, key, value);
		if (!key.IsEmpty() && !AQPGameMode::MapOptionsToNeverSave.Contains(key))
		{
			kept += TEXT("?") + key + (value.IsEmpty() ? FString() : TEXT("=") + value);
		}
	}
	return kept;
}

bool AQPGameMode::IsSoundSessionName(const FString& name)
{
	constexpr int32 mostBytes = 200;
	for (const TCHAR character : name)
	{
		if (character < 32 || FCString::Strchr(TEXT("/\\:*?\"<>|"), character))
		{
			return false;
		}
	}
	return !name.IsEmpty() && !name.Contains(TEXT("..")) && FTCHARToUTF8(*name).Length() <= mostBytes;
}

void AQPGameMode::InitGame(const FString& mapName, const FString& options, FString& errorMessage)
{
	const UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance());
	if (IQPDedicatedServerInterface* const server = game ? game->GetDedicatedServerInterface() : nullptr)
	{
		mDedicatedServerInterface = server->CreateGameModeComponent(this);
		check(mDedicatedServerInterface);
		const bool isOfGame = GameSessionClass && GameSessionClass->IsChildOf(AQPGameSession::StaticClass());
		GameSessionClass = mDedicatedServerInterface->OverrideGameSessionClass(
			TSubclassOf<AQPGameSession>(isOfGame ? GameSessionClass.Get() : nullptr));
	}
	DiscoverDefaultRemoteCallObjects();
	Super::InitGame(mapName, options, errorMessage);

	mAllowPossessAny |= UGameplayStatics::HasOption(options, AllowPossessAnyOption);
	mSaveSession = mIsMainMenu ? nullptr : NewObject<UQPSaveSession>(this, TEXT("TheSaveSystem"));
	ChooseSave(options);
	if (!mLoadData.IsLoadingSave || mLoadData.IsBundled)
	{
		BeginNewSession(options);
	}
	mCurrentOptions = KeepLastingOptions(options);
	if (mSaveSession)
	{
		mSaveSession->Init();
		CheckSaveFolder();
	}
	const auto readLength = [&options](const TCHAR* key, float& length)
	{
		const FString value = UGameplayStatics::ParseOption(options, key);
		length = value.IsEmpty() ? length : FCString::Atof(*value);
	};
	readLength(TEXT("DayLength"), mDayLength);
	readLength(TEXT("NightLength"), mNightLength);
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->SubscribeToOptionUpdate(TEXT("QP.ServerRestartTimeSlot"),
			FOnOptionUpdated::CreateWeakLambda(this, [this](const auto&...) { RecalculateSessionRestartTime(); }));
	}
	mSessionStartTime = FDateTime::Now();
	RecalculateSessionRestartTime();
	if (mDedicatedServerInterface)
	{
		mDedicatedServerInterface->NotifyInitGame(mapName, options, errorMessage);
	}
}

void AQPGameMode::BeginNewSession(const FString& options)
{
	mStartingPointTagName = FName(*UGameplayStatics::ParseOption(options, StartLocationOption));
	if (mSaveSessionName.IsEmpty())
	{
		mSaveSessionName = UGameplayStatics::ParseOption(options, SessionNameOption);
	}
	const UQPSaveSystem* const saves = UQPSaveSystem::Get(GetWorld());
	const auto isOfSession = [this](const FSaveHeader& save)
	{ return save.SessionName.Equals(mSaveSessionName, ESearchCase::IgnoreCase); };
	if (!mLoadData.SaveName.IsEmpty() && !mLoadData.IsBundled && saves &&
		saves->NativeEnumerateSaveGamesSync().ContainsByPredicate(isOfSession))
	{
		// The requested save is missing, so a new game begins. It must not replace the autosaves of an existing session.
		mSaveSessionName.Empty();
	}
	RepairSessionName();
}

void AQPGameMode::RepairSessionName()
{
	if (!IsSoundSessionName(mSaveSessionName))
	{
		UE_CLOG(!mSaveSessionName.IsEmpty(), LogGame, Warning, TEXT("'%s' is not a valid name for a game"), *mSaveSessionName);
		UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld());
		mSaveSessionName = saveSystem ? saveSystem->GenerateNewSessionName(GetWorld()) : FString(TEXT("SESSION"));
	}
}

void AQPGameMode::InitGameState()
{
	Super::InitGameState();
	AQPGameState* const gameState = GetGameState<AQPGameState>();
	if (!gameState)
	{
		return;
	}
	gameState->Init();
	LoadChosenSave();
	RepairSessionName();
	gameState->SetSessionName(mSaveSessionName);
	if (mIsMainMenu)
	{
		return;
	}
	if (!mLoadData.IsLoadingSave && UGameplayStatics::HasOption(OptionsString, AdvancedGameSettingsOption))
	{
		gameState->SetCreativeModeEnabled();
		GetWorld()->GetSubsystem<UQPAdvancedGameSettings>()->DeserializeSettingsFromString(
			UGameplayStatics::ParseOption(OptionsString, AdvancedGameSettingsOption));
	}
	else if (mLoadData.IsLoadingSave && UGameplayStatics::HasOption(OptionsString, EnableAdvancedGameSettingsOption) &&
			 !gameState->IsCreativeModeEnabled())
	{
		gameState->SetCreativeModeEnabled();
	}
}

void AQPGameMode::SetSaveSessionName(const FString& name)
{
	if (!IsSoundSessionName(name))
	{
		UE_LOG(LogGame, Warning, TEXT("'%s' is not a valid name for a game"), *name);
		return;
	}
	if (mSaveSession && !mSaveSession->HoldGame(name))
	{
		UE_LOG(LogGame, Warning, TEXT("This game cannot be renamed to '%s', because another program plays a game with this name"),
			*name);
		return;
	}
	mSaveSessionName = name;
	if (AQPGameState* const gameState = GetGameState<AQPGameState>())
	{
		gameState->SetSessionName(name);
	}
}

bool AQPGameMode::ShouldSkipOnboarding() const
{
	const bool skips = !mIsMainMenu && UGameplayStatics::HasOption(OptionsString, SkipOnboarding);
	return mDedicatedServerInterface ? mDedicatedServerInterface->ShouldSkipOnboarding(skips) : skips;
}

bool AQPGameMode::IsPaused() const
{
	return mDedicatedServerInterface ? mDedicatedServerInterface->IsPaused(Super::IsPaused()) : Super::IsPaused();
}

void AQPGameMode::BeginPlay()
{
	Super::BeginPlay();
	if (UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()))
	{
		telemetry->SetStateString(TEXT("save_game_id"), mSaveSession ? mSaveSession->GetSaveIdentifier() : FString());
		telemetry->SetStateString(TEXT("map"), mStartingPointTagName.ToString());
	}
	if (mDedicatedServerInterface)
	{
		mDedicatedServerInterface->NotifyBeginPlay();
	}
	if (!mLoadData.Failure.IsEmpty())
	{
		LeaveFailedGame();
	}
}

void AQPGameMode::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()))
	{
		telemetry->SetStateString(TEXT("save_game_id"), FString());
		telemetry->SetStateString(TEXT("map"), FString());
	}
	FCoreDelegates::LoadedSaveGameChanged.Broadcast(false);
	if (mDedicatedServerInterface)
	{
		mDedicatedServerInterface->NotifyEndPlay(reason);
	}
}

void AQPGameMode::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (mDedicatedServerInterface)
	{
		mDedicatedServerInterface->Tick(deltaSeconds);
	}
	if (HasActorBegunPlay() && GetWorld()->WorldType == EWorldType::Game)
	{
		TickSessionRebootTimer();
	}
}
