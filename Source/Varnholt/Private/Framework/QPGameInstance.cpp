#include "Framework/QPGameInstance.h"

#include "Cheats/QPDebugOverlayWidget.h"
#include "Engine/Engine.h"
#include "Engine/LocalPlayer.h"
#include "Engine/PendingNetGame.h"
#include "Engine/World.h"
#include "Equipment/QPMusicManager.h"
#include "Framework/Application/SlateApplication.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPDedicatedServerInterface.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPLocalPlayer.h"
#include "Framework/QPWorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPErrorMessage.h"
#include "Kismet/GameplayStatics.h"
#include "Metrovane.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PlayerTerminal.h"
#include "MoviePlayer.h"
#include "NetlaceSession.h"
#include "Online/QPJoinableGamesViewModel.h"
#include "Saving/QPLocalPersistenceStore.h"
#include "Saving/QPSaveSystem.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPLocalDevSettings.h"
#include "Settings/QPUISettings.h"
#include "SQPMinimalLoadingScreen.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<bool> ForceMouseAndKeyboard(TEXT("qp.ForceMouseAndKeyboardDeviceType"), true,
	TEXT("Forces the device type to be Mouse and Keyboard rather than gamepad.\n"));
static TAutoConsoleVariable<bool> ForceGamepad(TEXT("qp.ForceGamepadDeviceType"), false,
	TEXT("Forces the device type to be only Gamepad rather than Keyboard and Mouse.\n"));

void UQPGameInstance::Init()
{
	Super::Init();
	mSaveSystem = NewObject<UQPSaveSystem>(this);
	mSaveSystem->Init();
	mMusicManager = UQPMusicManager::CreateMusicManager(this);
	mLocalPersistenceStore = NewObject<UQPLocalPersistenceStore>(this);
	mPreLoadMapHandle = FCoreUObjectDelegates::PreLoadMap.AddWeakLambda(this, [this](const FString&) { ShowLoadingScreen(); });
	mNetworkFailureHandle = GEngine->OnNetworkFailure().AddUObject(this, &ThisClass::SendRecievedNetworkErrorOnDelegate);
	SetInputDeviceMode(UQPLocalDevSettings::Get()->mEnableAdaptiveInputUI
						   ? EInputDeviceMode::InputDeviceMode_MouseAndKeyboardAndGamepad
						   : EInputDeviceMode::InputDeviceMode_MouseAndKeyboard);
	if (!IsDedicatedServerInstance() && FSlateApplication::IsInitialized())
	{
		FSlateApplication& slate = FSlateApplication::Get();
		mDeviceTypeHandle = slate.OnLastInputDeviceTypeChanged().AddUObject(this, &ThisClass::OnLastInputDeviceTypeChanged);
		mFocusHandle = slate.OnFocusChanging().AddWeakLambda(this, [this](const auto&...) { OnFocusChanged(); });
	}
}

void UQPGameInstance::Shutdown()
{
	if (!IsDedicatedServerInstance() && FSlateApplication::IsInitialized())
	{
		FSlateApplication& slate = FSlateApplication::Get();
		slate.SetMouseHoverEventsEnabled(true);
		slate.OnFocusChanging().Remove(mFocusHandle);
		slate.OnLastInputDeviceTypeChanged().Remove(mDeviceTypeHandle);
	}
	FCoreUObjectDelegates::PreLoadMap.Remove(mPreLoadMapHandle);
	GEngine->OnNetworkFailure().Remove(mNetworkFailureHandle);
	FCoreUObjectDelegates::PostLoadMapWithWorld.Remove(mPostLoadMapHandle);
	ShutdownTelemetry();
	Super::Shutdown();
}

TSubclassOf<AGameModeBase> UQPGameInstance::OverrideGameModeClass(
	TSubclassOf<AGameModeBase> gameModeClass, const FString&, const FString& options, const FString&) const
{
	// The URL option "game" can name any class. Accepts only an AQPGameMode that is not for the main menu.
	const AQPGameMode* const rules = Cast<AQPGameMode>(gameModeClass.GetDefaultObject());
	if (!UGameplayStatics::HasOption(options, TEXT("game")) || (rules && !rules->IsMainMenuGameMode()))
	{
		return gameModeClass;
	}
	UE_LOG(LogGame, Warning, TEXT("The game mode %s cannot be used for this map. The standard game mode is used instead"),
		*gameModeClass->GetPathName());
	return GetEngine()->GlobalDefaultGameMode.LoadSynchronous();
}

void UQPGameInstance::StartGameInstance()
{
	if (IsEngineExitRequested())
	{
		return;
	}
	IQPDedicatedServerInterface* const server = GetDedicatedServerInterface();
	if (server && server->HandleStartGameInstance())
	{
		BroadcastOnStart();
	}
	else
	{
		Super::StartGameInstance();
	}
	InitGameAnalytics();
	SubmitModTelemetry();
	SubmitNetModeTelemetry(GetWorld());
	mPostLoadMapHandle = FCoreUObjectDelegates::PostLoadMapWithWorld.AddUObject(this, &ThisClass::SubmitNetModeTelemetry);
	SubmitGameStartTelemetry();
}

void UQPGameInstance::LoadComplete(const float, const FString&)
{
	OnJoinSessionComplete();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->UpdateWorldBounds();
	}
}

TSubclassOf<UOnlineSession> UQPGameInstance::GetOnlineSessionClass()
{
	return UNetlaceSession::StaticClass();
}

void UQPGameInstance::ShowLoadingScreen()
{
	IGameMoviePlayer* const player = IsDedicatedServerInstance() ? nullptr : GetMoviePlayer();
	if (player)
	{
		FLoadingScreenAttributes screen;
		screen.WidgetLoadingScreen = SNew(SQPMinimalLoadingScreen);
		screen.MinimumLoadingScreenDisplayTime = 3.f;
		player->SetupLoadingScreen(screen);
		player->PlayMovie();
	}
}

UQPDebugOverlayWidget* UQPGameInstance::GetDebugOverlayWidget()
{
	UClass* const type = mDebugOverlayWidget ? nullptr : UQPUISettings::Get()->mDebugOverlayWidgetClass.LoadSynchronous();
	if (type)
	{
		mDebugOverlayWidget = CreateWidget<UQPDebugOverlayWidget>(this, type);
	}
	return mDebugOverlayWidget;
}

bool UQPGameInstance::ShouldShowAlphaInfoScreen() const
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	return !mHasSeenAlphaInfoScreen && (!settings || settings->ShouldShowFirstLaunchPopUpScreen());
}

void UQPGameInstance::SetHasSeenAlphaInfoScreen()
{
	mHasSeenAlphaInfoScreen = true;
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->MarkFirstLaunchPopUpScreenAccepted();
	}
}

// Joining a session

bool UQPGameInstance::JoinSession(ULocalPlayer* player, const FOnlineSessionSearchResult& result)
{
	const UQPLocalPlayer* const guest = Cast<UQPLocalPlayer>(player);
	if (!IsValid(guest) || !result.IsSessionInfoValid())
	{
		return false;
	}
	if (!player->GetCachedUniqueNetId().IsValid())
	{
		UE_LOG(LogGame, Warning, TEXT("Can't join a session when I have no valid net id"));
		return false;
	}
	mJoinSessionData.LocalPlayer = player;
	mJoinSessionData.SearchResult = result;
	SetJoinSessionState(EJoinSessionState::JSS_ConnectingToHost);
	guest->GetJoinableGamesModel()->JoinCustomGame(player->PlayerController, result.GetSessionIdStr());
	return true;
}

void UQPGameInstance::OnJoinSessionComplete()
{
	mJoinSessionData.LocalPlayer = nullptr;
	SetJoinSessionState(EJoinSessionState::JSS_NotJoiningSession);
}

void UQPGameInstance::SetJoinSessionState(EJoinSessionState state)
{
	if (Exchange(mJoinSessionData.State, state) != state)
	{
		mOnJoinSessionStateUpdated.Broadcast(state);
	}
}

// Error messages

void UQPGameInstance::PushError(TSubclassOf<UQPErrorMessage> errorMessage)
{
	if (!IsValid(errorMessage.Get()))
	{
		UE_LOG(LogGame, Warning, TEXT("PushError: Got a null error, ignoring"));
		return;
	}
	UQPErrorMessage* const error = errorMessage.GetDefaultObject();
	mErrorList.AddUnique(error);
	if (error->GetErrorResponse() == EErrorResponse::ER_NonIntrusivePopup)
	{
		mOnNewError.Broadcast();
	}
	else
	{
		UQPBlueprintFunctionLibrary::SendLocalPlayerToMainMenu(GetWorld());
	}
}

UQPErrorMessage* UQPGameInstance::GetNextError()
{
	return mErrorList.IsEmpty() ? nullptr : mErrorList.Pop().Get();
}

UQPErrorMessage* UQPGameInstance::PeekNextError() const
{
	return mErrorList.IsEmpty() ? nullptr : mErrorList.Last().Get();
}

static UQPGameInstance* GetInstance(const UObject* worldContext)
{
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::LogAndReturnNull);
	UQPGameInstance* const instance = world ? Cast<UQPGameInstance>(world->GetGameInstance()) : nullptr;
	check(!world || instance);
	return instance;
}

void UQPGameInstance::PushError(UObject* worldContext, TSubclassOf<UQPErrorMessage> errorMessage)
{
	if (UQPGameInstance* const instance = GetInstance(worldContext))
	{
		instance->PushError(errorMessage);
	}
}

UQPErrorMessage* UQPGameInstance::GetNextError(UObject* worldContext)
{
	UQPGameInstance* const instance = GetInstance(worldContext);
	return instance ? instance->GetNextError() : nullptr;
}

UQPErrorMessage* UQPGameInstance::PeekNextError(UObject* worldContext)
{
	const UQPGameInstance* const instance = GetInstance(worldContext);
	return instance ? instance->PeekNextError() : nullptr;
}

void UQPGameInstance::SendRecievedNetworkErrorOnDelegate(
	UWorld* world, UNetDriver* netDriver, ENetworkFailure::Type failureType, const FString& errorMessage)
{
	{
		// The main menu shows the message to the player.
		const FScopedLogOnly scope;
		UE_LOG(LogGame, Error, TEXT("Network Error Recived: Type: %s, MSG: %s"), ENetworkFailure::ToString(failureType),
			*errorMessage);
	}
	OnJoinSessionComplete();
	mNetworkErrors.Add({uint8(failureType), errorMessage});
	mOnNetworkErrorRecieved.Broadcast(uint8(failureType), errorMessage);
}

bool UQPGameInstance::GetLatestNetworkError(FQPGameNetworkErrorMsg& msg) const
{
	if (mNetworkErrors.IsEmpty())
	{
		return false;
	}
	msg = mNetworkErrors[0];
	return true;
}

bool UQPGameInstance::PopLatestNetworkError()
{
	if (!mNetworkErrors.IsEmpty())
	{
		mNetworkErrors.RemoveAt(0);
	}
	return !mNetworkErrors.IsEmpty();
}

// Encrypted connections

static FEncryptionKeyResponse MakeRefusal(const TCHAR* reason)
{
	FEncryptionKeyResponse response;
	response.ErrorMsg = reason;
	return response;
}

IQPDedicatedServerInterface* UQPGameInstance::GetDedicatedServerInterface() const
{
	for (UGameInstanceSubsystem* const subsystem : GetSubsystemArray<UGameInstanceSubsystem>())
	{
		if (subsystem->GetClass()->ImplementsInterface(UQPDedicatedServerInterface::StaticClass()))
		{
			return CastChecked<IQPDedicatedServerInterface>(subsystem);
		}
	}
	return nullptr;
}

void UQPGameInstance::ReceivedNetworkEncryptionToken(const FString& token, const FOnEncryptionKeyResponse& delegate)
{
	FEncryptionKeyResponse response = MakeRefusal(TEXT("Encryption not supported for Non-Dedicated Server connections"));
	if (IQPDedicatedServerInterface* const server = GetDedicatedServerInterface())
	{
		server->GetEncryptionKeyResponse(response, token);
	}
	delegate.ExecuteIfBound(response);
}

void UQPGameInstance::ReceivedNetworkEncryptionAck(const FOnEncryptionKeyResponse& delegate)
{
	const UPendingNetGame* const pending = Cast<UPendingNetGame>(delegate.GetUObject());
	FEncryptionKeyResponse response;
	if (!pending)
	{
		response = MakeRefusal(TEXT("ReceivedNetworkEncryptionAck not supported for Non-Dedicated Server connections"));
	}
	else if (!mPendingEncryption.EncryptionToken.Equals(
				 pending->URL.GetOption(TEXT("EncryptionToken="), TEXT("")), ESearchCase::IgnoreCase))
	{
		response = MakeRefusal(TEXT("Encryption Token provided does not have a valid encryption data associated with it"));
	}
	else
	{
		response.Response = EEncryptionResponse::Success;
		response.EncryptionData = mPendingEncryption.EncryptionData;
	}
	delegate.ExecuteIfBound(response);
}

EEncryptionFailureAction UQPGameInstance::ReceivedNetworkEncryptionFailure(UNetConnection* connection)
{
	IQPDedicatedServerInterface* const server = GetDedicatedServerInterface();
	return server ? server->GetEncryptionFailureAction(connection) : EEncryptionFailureAction::AllowConnection;
}

// Input devices, and console variables for their settings

bool UQPGameInstance::GetConsoleVariableBool(const FString& name) const
{
	const IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(*name);
	return variable && variable->GetBool();
}

void UQPGameInstance::SetConsoleVariable(const FString& name, bool value)
{
	if (IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(*name))
	{
		variable->Set(value ? TEXT("1") : TEXT("0"), ECVF_SetByMask);
	}
}

static void ShowCursor(bool visible)
{
	FSlateApplication& slate = FSlateApplication::Get();
	slate.SetMouseHoverEventsEnabled(visible);
	const TSharedPtr<FSlateUser> SlateUser = slate.GetCursorUser();
	check(SlateUser.IsValid());
	SlateUser->SetCursorVisibility(visible);
}

void UQPGameInstance::SetInputDeviceMode(EInputDeviceMode mode)
{
	mInputDeviceMode = mode;
	if (IsDedicatedServerInstance() || !FSlateApplication::IsInitialized())
	{
		return;
	}
	const bool isGamepad = mode == EInputDeviceMode::InputDeviceMode_Gamepad;
	const bool hasGamepad = isGamepad || mode == EInputDeviceMode::InputDeviceMode_MouseAndKeyboardAndGamepad;
	SetConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"), !hasGamepad);
	SetConsoleVariable(TEXT("qp.ForceGamepadDeviceType"), isGamepad);
	SetConsoleVariable(TEXT("ZRT.ForceControllerUI"), hasGamepad);
	SetConsoleVariable(TEXT("ZRT.TabAndKeyNavigation"), hasGamepad);
	if (!hasGamepad)
	{
		ShowCursor(true);
	}
}

EInputDeviceType UQPGameInstance::GetActiveInputDeviceType() const
{
	if (ForceMouseAndKeyboard.GetValueOnGameThread() || !FSlateApplication::IsInitialized())
	{
		return EInputDeviceType::MouseAndKeyboard;
	}
	return ForceGamepad.GetValueOnGameThread() ? EInputDeviceType::Gamepad
											   : FSlateApplication::Get().GetLastUsedInputDeviceType();
}

void UQPGameInstance::AddAndCallDeviceTypeChangedCallback(const FQPInputDeviceTypeChangedDelegate& Delegate)
{
	check(Delegate.IsBound());
	Delegate.Execute(GetActiveInputDeviceType());
	mOnActiveInputDeviceTypeChanged.Add(Delegate);
}

void UQPGameInstance::OnLastInputDeviceTypeChanged(EInputDeviceType type)
{
	if (!ForceMouseAndKeyboard.GetValueOnGameThread() && !ForceGamepad.GetValueOnGameThread())
	{
		mOnActiveInputDeviceTypeChanged.Broadcast(type);
		ShowCursor(type != EInputDeviceType::Gamepad);
	}
}

void UQPGameInstance::OnFocusChanged()
{
	if (UWorld* const world = GetWorld())
	{
		world->GetTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateWeakLambda(this, [this] { mOnFocusChangedDelegate.Broadcast(); }));
	}
}
