#include "Character/QPCharacterBase.h"
#include "Engine/World.h"
#include "InputActionValue.h"
#include "Map/QPAttentionPingActor.h"
#include "Math/RotationMatrix.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"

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

void AQPPlayerController::Input_AttentionPing(const FInputActionValue& actionValue)
{
	FHitResult hit;
	if (actionValue.IsNonZero() && TraceLocationForPing(hit))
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
