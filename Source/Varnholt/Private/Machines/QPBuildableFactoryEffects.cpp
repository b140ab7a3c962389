// Visual and sound effects of a machine's work

#include "AkComponent.h"
#include "AkGameplayStatics.h"
#include "Buildables/QPBuildableSparseDataObject.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Engine/StaticMeshSocket.h"
#include "Kismet/GameplayStatics.h"
#include "Machines/QPBuildableFactory.h"
#include "Machines/QPFAnimInstanceFactory.h"
#include "Machines/QPProductionIndicatorInstanceComponent.h"
#include "Misc/Char.h"
#include "Particles/ParticleSystemComponent.h"
#include "VarnholtLog.h"

void AQPBuildableFactory::Tick(float dt)
{
	Super::Tick(dt);
	NativeUpdateEffects(dt);
}

void AQPBuildableFactory::NativeUpdateEffects(float dt)
{
	if (!GetIsSignificant() || mEffectUpdateInterval <= 0 || !Factory_IsProducing())
	{
		return;
	}
	mEffectUpdateTimer += dt;
	if (mEffectUpdateTimer >= mEffectUpdateInterval)
	{
		ReceiveUpdateEffects(dt);
		mEffectUpdateTimer = 0;
	}
}

void AQPBuildableFactory::OnHasPowerChanged_Native(bool newHasPower)
{
	OnHasPowerChanged(newHasPower);
	ApplyHasPowerCustomData();
}

void AQPBuildableFactory::OnIsProducingChanged_Native(bool newIsProducing)
{
	if (newIsProducing || !mDoesHaveShutdownAnimation)
	{
		for (USkeletalMeshComponent* const mesh : mCachedSkeletalMeshes)
		{
			UQPFAnimInstanceFactory::EnableAnimationState(mesh, newIsProducing);
		}
	}
	if (GetIsSignificant())
	{
		UpdateAlienOverclockingEffects();
	}
	OnIsProducingChanged(newIsProducing);
}

void AQPBuildableFactory::UpdateAnimTickOption(EVisibilityBasedAnimTickOption option)
{
	for (USkeletalMeshComponent* const mesh : mCachedSkeletalMeshes)
	{
		mesh->VisibilityBasedAnimTickOption = option;
	}
}

void AQPBuildableFactory::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	UpdateAlienOverclockingEffects();
}

void AQPBuildableFactory::OnBuildEffectFinished()
{
	Super::OnBuildEffectFinished();
	ShowWorkAfterBuildEffect();
}

void AQPBuildableFactory::OnBuildEffectActorFinished()
{
	Super::OnBuildEffectActorFinished();
	ShowWorkAfterBuildEffect();
}

void AQPBuildableFactory::ShowWorkAfterBuildEffect()
{
	if (UQPProductionIndicatorInstanceComponent* const indicator =
			FindComponentByClass<UQPProductionIndicatorInstanceComponent>())
	{
		indicator->ForceUpdateVisuals();
	}
	if (mAddToSignificanceManager && mIsSignificant)
	{
		GainedSignificance_Implementation();
	}
}

// Looping effects, which Blueprint classes implement

void AQPBuildableFactory::SwitchLoopEffects(bool& isActive, bool activate, TUniqueFunction<void()> tell)
{
	if (Exchange(isActive, activate) != activate)
	{
		ScheduleTaskOnMainThread(MoveTemp(tell));
	}
}

void AQPBuildableFactory::TryStartIdlingLoopEffects(bool didGainPower)
{
	SwitchLoopEffects(mIdlingLoopEffectsActive, true, [this, didGainPower] { StartIdlingLoopEffects(didGainPower); });
}

void AQPBuildableFactory::TryStopIdlingLoopEffects(bool didLosePower)
{
	SwitchLoopEffects(mIdlingLoopEffectsActive, false, [this, didLosePower] { StopIdlingLoopEffects(didLosePower); });
}

void AQPBuildableFactory::TryStartProductionLoopEffects(bool didStartProducing)
{
	SwitchLoopEffects(mProductionLoopEffectsActive, true,
		[this, didStartProducing]
		{
			StartProductionLoopEffects(didStartProducing);
			OnRep_IsAlienOverclocked();
		});
}

void AQPBuildableFactory::TryStopProductionLoopEffects(bool didStopProducing)
{
	SwitchLoopEffects(mProductionLoopEffectsActive, false,
		[this, didStopProducing]
		{
			StopProductionLoopEffects(didStopProducing);
			OnRep_IsAlienOverclocked();
		});
}

// Effects of the production boost

void AQPBuildableFactory::OnRep_IsAlienOverclocked()
{
	if (GetIsSignificant())
	{
		UpdateAlienOverclockingEffects();
	}
}

void AQPBuildableFactory::UpdateAlienOverclockingEffects()
{
	const bool isWanted = !GetIsDismantled() && GetIsSignificant() && Factory_IsProducing() && mIsAlienOverclocked;
	if (isWanted != mAlienOverclockingEffectsActive)
	{
		isWanted ? StartAlienOverclockingEffects() : StopAlienOverclockingEffects();
	}
}

void AQPBuildableFactory::StartAlienOverclockingEffects()
{
	UStaticMesh* mesh = nullptr;
	FTransform transform;
	GetAlienOverClockingSourceMesh(mesh, transform);
	if (mesh)
	{
		TArray<UParticleSystem*> particles;
		TArray<FTransform> locations;
		GetAlienOverClockingEffectLocations(mesh, transform, particles, locations);
		TrySpawnAlienOverClockingEffects(particles, locations);
	}
	mAlienOverclockingEffectsActive = true;
}

void AQPBuildableFactory::StopAlienOverclockingEffects()
{
	TryCleanupAlienOverClockingEffects();
	mAlienOverclockingEffectsActive = false;
}

/** Returns 3 for "AOP_3_Top", and INDEX_NONE for names without such a number. */
static int32 GetNumberInName(const FString& name)
{
	const int32 prefix = name.Find(TEXT("AOP_"), ESearchCase::IgnoreCase);
	int32 index = 0;
	while (prefix != INDEX_NONE && index < name.Len() && !FChar::IsDigit(name[index]))
	{
		++index;
	}
	return prefix != INDEX_NONE && index < name.Len() ? FCString::Atoi(*name + index) : INDEX_NONE;
}

void AQPBuildableFactory::GetAlienOverClockingEffectLocations(const UStaticMesh* mesh, const FTransform& transform,
	TArray<UParticleSystem*>& out_particles, TArray<FTransform>& out_locations) const
{
	const UQPBuildableSparseDataObject* const data = GetBuildableSparseData();
	if (!data || !mesh)
	{
		return;
	}
	for (const UStaticMeshSocket* const socket : mesh->Sockets)
	{
		const int32 number = GetNumberInName(socket->SocketName.ToString());
		if (data->AlienOverClockingParticles.IsValidIndex(number))
		{
			out_particles.Add(data->AlienOverClockingParticles[number]);
			out_locations.Add(socket->GetRelativeTransform() * transform);
		}
	}
}

void AQPBuildableFactory::TrySpawnAlienOverClockingEffects_Implementation(
	const TArray<UParticleSystem*>& ParticlesToSpawn, const TArray<FTransform>& LocationsForParticlesToSpawn)
{
	for (int32 index = 0; index < ParticlesToSpawn.Num(); ++index)
	{
		const FTransform place = LocationsForParticlesToSpawn[index] * GetActorTransform();
		if (UParticleSystemComponent* const particles = UGameplayStatics::SpawnEmitterAtLocation(
				this, ParticlesToSpawn[index], place.GetLocation(), place.Rotator(), place.GetScale3D(), false))
		{
			mAlienOverClockingParticleEffects.Add(particles);
		}
	}
	const UQPBuildableSparseDataObject* const data = GetBuildableSparseData();
	if (!data)
	{
		return;
	}
	if (!data->AlienOverClockingLayeredLoopingEvent || !data->AlienOverclockingSweetenerValue)
	{
		UE_LOG(LogGame, Error, TEXT("Missing alien OC data in sparse object for Buildable '%s'"), *GetClass()->GetPathName());
		return;
	}
	UAkComponent* const sound = UAkGameplayStatics::SpawnAkComponentAtLocation(this, data->AlienOverClockingLayeredLoopingEvent,
		GetActorLocation() + FVector(0, 0, data->AlienOverClockingZOffset), FRotator::ZeroRotator, false, FString(), true);
	mAlienOverClockingLayerSFXComponent = sound;
	if (!sound)
	{
		return;
	}
	sound->AttenuationScalingFactor = data->AlienOverClockingAttenuationScalingFactor;
	sound->SetRTPCValue(nullptr, data->AlienOverClockingVolumeDB_RTPC, 0, TEXT("RTPC_F_AlienOverclockingDb"));
	sound->SetRTPCValue(nullptr, data->AlienOverClockingHighpass_RTPC, 0, TEXT("RTPC_F_AlienOverclocking_Highpass"));
	sound->SetRTPCValue(nullptr, data->AlienOverClockingPitch_RTPC, 0, TEXT("RTPC_F_AlienOverclocking_Pitch"));
	sound->SetSwitch(data->AlienOverclockingSweetenerValue, FString(), FString());
	sound->PostAssociatedAkEvent();
}

void AQPBuildableFactory::TryCleanupAlienOverClockingEffects_Implementation()
{
	for (UParticleSystemComponent* const particles : mAlienOverClockingParticleEffects)
	{
		if (IsValid(particles))
		{
			particles->bAutoDestroy = true;
			particles->DeactivateSystem();
		}
	}
	mAlienOverClockingParticleEffects.Empty();
	if (!IsValid(mAlienOverClockingLayerSFXComponent))
	{
		return;
	}
	const UQPBuildableSparseDataObject* const data = GetBuildableSparseData();
	if (data && data->AlienOverClockingLayeredLoopingStopEvent)
	{
		mAlienOverClockingLayerSFXComponent->PostAkEvent(data->AlienOverClockingLayeredLoopingStopEvent);
	}
	else
	{
		mAlienOverClockingLayerSFXComponent->Stop();
		mAlienOverClockingLayerSFXComponent = nullptr;
	}
}
