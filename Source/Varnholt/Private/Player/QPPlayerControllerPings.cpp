#include "Character/QPCharacterBase.h"
#include "Engine/World.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Map/QPAttentionPingActor.h"
#include "Math/RotationMatrix.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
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
	return GetWorld()->LineTraceSingleByChannel(
		out_hit, eyes, eyes + view.Vector() * PingDistance, ECC_GameTraceChannel6, params);
}

// Marks on the map.

void AQPPlayerController::Input_MapMarkerMode(const FInputActionValue& actionValue)
{
	mMapMarkerModeKeyHeld = actionValue.IsNonZero();
	const UQPGameUI* const gameUI = GetGameUI();
	if (mMapMarkerModeKeyHeld && gameUI && !gameUI->HasActiveInteractWidget())
	{
		EnterMapMarkerMode();
	}
	else if (!mMapMarkerModeKeyHeld && mIsInMapMarkerMode)
	{
		ExitMapMarkerMode();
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
}

void AQPPlayerController::ExitMapMarkerMode()
{
	mIsInMapMarkerMode = false;
}

void AQPPlayerController::OnAddMapMarkerPressed()
{
	UE_LOG(LogGame, Warning, TEXT("%s: marks cannot be set by looking yet."), *GetName());
}

// Pings.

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

void AQPPlayerController::Server_SpawnAttentionPingActor_Implementation(FVector pingLocation, FVector pingNormal)
{
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (!player || !mAttentionPingActorClass || pingLocation.ContainsNaN() || pingNormal.ContainsNaN())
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
	}
}
