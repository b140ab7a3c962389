#include "Environment/QPWaterVolume.h"

#include "AI/Navigation/NavigationRelevantData.h"
#include "AI/NavigationSystemBase.h"
#include "AkGameplayStatics.h"
#include "Components/BrushComponent.h"
#include "Creatures/QPNavArea_Water.h"
#include "Engine/World.h"
#include "Environment/QPSharedPostProcessSettings.h"
#include "Environment/QPWaterAudio.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPWorldSettings.h"
#include "GameFramework/Pawn.h"
#include "Player/QPPlayerController.h"
#include "Resources/QPResourceDescriptor.h"
#include "Resources/QPResourceSettings.h"
#include "Vehicles/QPVehicle.h"

AQPWaterVolume::AQPWaterVolume()
{
	bWaterVolume = true;
	mAreaClass = UQPNavArea_Water::StaticClass();
}

void AQPWaterVolume::OnConstruction(const FTransform& transform)
{
	Super::OnConstruction(transform);
	mResourceClass = UQPResourceSettings::Get()->mWaterResourceDescriptor.LoadSynchronous();
}

void AQPWaterVolume::BeginPlay()
{
	Super::BeginPlay();
	GetBrushComponent()->OnComponentBeginOverlap.AddUniqueDynamic(this, &AQPWaterVolume::OnPrimitiveComponentEntered);
	mSignificanceRange = float(GetBounds().SphereRadius);
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPWaterVolume::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason != EEndPlayReason::Quit)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
		LostSignificance_Native();
	}
	Super::EndPlay(reason);
}

void AQPWaterVolume::PostRegisterAllComponents()
{
	Super::PostRegisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mWaterVolumes.AddUnique(this);
	}
}

void AQPWaterVolume::PostUnregisterAllComponents()
{
	Super::PostUnregisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mWaterVolumes.Remove(this);
	}
}

bool AQPWaterVolume::IsOverlapInVolume(const USceneComponent& component) const
{
	return Cast<AQPVehicle>(component.GetOwner()) || Super::IsOverlapInVolume(component);
}

float AQPWaterVolume::GetExtractionSpeedMultiplier() const
{
	return UQPResourceDescriptor::GetCollectSpeedMultiplier(mResourceClass);
}

FVector AQPWaterVolume::GetPlacementLocation(const FVector& hitLocation) const
{
	FVector closest;
	return GetBrushComponent()->GetClosestPointOnCollision(hitLocation, closest) >= 0 ? closest : hitLocation;
}

// Post-processing of the view inside the water

void AQPWaterVolume::GainedSignificance_Native()
{
	if (!mIsSignificant)
	{
		Execute_GainedSignificance(this);
	}
}

void AQPWaterVolume::LostSignificance_Native()
{
	if (mIsSignificant)
	{
		Execute_LostSignificance(this);
	}
}

void AQPWaterVolume::GainedSignificance_Implementation()
{
	mIsSignificant = true;
	GetWorld()->InsertPostProcessVolume(this);
}

void AQPWaterVolume::LostSignificance_Implementation()
{
	mIsSignificant = false;
	GetWorld()->RemovePostProcessVolume(this);
}

FPostProcessVolumeProperties AQPWaterVolume::GetProperties() const
{
	const UQPSharedPostProcessSettings* const settings = mIsSignificant ? mPostProcessSettings.GetDefaultObject() : nullptr;
	return settings ? settings->GetProperties() : FPostProcessVolumeProperties();
}

// Sounds of the water

UQPWaterAudio* AQPWaterVolume::GetAudioSettings() const
{
	return mWaterAudio.GetDefaultObject();
}

void AQPWaterVolume::SetCameraIsInside(bool inside, const FVector& cameraLocation, AQPPlayerController* playerController)
{
	UQPWaterAudio* const audio = GetAudioSettings();
	if (Exchange(mIsCameraInside, inside) != inside && audio)
	{
		inside ? audio->OnCameraEnteredWater(this, cameraLocation, playerController)
			   : audio->OnCameraExitedWater(this, cameraLocation, playerController);
	}
}

void AQPWaterVolume::OnPrimitiveComponentEntered(UPrimitiveComponent*, AActor* otherActor, UPrimitiveComponent* otherComponent,
	int32, bool fromSweep, const FHitResult& sweepResult)
{
	APawn* const pawn = Cast<APawn>(otherActor);
	// A pawn that was spawned or teleported into the water does not splash.
	if (pawn && fromSweep && otherComponent == pawn->GetRootComponent())
	{
		OnPawnEntered(pawn, sweepResult);
	}
}

void AQPWaterVolume::OnPawnEntered(APawn* pawn, const FHitResult& sweepResult)
{
	if (UQPWaterAudio* const audio = GetAudioSettings())
	{
		audio->OnPawnHitSurface(this, pawn, sweepResult.ImpactPoint);
		if (UAkAudioEvent* const splash = audio->GetImpactEvent(pawn))
		{
			UAkGameplayStatics::PostAkEvent(splash, pawn);
		}
	}
}

UAkAudioEvent* UQPWaterAudio::GetImpactEvent(const APawn* pawn) const
{
	check(pawn);
	const double speed = FMath::Abs(pawn->GetVelocity().Z);
	UAkAudioEvent* event = nullptr;
	for (const FPawnImpactAudio& impact : mImpactAudioMap)
	{
		if (impact.MinImpactVelocity > speed)
		{
			break;
		}
		event = impact.ImpactEvent;
	}
	return event;
}

void AQPWaterVolume::GetNavigationData(FNavigationRelevantData& data) const
{
	if (GetBrushComponent() && mAreaClass && mAreaClass != FNavigationSystem::GetDefaultWalkableArea())
	{
		data.Modifiers.CreateAreaModifiers(GetBrushComponent(), mAreaClass);
	}
}

void AQPWaterVolume::RebuildNavigationData()
{
	FNavigationSystem::UpdateActorData(*this);
}
