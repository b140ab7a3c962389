#include "FactoryTick/QPAnimationNotifies.h"

#include "AkAudioDevice.h"
#include "AkComponent.h"
#include "AkGameplayStatics.h"
#include "Kismet/GameplayStatics.h"
#include "NiagaraFunctionLibrary.h"
#include "Particles/ParticleSystemComponent.h"

namespace
{
	/** Returns null if there is no such component, or if it was destroyed. */
	template <typename T>
	T* FindLiving(const TMap<FName, TObjectPtr<T>>& components, FName name)
	{
		const TObjectPtr<T>* const found = components.Find(name);
		return found && IsValid(found->Get()) ? found->Get() : nullptr;
	}

	template <typename T>
	void DestroyOne(TMap<FName, TObjectPtr<T>>& components, FName name)
	{
		if (T* const component = FindLiving(components, name))
		{
			component->DestroyComponent();
		}
		components.Remove(name);
	}

	void TellSpeed(UAkComponent* sound, const FString& parameter, float speed)
	{
		sound->SetRTPCValue(nullptr, FMath::Max(speed * 100.f, 1.f), 0, parameter);
	}
}

void FQPAnimationEffects::Stop()
{
	for (auto it = mSpawnedAkSoundComponents.CreateIterator(); it; ++it)
	{
		UAkComponent* const sound = it->Value.Get();
		if (IsValid(sound))
		{
			sound->Stop();
		}
		if (!IsValid(sound) || sound->bAutoDestroy)
		{
			// Otherwise, UQPAnimatedSFXNotify would not play the sound again in this loop.
			it.RemoveCurrent();
		}
	}
	for (const auto& particles : mSpawnedParticleEffects)
	{
		if (IsValid(particles.Value.Get()))
		{
			particles.Value->DestroyComponent();
		}
	}
	mSpawnedParticleEffects.Empty();
}

UParticleSystemComponent* FQPAnimationEffects::SpawnParticles(
	UParticleSystem* system, USceneComponent* mesh, const FTransform& place, bool goByThemselves)
{
	return UGameplayStatics::SpawnEmitterAttached(system, mesh, NAME_None, place.GetLocation(), place.GetRotation().Rotator(),
		place.GetScale3D(), EAttachLocation::KeepRelativeOffset, goByThemselves);
}

void FQPAnimationEffects::ShowParticles(FName notify, UParticleSystem* system, USceneComponent* mesh, const FTransform& place)
{
	if (UParticleSystemComponent* const playing = FindLiving(mSpawnedParticleEffects, notify))
	{
		if (!playing->IsActive())
		{
			playing->Activate(true);
		}
		playing->SetWorldTransform(place * mesh->GetComponentTransform());
	}
	else if (UParticleSystemComponent* const particles = SpawnParticles(system, mesh, place, false))
	{
		mSpawnedParticleEffects.Add(notify, particles);
	}
}

void FQPAnimationEffects::EndParticles(FName notify)
{
	DestroyOne(mSpawnedParticleEffects, notify);
}

void UQPNotifyBase::Update(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const
{
	if (!bEnabled)
	{
		return;
	}
	const bool isNear = MaximumDistance == 0 || (step.Distance >= MinimumDistance && step.Distance < MaximumDistance);
	const bool isDue =
		IsOneShot() ? step.HasPassed(NotifyTriggerTime) : step.Position > NotifyTriggerTime && step.Position <= EndTime;
	if (isNear && isDue)
	{
		Fire(mesh, effects, step);
	}
	else if (!IsOneShot())
	{
		Deactivate(effects);
	}
}

void UQPStaticSFXNotify::Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const
{
	const FVector location = (LocalTransform * mesh->GetComponentTransform()).GetLocation();
	const FAkAudioDevice* const device = FAkAudioDevice::Get();
	if (!device || !device->IsLocationAudible(AKEvent, location, mesh->GetWorld()))
	{
		return;
	}
	if (UAkComponent* const sound = UAkGameplayStatics::GetAkComponent(mesh))
	{
		sound->PostAkEvent(AKEvent);
		TellSpeed(sound, RTPCName, step.Speed);
		sound->SetWorldLocation(location);
		effects.mSpawnedAkSoundComponents.Add(GetFName(), sound);
	}
}

void UQPStaticVFXNotify::Fire(USceneComponent* mesh, FQPAnimationEffects&, const FQPSequenceStep&) const
{
	if (PSSystem)
	{
		FQPAnimationEffects::SpawnParticles(PSSystem, mesh, LocalTransform);
		return;
	}
	const FTransform place = LocalTransform * mesh->GetComponentTransform();
	UNiagaraFunctionLibrary::SpawnSystemAtLocation(
		mesh, NPSSystem, place.GetLocation(), place.GetRotation().Rotator(), place.GetScale3D());
}

FTransform UQPAnimatedNotifyBase::GetTransformAtTime(float time) const
{
	const FRotator rotation(RotationCurvesPitch.Eval(time), RotationCurvesYaw.Eval(time), RotationCurvesRoll.Eval(time));
	return FTransform(rotation, FVector(FloatCurvesX.Eval(time), FloatCurvesY.Eval(time), FloatCurvesZ.Eval(time)));
}

void UQPAnimatedSFXNotify::Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const
{
	const FTransform place = GetTransformAtTime(step.Position) * mesh->GetComponentTransform();
	if (UAkComponent* const playing = FindLiving(effects.mSpawnedAkSoundComponents, GetFName()))
	{
		playing->SetWorldTransform(place);
		return;
	}
	if (effects.mSpawnedAkSoundComponents.Contains(GetFName()) && !step.HasPassed(NotifyTriggerTime))
	{
		return; // The sound was shorter than the time until EndTime. It is played again in the next loop.
	}
	if (UAkComponent* const sound =
			UAkGameplayStatics::PostEventAtLocation(AKEvent, place.GetLocation(), FRotator::ZeroRotator, mesh))
	{
		TellSpeed(sound, RTPCName, step.Speed);
		effects.mSpawnedAkSoundComponents.Add(GetFName(), sound);
	}
}

void UQPAnimatedSFXNotify::Deactivate(FQPAnimationEffects& effects) const
{
	DestroyOne(effects.mSpawnedAkSoundComponents, GetFName());
}

void UQPAnimatedVFXNotify::Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const
{
	effects.ShowParticles(GetFName(), PSSystem, mesh, GetTransformAtTime(step.Position));
}

void UQPAnimatedVFXNotify::Deactivate(FQPAnimationEffects& effects) const
{
	effects.EndParticles(GetFName());
}
