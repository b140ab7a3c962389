#include "Framework/QPGameMode.h"

#include "Character/QPCharacterPlayer.h"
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
#include "Settings/QPAdvancedGameSettings.h"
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

/** Options that say how a world begins, and are wrong or secret the next time. */
static bool IsForOneStart(const FString& option)
{
	static const TSet<FString> options = {TEXT("listen"), TEXT("loadgame"), TEXT("sessionName"), TEXT("startloc"),
		TEXT("advancedGameSettings"), TEXT("enableAdvancedGameSettings"), TEXT("allowPossessAny"), TEXT("ClientIdentity"),
		TEXT("EncryptionToken")};
	return options.Contains(option);
}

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
		if (!key.IsEmpty() && !IsForOneStart(key))
		{
			kept += TEXT("?") + key + (value.IsEmpty() ? FString() : TEXT("=") + value);
		}
	}
	return kept;
}

/** Names become parts of file names. */
static bool IsSoundName(const FString& name)
{
	for (const TCHAR character : name)
	{
		if (character < 32 || FCString::Strchr(TEXT("/\\:*?\"<>|"), character))
		{
			return false;
		}
	}
	return !name.IsEmpty() && !name.Contains(TEXT(".."));
}

void AQPGameMode::InitGame(const FString& mapName, const FString& options, FString& errorMessage)
{
	const UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance());
	if (IQPDedicatedServerInterface* const server = game ? game->GetDedicatedServerInterface() : nullptr)
	{
		mDedicatedServerInterface = server->CreateGameModeComponent(this);
		check(mDedicatedServerInterface);
		GameSessionClass = mDedicatedServerInterface->OverrideGameSessionClass(GameSessionClass);
	}
	DiscoverDefaultRemoteCallObjects();
	Super::InitGame(mapName, options, errorMessage);

	mAllowPossessAny |= UGameplayStatics::HasOption(options, TEXT("allowPossessAny"));
	mStartingPointTagName = FName(*UGameplayStatics::ParseOption(options, TEXT("startloc")));
	mSaveSessionName = UGameplayStatics::ParseOption(options, TEXT("sessionName"));
	if (!IsSoundName(mSaveSessionName))
	{
		mSaveSessionName = GenerateNewSessionName();
	}
	mCurrentOptions = KeepLastingOptions(options);
	const auto readLength = [&options](const TCHAR* key, float& length)
	{
		const FString value = UGameplayStatics::ParseOption(options, key);
		length = value.IsEmpty() ? length : FCString::Atof(*value);
	};
	readLength(TEXT("DayLength"), mDayLength);
	readLength(TEXT("NightLength"), mNightLength);
	if (mDedicatedServerInterface)
	{
		mDedicatedServerInterface->NotifyInitGame(mapName, options, errorMessage);
	}
}

FString AQPGameMode::GenerateNewSessionName() const
{
	return TEXT("SESSION ") + FDateTime::Now().ToString(TEXT("%Y-%m-%d %H-%M-%S"));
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
	gameState->SetSessionName(mSaveSessionName);
	if (!mIsMainMenu && UGameplayStatics::HasOption(OptionsString, TEXT("advancedGameSettings")))
	{
		gameState->SetCreativeModeEnabled();
		GetWorld()->GetSubsystem<UQPAdvancedGameSettings>()->DeserializeSettingsFromString(
			UGameplayStatics::ParseOption(OptionsString, TEXT("advancedGameSettings")));
	}
}

void AQPGameMode::SetSaveSessionName(const FString& name)
{
	if (!IsSoundName(name))
	{
		UE_LOG(LogGame, Warning, TEXT("'%s' cannot be the name of a session"), *name);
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
	const bool skips = !mIsMainMenu && UGameplayStatics::HasOption(OptionsString, TEXT("skiponboarding"));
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
		telemetry->SetStateString(TEXT("map"), mStartingPointTagName.ToString());
	}
	if (mDedicatedServerInterface)
	{
		mDedicatedServerInterface->NotifyBeginPlay();
	}
}

void AQPGameMode::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()))
	{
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
}
