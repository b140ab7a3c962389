#include "Framework/QPLocalPlayer.h"

#include "Cheats/QPCheatManager.h"
#include "CommonSessionTypes.h"
#include "CommonUserSubsystem.h"
#include "Dom/JsonObject.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/GameViewportClient.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/PlayerController.h"
#include "HAL/PlatformMisc.h"
#include "HAL/PlatformProcess.h"
#include "HttpModule.h"
#include "Interface/QPErrorMessage.h"
#include "LocalUserInfo.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CoreGlobals.h"
#include "Misc/DateTime.h"
#include "Misc/HexNumber.h"
#include "Online/QPJoinableGamesViewModel.h"
#include "Online/QPOnlineAccountHelpers.h"
#include "OnlineBackend.h"
#include "OnlineSubsystem.h"
#include "OnlineUserInfo.h"
#include "Player/QPClientIdentity.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerControllerBase.h"
#include "Saving/QPSaveSession.h"
#include "Serialization/JsonReader.h"
#include "Serialization/JsonSerializer.h"
#include "Serialization/MemoryWriter.h"
#include "Settings/QPGameUserSettings.h"
#include "SocketSubsystem.h"
#include "SQPMinimalLoadingScreen.h"
#include "TimerManager.h"
#include "UserSettings/EnhancedInputUserSettings.h"
#include "VarnholtLog.h"

constexpr float SecondsBetweenPresences = 30.f;
constexpr int32 LoadingScreenZOrder = 5000;

UQPLocalPlayer::UQPLocalPlayer()
{
	mJoinableGamesModel = CreateDefaultSubobject<UQPJoinableGamesViewModel>(TEXT("JoinableGamesModel"));
}

void UQPLocalPlayer::PostInitProperties()
{
	Super::PostInitProperties();
	// Not in the constructor, because mPublicAddressEndpoint is not set there yet.
	if (!HasAnyFlags(RF_ClassDefaultObject))
	{
		RequestPublicPlayerAddress();
	}
}

bool UQPLocalPlayer::Exec(UWorld* world, const TCHAR* command, FOutputDevice& output)
{
	if (Super::Exec(world, command, output))
	{
		return true;
	}
	const AQPPlayerControllerBase* const player = Cast<AQPPlayerControllerBase>(PlayerController.Get());
	UQPCheatManager* const cheats = player && !player->HasAuthority() ? player->GetCheatManager() : nullptr;
	return cheats && cheats->ProcessConsoleExec(command, output, PlayerController);
}

void UQPLocalPlayer::PlayerAdded(UGameViewportClient* viewportClient, FPlatformUserId userId)
{
	Super::PlayerAdded(viewportClient, userId);
	if (UCommonUserSubsystem* const users = GetGameInstance()->GetSubsystem<UCommonUserSubsystem>())
	{
		if (userId.GetInternalId() == 0)
		{
			// Sets the account now, because players can join a server before their login ends. Without an online service, uses the last
			// account.
			const IOnlineSubsystem* const service = IOnlineSubsystem::Get();
			const UE::Online::FAccountId account =
				service ? service->GetAccountId(userId) : FQPOnlineAccountHelpers::GetLastUsedAccountId(GetGameInstance());
			SetCachedUniqueNetId(account.IsValid() ? FUniqueNetIdRepl(account) : FUniqueNetIdRepl());
		}
		users->WhenLocalUserInfoIsCreated_Native(userId,
			[weak = TWeakObjectPtr<UQPLocalPlayer>(this)](ULocalUserInfo* user)
			{
				if (UQPLocalPlayer* const player = weak.Get())
				{
					user->AddOnLoginStateChangeDelegate(
						ULocalUserInfo::FOnLoginStateChange::FDelegate::CreateUObject(player, &ThisClass::OnLoginStatusChanged));
					player->mJoinableGamesModel->SetLocalUser(user);
				}
			});
		FCommonUserInitializeParams parameters;
		parameters.LocalPlayerIndex = GetLocalPlayerIndex();
		parameters.PlatformUser = userId;
		parameters.bCanCreateNewLocalPlayer = true;
		users->InitializeUser(parameters);
	}

	SubscribeToOptionUpdates();
	mLoadingScreen = SNew(SQPMinimalLoadingScreen);
	if (viewportClient)
	{
		viewportClient->AddViewportWidgetForPlayer(this, mLoadingScreen.ToSharedRef(), LoadingScreenZOrder);
	}
	mLoadingScreen->SetVisibility(EVisibility::Collapsed);
	mMapLoadedHandle = FCoreUObjectDelegates::PostLoadMapWithWorld.AddUObject(this, &ThisClass::OnMapLoadedWithWorld);
	mTravelHandle = FSessionDelegates::OnJustAboutToTravel.AddUObject(this, &ThisClass::OnAboutToTravel);
}

void UQPLocalPlayer::PlayerRemoved()
{
	Super::PlayerRemoved();
	if (const UWorld* const world = GetWorld())
	{
		world->GetTimerManager().ClearTimer(mPresenceTimer);
	}
	if (ViewportClient && mLoadingScreen)
	{
		ViewportClient->RemoveViewportWidgetForPlayer(this, mLoadingScreen.ToSharedRef());
	}
	mLoadingScreen.Reset();
	FCoreUObjectDelegates::PostLoadMapWithWorld.Remove(mMapLoadedHandle);
	FSessionDelegates::OnJustAboutToTravel.Remove(mTravelHandle);
}

ULocalUserInfo* UQPLocalPlayer::GetUserInfo() const
{
	const UGameInstance* const game = GetGameInstance();
	const UCommonUserSubsystem* const users = game ? game->GetSubsystem<UCommonUserSubsystem>() : nullptr;
	return users ? users->GetUserInfoForPlatformUser(GetPlatformUserId()) : nullptr;
}

FString UQPLocalPlayer::GetNickname() const
{
	const ULocalUserInfo* const user = GetUserInfo();
	const UOnlineUserBackendLink* const link = user ? user->GetPlatformLink() : nullptr;
	return link ? link->GetNickname() : Super::GetNickname();
}

// Identity

void UQPLocalPlayer::OnLoginStatusChanged(ULocalUserInfo* user, const FOnlineAccountInfo& account, UOnlineBackend* backend)
{
	if (account.LoginStatus != UE::Online::ELoginStatus::LoggedIn)
	{
		return;
	}
	const FUniqueNetIdRepl& known = GetCachedUniqueNetId();
	if (!known.IsV2() || known.GetV2() != account.AccountId)
	{
		SetCachedUniqueNetId(FUniqueNetIdRepl(account.AccountId));
		FQPOnlineAccountHelpers::SetLastUsedAccountId(account.AccountId, GetGameInstance());
	}
	RefreshRecentRegisteredSocialAccountID();
}

void UQPLocalPlayer::RefreshRecentRegisteredSocialAccountID() const
{
	const ULocalUserInfo* const user = GetUserInfo();
	const UOnlineBackend* const backend = user ? user->GetPlatformBackend() : nullptr;
	const UOnlineUserBackendLink* const link = backend ? user->GetPlatformLink() : nullptr;
	if (!link || user->GetLoginStatusForBackend(backend) != UE::Online::ELoginStatus::LoggedIn)
	{
		return;
	}
	FString account = UE::Online::FOnlineIdRegistryRegistry::Get().ToString(link->GetAccountId());
	int32 end;
	// This online service returns two IDs, separated by '|'. Only the first one identifies the player.
	if (backend->GetOnlineServicesType() == UE::Online::EOnlineServices::Epic && account.FindChar('|', end))
	{
		account = account.Left(end);
	}
	FQPOnlineAccountHelpers::StoreLastLoginId(account);
}

void UQPLocalPlayer::PushErrorAndAutosave(TSubclassOf<UQPErrorMessage> errorMessage)
{
	checkf(errorMessage, TEXT("errorMessage"));
	UWorld* const world = GetWorld();
	if (UQPSaveSession* const session = world ? UQPSaveSession::Get(world) : nullptr)
	{
		session->Autosave();
	}
	if (UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance()))
	{
		game->PushError(errorMessage);
	}
}

FClientIdentityInfo UQPLocalPlayer::GetClientIdentity() const
{
	FClientIdentityInfo identity;
	identity.OfflineId = FPlatformMisc::GetLoginId();
	const auto addAccount = [&identity](const UE::Online::FAccountId& account)
	{
		if (account.IsValid())
		{
			identity.AccountIds.Add(account.GetOnlineServicesType(), account);
		}
	};
	if (GetCachedUniqueNetId().IsV2())
	{
		addAccount(GetCachedUniqueNetId().GetV2());
	}
	if (const ULocalUserInfo* const user = GetUserInfo())
	{
		TArray<UOnlineUserBackendLink*> links;
		user->GetOnlineUserInfo()->GetUserBackendLinks(links);
		for (const UOnlineUserBackendLink* const link : links)
		{
			if (user->GetLoginStatusForBackend(link->GetOnlineBackend()) == UE::Online::ELoginStatus::LoggedIn)
			{
				addAccount(link->GetAccountId());
			}
		}
	}
	return identity;
}

FString UQPLocalPlayer::GetGameLoginOptions() const
{
	return TEXT("ClientIdentity=") + WriteClientIdentity();
}

FString UQPLocalPlayer::WriteClientIdentity() const
{
	FClientIdentityInfo identity = GetClientIdentity();
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes, true);
	writer << identity;
	return BytesToHexLower(bytes.GetData(), bytes.Num());
}

void UQPLocalPlayer::OnAboutToTravel(ULocalUserInfo* user, TMap<FString, FString>& options)
{
	if (user->GetPlatformUserId() == GetPlatformUserId())
	{
		options.Add(TEXT("ClientIdentity"), WriteClientIdentity());
	}
}

void UQPLocalPlayer::GetUserWatermarkInformation(TArray<FString>& out_information) const
{
	const FUniqueNetIdRepl id = GetPreferredUniqueNetId();
	out_information = {FString(GLauncherArtifact).ToUpper(), GetNickname()};
	if (id.IsV2())
	{
		out_information.Add(id.ToString());
	}
	out_information.Append({mPublicAddress.IsEmpty() ? ISocketSubsystem::Get()->GetLocalHostAddr() : mPublicAddress,
		FPlatformMisc::GetMacAddressString(), FPlatformProcess::UserName(), FDateTime::Now().ToString(TEXT("%Y-%m-%d"))});
}

// Presence: the online status that friends see

bool UQPLocalPlayer::IsInMainMenu() const
{
	const UWorld* const world = GetWorld();
	const AQPGameMode* const gameMode = world ? world->GetAuthGameMode<AQPGameMode>() : nullptr;
	return gameMode && gameMode->IsMainMenuGameMode();
}

void UQPLocalPlayer::GetPresenceState(FPlayerPresenceState& out_state) const
{
	if (IsInMainMenu())
	{
		out_state.StatusText = TEXT("Lurking in main menu");
		out_state.DisplayToken = TEXT("#MainMenu");
	}
	else if (const AQPPlayerControllerBase* const player = Cast<AQPPlayerControllerBase>(PlayerController))
	{
		if (!player->GetPresenceState(out_state))
		{
			out_state.StatusText = player->GetPresenceString();
		}
		UE_CLOG(Exchange(mLoggedPresence, out_state.StatusText) != out_state.StatusText, LogGame, Log,
			TEXT("Player Presence String: %s"), *out_state.StatusText);
	}
}

FString UQPLocalPlayer::GetPresenceString() const
{
	const AQPPlayerControllerBase* const player = Cast<AQPPlayerControllerBase>(PlayerController);
	return IsInMainMenu() ? FString(TEXT("Lurking in main menu")) : player ? player->GetPresenceString() : FString();
}

void UQPLocalPlayer::UpdatePresence()
{
	if (ULocalUserInfo* const user = GetUserInfo())
	{
		FPlayerPresenceState state;
		GetPresenceState(state);
		TMap<FString, FString> values = {{TEXT("steam_display"), state.DisplayToken}};
		for (const TPair<FString, FString>& value : state.Attributes)
		{
			values.Add(value.Key, value.Value);
		}
		user->SetPresenceString(state.StatusText);
		user->SetPresenceValues(values);
	}
	if (const UWorld* const world = GetWorld())
	{
		world->GetTimerManager().SetTimer(mPresenceTimer, this, &ThisClass::UpdatePresence, SecondsBetweenPresences, false);
	}
}

void UQPLocalPlayer::TellPresence()
{
	mLoggedPresence.Empty();
	UpdatePresence();
}

// Key mappings

void UQPLocalPlayer::PopulateChildMappingContexts(
	const UQPInputMappingContext* parent, TArray<UQPInputMappingContext*>& out_children)
{
	if (!Exchange(mAreChildMappingContextsKnown, true))
	{
		UQPInputLibrary::FindAllChildMappingContexts(mChildMappingContexts);
	}
	TArray<TSoftObjectPtr<UQPInputMappingContext>> children;
	mChildMappingContexts.MultiFind(const_cast<UQPInputMappingContext*>(parent), children, true);
	for (const TSoftObjectPtr<UQPInputMappingContext>& child : children)
	{
		if (UQPInputMappingContext* const context = child.LoadSynchronous())
		{
			out_children.Add(context);
		}
	}
}

void UQPLocalPlayer::PopulateEnhancedInputUserSettingsWithContexts(UEnhancedInputUserSettings* settings)
{
	if (mAllRebindableMappingContexts.IsEmpty())
	{
		TArray<UQPInputMappingContext*> contexts;
		UQPInputLibrary::GetPlayerRebindableMappingContexts(contexts);
		mAllRebindableMappingContexts.Append(contexts);
	}
	for (UQPInputMappingContext* const context : mAllRebindableMappingContexts)
	{
		if (IsValid(context))
		{
			settings->RegisterInputMappingContext(context);
		}
	}
}

// Options

void UQPLocalPlayer::SubscribeToOptionUpdates()
{
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (settings && !settings->HasInitialized())
	{
		settings->mOnUserSettingsInitialized.AddUObject(this, &ThisClass::SubscribeToOptionUpdates);
	}
	else if (settings)
	{
		static const FString option(TEXT("QP.MaintainYAxisFOV"));
		FOptionUpdated listener;
		listener.BindDynamic(this, &UQPLocalPlayer::OnMaintainYAxisFOVUpdated);
		settings->SubscribeToDynamicOptionUpdate(option, listener);
		OnMaintainYAxisFOVUpdated(option);
	}
}

void UQPLocalPlayer::OnMaintainYAxisFOVUpdated(FString updatedCvar)
{
	const bool keepsHeight = UQPGameUserSettings::GetQPGameUserSettings()->GetBoolOptionValue(updatedCvar);
	AspectRatioAxisConstraint = keepsHeight ? AspectRatio_MaintainYFOV : AspectRatio_MaintainXFOV;
}

// Loading screen

void UQPLocalPlayer::SwitchController(APlayerController* controller)
{
	Super::SwitchController(controller);
	CheckEarlyLoadingScreenVisibility();
}

void UQPLocalPlayer::ReceivedPlayerController(APlayerController* controller)
{
	Super::ReceivedPlayerController(controller);
	CheckEarlyLoadingScreenVisibility();
}

void UQPLocalPlayer::CleanupViewState()
{
	Super::CleanupViewState();
	ForceHideEarlyLoadingScreen();
}

void UQPLocalPlayer::OnMapLoadedWithWorld(UWorld* world)
{
	if (world && world == GetWorld() && mLoadingScreen)
	{
		mLoadingScreen->SetVisibility(EVisibility::Visible);
		CheckEarlyLoadingScreenVisibility();
	}
}

void UQPLocalPlayer::CheckEarlyLoadingScreenVisibility()
{
	if (IsValid(PlayerController.Get()) && PlayerController->GetClass() != PendingLevelPlayerControllerClass && GetGameInstance())
	{
		GetGameInstance()->GetTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateUObject(this, &ThisClass::ForceHideEarlyLoadingScreen));
	}
}

void UQPLocalPlayer::ForceHideEarlyLoadingScreen()
{
	if (mLoadingScreen)
	{
		mLoadingScreen->SetVisibility(EVisibility::Collapsed);
	}
}

// Public IP address of this computer

void UQPLocalPlayer::RequestPublicPlayerAddress()
{
	if (mPublicAddress.IsEmpty() && !mPublicAddressEndpoint.IsEmpty())
	{
		const TSharedRef<IHttpRequest> request = FHttpModule::Get().CreateRequest();
		request->OnProcessRequestComplete().BindUObject(this, &ThisClass::OnPublicPlayerAddressResponse);
		request->SetVerb(TEXT("GET"));
		request->SetURL(mPublicAddressEndpoint + TEXT("?format=json"));
		request->SetHeader(TEXT("User-Agent"), TEXT("Varnholt"));
		request->SetHeader(TEXT("Content-Type"), TEXT("application/json"));
		request->ProcessRequest();
	}
}

void UQPLocalPlayer::OnPublicPlayerAddressResponse(FHttpRequestPtr request, FHttpResponsePtr response, bool succeeded)
{
	TSharedPtr<FJsonObject> answer;
	if (succeeded && response &&
		FJsonSerializer::Deserialize(TJsonReaderFactory<>::Create(response->GetContentAsString()), answer) && answer &&
		answer->TryGetStringField(TEXT("ip"), mPublicAddress))
	{
		mOnPublicAddressUpdated.Broadcast();
	}
}
