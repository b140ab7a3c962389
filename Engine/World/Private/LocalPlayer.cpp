#include "Engine/LocalPlayer.h"

#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/GameViewportClient.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "HAL/PlatformMisc.h"
#include "Misc/LoginKey.h"
#include "OnlineSubsystem.h"
#include "UObject/ReferenceCollector.h"

ULocalPlayer::ULocalPlayer(const FObjectInitializer& initializer) : Super(initializer)
{
	PendingLevelPlayerControllerClass = APlayerController::StaticClass();
}

void ULocalPlayer::PlayerAdded(UGameViewportClient* viewportClient, FPlatformUserId userId)
{
	ViewportClient = viewportClient;
	PlatformUserId = userId;
	SubsystemCollection.Initialize(this);
}

void ULocalPlayer::PlayerRemoved()
{
	SubsystemCollection.Deinitialize();
}

bool ULocalPlayer::SpawnPlayActor(const FString& url, FString& outError, UWorld* world)
{
	FURL playerURL(nullptr, *url, TRAVEL_Absolute);
	AddLoginOptions(playerURL);
	return world->SpawnPlayActor(this, ROLE_SimulatedProxy, playerURL, GetPreferredUniqueNetId(), outError,
			   uint8(GetLocalPlayerIndex())) != nullptr;
}

void ULocalPlayer::AddLoginOptions(FURL& url) const
{
	if (!url.HasOption(TEXT("Name")))
	{
		url.AddOption(*(TEXT("Name=") + GetNickname()));
	}
	url.AddOption(*(TEXT("FormerLogin=") + FLoginKey::Vouch(FPlatformMisc::GetFormerLoginId(), FPlatformMisc::GetLoginId())));
	if (const FString option = GetGameLoginOptions(); !option.IsEmpty())
	{
		url.AddOption(*option);
	}
}

FString ULocalPlayer::GetNickname() const
{
	const IOnlineSubsystem* const service = IOnlineSubsystem::Get();
	return service ? service->GetNickname(PlatformUserId) : FString();
}

FUniqueNetIdRepl ULocalPlayer::GetPreferredUniqueNetId() const
{
	const IOnlineSubsystem* const service = IOnlineSubsystem::Get();
	return CachedUniqueNetId.IsValid() || !service ? CachedUniqueNetId : FUniqueNetIdRepl(service->GetAccountId(PlatformUserId));
}

int32 ULocalPlayer::GetLocalPlayerIndex() const
{
	const UGameInstance* const game = GetGameInstance();
	return game ? game->GetLocalPlayers().IndexOfByKey(this) : INDEX_NONE;
}

UGameInstance* ULocalPlayer::GetGameInstance() const
{
	if (ViewportClient)
	{
		return ViewportClient->GameInstance;
	}
	for (const FWorldContext& context : GEngine->GetWorldContexts())
	{
		UGameInstance* const game = context.OwningGameInstance;
		if (game && game->GetLocalPlayers().Contains(this))
		{
			return game;
		}
	}
	return nullptr;
}

UWorld* ULocalPlayer::GetWorld() const
{
	const UGameInstance* const game = GetGameInstance();
	return game ? game->GetWorld() : nullptr;
}

void ULocalPlayer::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	static_cast<ULocalPlayer*>(self)->SubsystemCollection.AddReferencedObjects(collector);
	Super::AddReferencedObjects(self, collector);
}
