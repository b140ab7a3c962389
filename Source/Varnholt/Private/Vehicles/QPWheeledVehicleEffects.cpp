#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Framework/QPUnits.h"
#include "GameFramework/Actor.h"
#include "Kismet/GameplayStatics.h"
#include "Particles/ParticleSystemComponent.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

// Sounds and effects of a wheeled vehicle: engine, tires, dust and tracks. They exist only while the vehicle is significant.

namespace
{
	constexpr uint8 DefaultSurface = 0;

	/** Converts a speed in cm/s to a sound parameter from 0 to 100. It is 100 at `highest` km/h. */
	float GetShare(float speed, float highest)
	{
		const float value = FUnits::CmSToKmH(FMath::Abs(speed));
		const float share =
			FMath::Abs(highest) <= 1e-8f ? (value >= highest ? 1.f : 0.f) : FMath::Clamp(value / highest, 0.f, 1.f);
		return share * 100;
	}
}

void UQPWheeledVehicleMovementComponent::UpdateSignificance(bool significant)
{
	mIsSignificant = significant;
	if (significant)
	{
		// Without physics, UpdatedComponent is null and the vehicle needs no sounds. The first tick with physics creates them.
		if (UpdatedComponent)
		{
			ReCreateSoundComponents();
		}
	}
	else
	{
		StopParticles();
		mActiveParticleAndTemplate.SetNum(Wheels.Num());
		DeleteSoundComponents();
	}
}

// Sounds

void UQPWheeledVehicleMovementComponent::DeleteSoundComponents()
{
	for (const auto& [key, component] : mVehicleWheelAudioComponents)
	{
		if (IsValid(component))
		{
			component->Stop();
			component->DestroyComponent();
		}
	}
	mVehicleWheelAudioComponents.Empty();
	if (!IsValid(mEngineAudioComponent))
	{
		mEngineAudioComponent = nullptr;
		return;
	}
	mEngineAudioComponent->Stop();
	if (mIsSignificant)
	{
		mEngineAudioComponent->bAutoDestroy = true;
		mEngineAudioComponent->AkAudioEvent = mEngineAudioStopEvent;
	}
	else
	{
		mEngineAudioComponent->DestroyComponent();
		mEngineAudioComponent = nullptr;
	}
}

void UQPWheeledVehicleMovementComponent::ReCreateSoundComponents()
{
	DeleteSoundComponents();
	if (!UpdatedComponent)
	{
		UE_LOG(LogVehicle, Error,
			TEXT("Vehicle %s doesn't have a mesh when trying to create sound components. Aborting creation. "), *GetName());
		return;
	}
	const FWheelSoundSurfacePair* const found = mVehicleSoundMap.FindByPredicate(
		[](const FWheelSoundSurfacePair& pair) { return pair.Surfaces.Contains(DefaultSurface); });
	const FWheelSoundSurfacePair pair = found ? *found : FWheelSoundSurfacePair();

	UAkComponent* const tires = NewObject<UAkComponent>(GetOwner());
	tires->SetupAttachment(UpdatedComponent);
	tires->SetRelativeLocation(bEnableCenterOfMassOverride ? CenterOfMassOverride
														   : UpdatedComponent->GetComponentTransform().InverseTransformPosition(
																 UpdatedPrimitive->GetCenterOfMass()));
	tires->RegisterComponent();
	tires->AkAudioEvent = pair.PlayEvent;
	tires->AttenuationScalingFactor = mTires3PAttenuationScalingFactor;
	UpdateAudioPositions(*tires);
	tires->PostAssociatedAkEvent();
	mVehicleWheelAudioComponents.Add(0, tires);
	mActiveSoundPairs.Add(0, pair);

	if (mEngineAudioComponent)
	{
		mEngineAudioComponent->AttachToComponent(
			UpdatedComponent, FAttachmentTransformRules::SnapToTargetNotIncludingScale, mEngineAudioSocket);
		mEngineAudioComponent->bAutoDestroy = false;
	}
	else
	{
		mEngineAudioComponent = NewObject<UAkComponent>(GetOwner());
		mEngineAudioComponent->SetupAttachment(UpdatedComponent, mEngineAudioSocket);
		mEngineAudioComponent->RegisterComponent();
	}
	const AQPWheeledVehicle* const vehicle = Cast<AQPWheeledVehicle>(GetOwner());
	if (vehicle && vehicle->IsEngineOn())
	{
		PlayStartupEngineAudio();
	}
}

void UQPWheeledVehicleMovementComponent::UpdateAudioPositions(UAkComponent& component) const
{
	if (const USkeletalMeshComponent* const mesh = GetMesh())
	{
		TArray<FVector> positions;
		for (const FChaosWheelSetup& setup : WheelSetups)
		{
			positions.Add(mesh->GetSocketLocation(setup.BoneName));
		}
		component.SetMultiplePositions(positions, EAkMultiPositionType::MultiDirections);
	}
}

void UQPWheeledVehicleMovementComponent::PlayStartupEngineAudio() const
{
	if (mEngineAudioComponent && mEngineAudioPlayEvent)
	{
		mEngineAudioComponent->PostAkEvent(mEngineAudioPlayEvent);
	}
}

void UQPWheeledVehicleMovementComponent::PlayShutDownEngineAudio(bool isOutOfFuel) const
{
	if (UAkAudioEvent* const sound = isOutOfFuel ? mEngineShutdownSoundEvent : mEngineAudioStopEvent;
		sound && mEngineAudioComponent)
	{
		mEngineAudioComponent->PostAkEvent(sound);
	}
}

void UQPWheeledVehicleMovementComponent::UpdateEngineAudio()
{
	if (mEngineAudioComponent && mEngineAudioComponent->HasActiveEvents())
	{
		const Chaos::FSimpleEngineSim& engine = VehicleSimulationPT->PVehicle->GetEngine();
		mEngineAudioComponent->SetRTPCValue(nullptr, engine.GetEngineRPM(), 0, mEngineRpmRTPC.ToString());
		mEngineAudioComponent->SetRTPCValue(nullptr, engine.ThrottlePosition, 0, mEngineLoadRTPC.ToString());
	}
}

void UQPWheeledVehicleMovementComponent::UpdateTireAudio()
{
	const TObjectPtr<UAkComponent>* const found = mVehicleWheelAudioComponents.Find(0);
	UAkComponent* const component = found ? found->Get() : nullptr;
	if (!component)
	{
		return;
	}
	const bool isInAir = VehicleState.bVehicleInAir;
	const float speed = isInAir ? 0.f : GetShare(VehicleState.ForwardSpeed, mTireSoundMaxAtSpeed);
	const float skid = isInAir ? 0.f : GetShare(GetLargestSkidMagnitude(), mTireSkidSoundMaxAtSpeed);
	component->SetRTPCValue(nullptr, speed, 0, mSpeedRTPCName.ToString());
	component->SetRTPCValue(nullptr, skid, 0, mSkidRTPCName.ToString());
	UpdateAudioPositions(*component);
	if (!mPrimarySurfaceMaterial)
	{
		return;
	}

	const uint8 surface = mPrimarySurfaceMaterial->SurfaceType;
	const FWheelSoundSurfacePair* pair = mVehicleSoundMap.FindByPredicate(
		[surface](const FWheelSoundSurfacePair& each) { return each.Surfaces.Contains(surface); });
	if (!pair)
	{
		pair = mVehicleSoundMap.FindByPredicate(
			[](const FWheelSoundSurfacePair& each) { return !each.Surfaces.Contains(DefaultSurface); });
	}
	if (pair && pair->PlayEvent != component->AkAudioEvent)
	{
		component->AkAudioEvent = pair->PlayEvent;
		FWheelSoundSurfacePair& active = mActiveSoundPairs.FindOrAdd(0);
		if (active.StopEvent)
		{
			component->PostAkEvent(active.StopEvent);
		}
		if (component->AkAudioEvent)
		{
			component->PostAssociatedAkEvent();
		}
		active = *pair;
	}
}

// Dust and tracks

UParticleSystem* UQPWheeledVehicleMovementComponent::GetSurfaceParticleSystem(UPhysicalMaterial* PhysMat) const
{
	const FSurfaceParticlePair* const found =
		PhysMat ? mVehicleParticleMap.FindByPredicate(
					  [PhysMat](const FSurfaceParticlePair& pair) { return pair.Surface == PhysMat->SurfaceType; })
				: nullptr;
	return found ? found->EmitterTemplate.Get() : nullptr;
}

void UQPWheeledVehicleMovementComponent::UpdateTireEffects()
{
	mPrimarySurfaceMaterial = nullptr;
	int32 most = 0;
	for (const FWheelStatus& wheel : PVehicleOutput->Wheels)
	{
		int32 count = 0;
		for (const FWheelStatus& other : PVehicleOutput->Wheels)
		{
			count += other.PhysMaterial == wheel.PhysMaterial ? 1 : 0;
		}
		if (wheel.PhysMaterial.IsValid() && count > most)
		{
			most = count;
			mPrimarySurfaceMaterial = wheel.PhysMaterial.Get();
		}
	}

	constexpr float Slowest = 1.f;
	const bool isMoving = FUnits::CmSToKmH(FMath::Abs(VehicleState.ForwardSpeed)) >= Slowest;
	for (int32 i = 0; i < Wheels.Num(); ++i)
	{
		if (isMoving && GetWheelState(i).bInContact)
		{
			UpdateWheelParticles(i);
			LeaveTrack(i);
		}
		else if (UParticleSystemComponent* const particles = mActiveParticleAndTemplate[i].Particle;
				 particles && particles->IsActive())
		{
			particles->DeactivateSystem();
		}
	}
}

void UQPWheeledVehicleMovementComponent::UpdateWheelParticles(int32 wheel)
{
	FParticleTemplatePair& active = mActiveParticleAndTemplate[wheel];
	UParticleSystem* const system = GetSurfaceParticleSystem(GetWheelState(wheel).PhysMaterial.Get());
	if (!system)
	{
		return;
	}
	if (active.Template != system)
	{
		active.Template = system;
		if (active.Particle)
		{
			active.Particle->SetTemplate(system);
		}
		else
		{
			active.Particle = UGameplayStatics::SpawnEmitterAttached(system, UpdatedComponent, WheelSetups[wheel].BoneName,
				FVector::ZeroVector, FRotator::ZeroRotator, FVector::OneVector, EAttachLocation::KeepRelativeOffset, false);
		}
	}
	if (active.Particle)
	{
		if (!active.Particle->IsActive())
		{
			active.Particle->ActivateSystem();
		}
		constexpr float Fastest = 70.f;
		const float share = FMath::Clamp(FUnits::CmSToKmH(VehicleState.ForwardSpeed) / Fastest, 0.f, 1.f);
		active.Particle->SetFloatParameter(TEXT("SpeedBurst"), share);
		active.Particle->SetFloatParameter(TEXT("SpeedRate"), share);
	}
}

void UQPWheeledVehicleMovementComponent::LeaveTrack(int32 wheel)
{
	const FWheelStatus& status = GetWheelState(wheel);
	if (FVector::Dist(status.ContactPoint, mLastDecalLocations[wheel]) <= mDistanceBetweenDecals)
	{
		return;
	}
	const FTireTrackDecalDetails* const found = mTireTrackDecals.FindByPredicate(
		[&](const FTireTrackDecalDetails& details) { return details.SurfacePhysicsMaterial == status.PhysMaterial.Get(); });
	UMaterialInterface* const material =
		found && found->DecalMaterialOverride ? found->DecalMaterialOverride.Get() : mDefaultTireTrackDecal.Get();
	if (material)
	{
		UGameplayStatics::SpawnDecalAtLocation(this, material, mDecalSize, status.ContactPoint,
			FRotator(-90, 0, GetOwner()->GetActorRotation().Yaw), mDecalsLifespan);
	}
	mLastDecalLocations[wheel] = status.ContactPoint;
}

void UQPWheeledVehicleMovementComponent::StopParticles()
{
	for (const FParticleTemplatePair& active : mActiveParticleAndTemplate)
	{
		if (IsValid(active.Particle))
		{
			active.Particle->DeactivateSystem();
			active.Particle->DestroyComponent();
		}
	}
	mActiveParticleAndTemplate.Empty();
}
