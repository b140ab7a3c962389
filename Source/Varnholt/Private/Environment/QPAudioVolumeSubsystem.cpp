#include "Environment/QPAudioVolumeSubsystem.h"

#include "AkComponent.h"
#include "Async/ParallelFor.h"
#include "Components/BrushComponent.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Environment/QPAmbientSettings.h"
#include "Environment/QPAmbientVolume.h"
#include "Environment/QPWaterVolume.h"
#include "Framework/QPWorldSettings.h"
#include "Player/QPPlayerController.h"

AQPAudioVolumeSubsystem::AQPAudioVolumeSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickGroup = TG_PostPhysics;
}

void AQPAudioVolumeSubsystem::Tick(float dt)
{
	Super::Tick(dt);
	const AQPWorldSettings* const settings = GetWorld()->IsGameWorld() ? AQPWorldSettings::Get(this) : nullptr;
	AQPPlayerController* const player = Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(GetWorld()));
	if (settings && player && player->CanAffectAudioVolumes())
	{
		UpdateAmbientVolumes(*settings, *player);
		UpdateWaterVolumes(*settings, *player);
	}
}

void AQPAudioVolumeSubsystem::UpdateAmbientVolumes(const AQPWorldSettings& settings, const AQPPlayerController& player)
{
	struct FMeasured
	{
		AQPAmbientVolume* Volume;
		float SquaredDistance = 0.f;
		FVector Closest;
		bool IsMeasured = false;
	};
	TArray<FMeasured> volumes;
	for (AQPAmbientVolume* const volume : settings.mAmbientVolumes)
	{
		if (volume->GetIsSignificant() && volume->GetAmbientSettings() && volume->GetBrushComponent())
		{
			volumes.Add({volume});
		}
	}
	FVector location;
	FVector front;
	FVector right;
	player.GetAudioListenerPosition(location, front, right);

	// Worker threads only measure the distances. The events that follow may run Blueprints, so they stay on the game thread.
	ParallelFor(TEXT("AudioVolumes"), volumes.Num(), 16,
		[&](int32 index)
		{
			FMeasured& measured = volumes[index];
			measured.IsMeasured = measured.Volume->GetBrushComponent()->GetSquaredDistanceToCollision(
				location, measured.SquaredDistance, measured.Closest);
		});

	const FRotator rotation = FMatrix(front, right, front ^ right, FVector::ZeroVector).Rotator();
	for (const FMeasured& measured : volumes)
	{
		AQPAmbientVolume& volume = *measured.Volume;
		if (!measured.IsMeasured)
		{
			UE_LOG(LogTemp, Error, TEXT("Failed to find distance."));
			continue;
		}
		const UQPAmbientSettings& sounds = *volume.GetAmbientSettings();
		const bool isInside = measured.SquaredDistance <= 0.f;
		if (sounds.GetEnterInnerVolumeEvent())
		{
			volume.SetCameraIsInside(isInside);
		}
		if (sounds.GetEnterOuterVolumeEvent())
		{
			const bool isClose = FMath::Square(volume.GetCloseDistance()) > measured.SquaredDistance;
			volume.SetCameraIsClose(isClose);
			if (isClose)
			{
				volume.GetAudioComponent()->SetWorldLocation(isInside ? location : measured.Closest);
				if (isInside && !sounds.ShouldIgnoreListenerRotation())
				{
					volume.GetAudioComponent()->SetWorldRotation(rotation);
				}
			}
		}
	}
}

void AQPAudioVolumeSubsystem::UpdateWaterVolumes(const AQPWorldSettings& settings, AQPPlayerController& player)
{
	FVector eyes;
	FRotator rotation;
	player.GetActorEyesViewPoint(eyes, rotation);
	for (AQPWaterVolume* const volume : TArray<AQPWaterVolume*>(settings.mWaterVolumes))
	{
		// If the player was teleported out of the water, the volume may already be insignificant.
		if ((volume->IsSignificant() || volume->IsCameraInside()) && volume->GetAudioSettings())
		{
			volume->SetCameraIsInside(volume->EncompassesPoint(eyes), eyes, &player);
		}
	}
}
