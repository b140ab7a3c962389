#include "Interface/QPCineCameraComponent.h"

#include "CineCameraSettings.h"
#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "TimerManager.h"

void UQPCineCameraComponent::Photo_SetManualFocusDistance(float distance)
{
	FocusSettings.ManualFocusDistance = distance;
	FocusSettings.FocusMethod = ECameraFocusMethod::Manual;
}

void UQPCineCameraComponent::Photo_FocusTrackLookedAtObject()
{
	constexpr double Sight = 100000;
	const FVector start = GetComponentLocation();
	FHitResult hit;
	GetWorld()->LineTraceSingleByChannel(hit, start, start + GetForwardVector() * Sight, ECC_Visibility,
		FCollisionQueryParams(TEXT("PhotoFocus"), false, GetOwner()));
	if (AActor* const actor = hit.GetActor())
	{
		FocusSettings.FocusMethod = ECameraFocusMethod::Tracking;
		FocusSettings.TrackingFocusSettings.ActorToTrack = actor;
	}
}

void UQPCineCameraComponent::Photo_ResetToDefault()
{
	FocusSettings = FCameraFocusSettings();
	CurrentAperture = GetDefault<UCineCameraSettings>()->DefaultLensFStop;
}

void UQPCineCameraComponent::StartDelayedDestruction()
{
	constexpr float Seconds = 10.f;
	UWorld* const world = GetWorld();
	if (world && !world->GetTimerManager().IsTimerActive(mDestructionTimerHandle))
	{
		world->GetTimerManager().SetTimer(
			mDestructionTimerHandle, FTimerDelegate::CreateWeakLambda(this, [this] { DestroyComponent(); }), Seconds, false);
	}
}

void UQPCineCameraComponent::StopDelayedDestruction()
{
	if (UWorld* const world = GetWorld())
	{
		world->GetTimerManager().ClearTimer(mDestructionTimerHandle);
	}
}

void UQPCineCameraComponent::GetDebugStrings(TArray<FString>& out_debugStrings) const
{
	const AActor* const tracked = FocusSettings.TrackingFocusSettings.ActorToTrack.Get();
	out_debugStrings.Add(FString::Printf(TEXT("Focus method: %d\n"), int32(FocusSettings.FocusMethod)));
	out_debugStrings.Add(FString::Printf(TEXT("Manual focus distance: %f\n"), FocusSettings.ManualFocusDistance));
	out_debugStrings.Add(FString::Printf(TEXT("Selected actor to track: %s\n"), tracked ? *tracked->GetName() : TEXT("None")));
	out_debugStrings.Add(FString::Printf(TEXT("Current focus distance: %f\n"), CurrentFocusDistance));
	out_debugStrings.Add(FString::Printf(TEXT("Current aperture: %f\n"), CurrentAperture));
	out_debugStrings.Add(FString::Printf(TEXT("Location: %s\n"), *GetComponentLocation().ToString()));
	out_debugStrings.Add(FString::Printf(TEXT("Rotation: %s\n"), *GetComponentRotation().ToString()));
	if (const AActor* const owner = GetOwner())
	{
		out_debugStrings.Add(FString::Printf(TEXT("Outer Location: %s\n"), *owner->GetActorLocation().ToString()));
		out_debugStrings.Add(FString::Printf(TEXT("Outer Rotation: %s\n"), *owner->GetActorRotation().ToString()));
	}
	const APawn* const pawn = Cast<APawn>(GetOwner());
	if (const APlayerController* const player = pawn ? Cast<APlayerController>(pawn->GetController()) : nullptr)
	{
		out_debugStrings.Add(FString::Printf(TEXT("Control Rotation: %s\n"), *player->GetControlRotation().ToString()));
	}
}
