#include "Character/QPCharacterBase.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPMapMarkerWrapper.h"
#include "Map/QPAttentionPingActor.h"
#include "Map/QPMapFunctionLibrary.h"
#include "Map/QPMapManager.h"
#include "Map/QPWorldHeightData.h"
#include "Math/RotationMatrix.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Settings/QPMapCompassSettings.h"
#include "Settings/QPUISettings.h"
#include "VarnholtLog.h"

constexpr double PingDistance = 100000;

bool AQPPlayerController::TraceLocationForPing(FHitResult& out_hit) const
{
	FVector eyes;
	FRotator view;
	GetPlayerViewPoint(eyes, view);
	FCollisionQueryParams params(TEXT("Ping"), false, this);
	params.AddIgnoredActor(GetControlledCharacter());
	params.AddIgnoredActor(GetPawn());
	params.AddIgnoredActor(GetViewTarget());
	return GetWorld()->LineTraceSingleByChannel(out_hit, eyes, eyes + view.Vector() * PingDistance, WeaponChannel, params);
}

bool AQPPlayerController::TraceFromMap(FVector2D normalizedLocation, FHitResult& out_hit) const
{
	const AQPMinimapCaptureActor* const capture = UQPMapFunctionLibrary::GetMinimapCaptureActor(this);
	if (!capture)
	{
		return false;
	}
	const FVector2D place = UQPMapFunctionLibrary::GetWorldPosition(capture, normalizedLocation);
	const UQPMapCompassSettings* const settings = UQPMapCompassSettings::Get();
	if (!GetWorld()->LineTraceSingleByChannel(out_hit, FVector(place, settings->mHighestWorldLocation),
			FVector(place, settings->mLowestWorldLocation), WeaponChannel, FCollisionQueryParams(TEXT("Map"), false, this)))
	{
		out_hit.Location = FVector(place, 0);
	}
	return true;
}

void AQPPlayerController::Input_MapMarkerMode(const FInputActionValue& actionValue)
{
	const bool isHeld = actionValue.IsNonZero();
	const UQPGameUI* const gameUI = GetGameUI();
	if (isHeld && gameUI && !gameUI->HasActiveInteractWidget())
	{
		EnterMapMarkerMode();
	}
	else if (!isHeld && mIsInMapMarkerMode)
	{
		const TSubclassOf<UQPInteractWidget> window = UQPUISettings::Get()->mAddMapMarkerWidget.LoadSynchronous();
		if (!gameUI || !window || !gameUI->ContainsInteractWidgetOfClass(window))
		{
			ExitMapMarkerMode();
		}
	}
}

void AQPPlayerController::Input_MapMarkerPlace(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && mIsInMapMarkerMode)
	{
		OnAddMapMarkerPressed();
	}
}

void AQPPlayerController::EnterMapMarkerMode()
{
	mIsInMapMarkerMode = true;
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		map->SetMapMarkerComponentsVisible(true);
	}
}

void AQPPlayerController::ExitMapMarkerMode()
{
	mIsInMapMarkerMode = false;
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		map->SetMapMarkerComponentsVisible(false);
		map->ClearHoveredMapMarker();
	}
}

void AQPPlayerController::UpdateHoveredMapMarker()
{
	FHitResult hit;
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		TraceLocationForPing(hit);
		map->UpdateHoveredMapMarker(hit);
	}
}

void AQPPlayerController::OnAddMapMarkerPressed()
{
	AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	UQPGameUI* const gameUI = GetGameUI();
	FHitResult hit;
	if (!map || (gameUI && gameUI->HasActiveInteractWidget()) || !TraceLocationForPing(hit))
	{
		return;
	}
	FMapMarker marker;
	const bool isNew = !map->FindMapMarkerFromHitResult(hit, marker);
	if (isNew && !map->CanAddNewMapMarker())
	{
		if (gameUI)
		{
			gameUI->ShowTextNotification(UQPMapCompassSettings::Get()->mMapMarkerFailedToAddMessage);
		}
		return;
	}
	if (isNew)
	{
		FMapMarker stamp;
		stamp.Location = hit.Location;
		stamp.IconID = UQPMapCompassSettings::Get()->mDefaultStampIconID;
		stamp.MapMarkerType = ERepresentationType::RT_Stamp;
		map->AddNewMapMarker(stamp, marker);
	}
	const TSubclassOf<UQPInteractWidget> type = UQPUISettings::Get()->mAddMapMarkerWidget.LoadSynchronous();
	if (!type)
	{
		UE_LOG(LogGame, Error, TEXT("No add map marker widget specified in UQPUISettings"));
		return;
	}
	if (gameUI)
	{
		UQPMapMarkerWrapper* const wrapper = NewObject<UQPMapMarkerWrapper>();
		wrapper->Setup(marker, isNew, hit.GetActor());
		UQPInteractWidget* const window = CreateWidget<UQPInteractWidget>(this, type.Get(), TEXT("AddMapMarkerWidget"));
		window->mInteractObject = wrapper;
		gameUI->PushWidget(window);
	}
}

bool AQPPlayerController::AddMapMarkerFrom2DLoc(
	const FMapMarker& mapMarker, FVector2D normalizedLocation, FMapMarker& out_NewMapMarker)
{
	AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	FHitResult hit;
	if (!map || !TraceFromMap(normalizedLocation, hit))
	{
		return false;
	}
	FMapMarker marker = mapMarker;
	marker.Location = hit.Location;
	const UQPWorldHeightData* const heights = UQPMapCompassSettings::Get()->GetWorldHeightData();
	if (!hit.bBlockingHit && heights)
	{
		// Uses the stored height, because the trace finds no ground in parts of the world that are not loaded.
		marker.Location.Z = heights->GetZValueFromNormalizedPosition(normalizedLocation);
	}
	return map->AddNewMapMarker(marker, out_NewMapMarker);
}

void AQPPlayerController::Input_AttentionPing(const FInputActionValue& actionValue)
{
	const UQPGameUI* const gameUI = actionValue.IsNonZero() ? GetGameUI() : nullptr;
	UQPInteractWidget* const window = gameUI ? gameUI->GetInteractWidgetOfClass(UQPInteractWidget::StaticClass()) : nullptr;
	FHitResult hit;
	if (actionValue.IsNonZero() && !(window && window->OnAttentionPingPressed()) && TraceLocationForPing(hit))
	{
		Server_SpawnAttentionPingActor(hit.Location, hit.Normal);
	}
}

void AQPPlayerController::SpawnAttentionPingFrom2DLoc(FVector2D normalizedLocation)
{
	FHitResult hit;
	if (TraceFromMap(normalizedLocation, hit))
	{
		Server_SpawnAttentionPingActor(hit.Location, hit.Normal);
	}
}

// Allowed for dead players too, so that others can find and revive them.
QP_SERVER_CALL(AQPPlayerController, Server_SpawnAttentionPingActor).EvenDead().PerSecond(4);
void AQPPlayerController::Server_SpawnAttentionPingActor_Implementation(FVector pingLocation, FVector pingNormal)
{
	/** Limit for the pings of each player, because all players see them. */
	constexpr int32 MaxPings = 16;
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	mAttentionPings.RemoveAll([](const auto& ping) { return !IsValid(ping); });
	if (!player || !mAttentionPingActorClass || mAttentionPings.Num() >= MaxPings)
	{
		return;
	}
	const FTransform place(FRotationMatrix::MakeFromZ(pingNormal).ToQuat(), pingLocation);
	AQPAttentionPingActor* const ping = GetWorld()->SpawnActorDeferred<AQPAttentionPingActor>(
		mAttentionPingActorClass, place, this, nullptr, ESpawnActorCollisionHandlingMethod::AdjustIfPossibleButAlwaysSpawn);
	if (ping)
	{
		ping->mOwningPlayerState = player;
		ping->FinishSpawning(place);
		ping->SpawnAttentionPingEffects();
		mAttentionPings.Add(ping);
	}
}
