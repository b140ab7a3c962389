#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "Map/QPMapAreaTexture.h"
#include "Map/QPMapFunctionLibrary.h"
#include "Map/QPMinimapCaptureActor.h"
#include "Metrovane.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "TimerManager.h"

/** Seconds after joining until the area is determined for the first time. */
constexpr float FirstMapAreaCheck = 2.f;

void AQPPlayerController::StartMapAreaCheck()
{
	GetWorldTimerManager().SetTimer(
		mCheckMapAreaTimerHandle, this, &AQPPlayerController::CheckPawnMapArea, mMapAreaCheckInterval, true, FirstMapAreaCheck);
}

void AQPPlayerController::NotifyLoadedWorld(FName worldPackageName, bool finalDest)
{
	Super::NotifyLoadedWorld(worldPackageName, finalDest);
	StartMapAreaCheck();
}

void AQPPlayerController::PreClientTravel(const FString& pendingURL, ETravelType travelType, bool isSeamlessTravel)
{
	mCachedMapAreaTexture = nullptr;
	GetWorldTimerManager().ClearTimer(mCheckMapAreaTimerHandle);
	Super::PreClientTravel(pendingURL, travelType, isSeamlessTravel);
}

bool AQPPlayerController::InitMapAreaCheckFunction()
{
	const AQPMinimapCaptureActor* const capture =
		mCachedMapAreaTexture ? nullptr : UQPMapFunctionLibrary::GetMinimapCaptureActor(this);
	if (capture && capture->mMapAreaTexture)
	{
		mCachedMapAreaTexture = capture->mMapAreaTexture;
		mCachedMapAreaTexture->InitMapAreaTexture(capture);
	}
	return mCachedMapAreaTexture != nullptr;
}

TSubclassOf<UQPMapArea> AQPPlayerController::FindMapArea() const
{
	TSubclassOf<UQPMapArea> area;
	mCachedMapAreaTexture->GetMapAreaForWorldLocation(GetPawnLocation(), area);
	return area;
}

void AQPPlayerController::CheckPawnMapArea()
{
	if (!GetPawn() || !InitMapAreaCheckFunction())
	{
		return;
	}
	const TSubclassOf<UQPMapArea> area = FindMapArea();
	if (!area || area == mCurrentMapArea)
	{
		return;
	}
	mCurrentMapArea = area;
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	mCurrentAreaWasPreviouslyVisited = player && player->GetPlayerVisitedAreas().Contains(area);
	RememberMapArea();
	if (!HasAuthority())
	{
		OnAreaEnteredServer(area);
	}
	MapAreaEntered.Broadcast(this, area);
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->AddUniqueVisistedMapArea(area);
	}
	UMetrovane* const telemetry = IsLocalController() ? UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()) : nullptr;
	if (telemetry)
	{
		telemetry->SetStateString(TEXT("biome"), area->GetName());
	}
}

QP_SERVER_CALL(AQPPlayerController, OnAreaEnteredServer).EvenDead();
void AQPPlayerController::OnAreaEnteredServer_Implementation(TSubclassOf<UQPMapArea> newArea)
{
	mMapAreaSeenByClient = newArea;
	CheckPawnMapArea();
	RememberMapArea();
}

/** Adds the current area to the visited areas. On the server, only after the client has also reported this area. */
void AQPPlayerController::RememberMapArea()
{
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (player && mCurrentMapArea && (IsLocalController() || mMapAreaSeenByClient == mCurrentMapArea))
	{
		player->GetPlayerVisitedAreas().AddUnique(mCurrentMapArea);
	}
}
