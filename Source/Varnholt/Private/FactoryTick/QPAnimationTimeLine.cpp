#include "FactoryTick/QPAnimationTimeLine.h"

#include "AkAudioDevice.h"
#include "AkComponent.h"
#include "GameFramework/Actor.h"

void UQPAnimationTimeLineSFXEntry::Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep&) const
{
	if (!FAkAudioDevice::Get())
	{
		return;
	}
	TObjectPtr<UAkComponent>& sound = effects.mSpawnedAkSoundComponents.FindOrAdd(GetFName());
	if (!IsValid(sound.Get()))
	{
		// The component is reused for the next sound of this entry, and destroyed together with the owner of the mesh.
		sound = NewObject<UAkComponent>(mesh->GetOwner());
		sound->SetupAttachment(mesh);
		sound->RegisterComponent();
	}
	// Sets the location each time, because entries with the same name in other animations use the same component.
	sound->SetRelativeLocation(LocalTransform.GetLocation());
	sound->PostAkEvent(AudioEvent);
}

void UQPAnimationTimeLineVFXEntry::Fire(USceneComponent* mesh, FQPAnimationEffects&, const FQPSequenceStep&) const
{
	FQPAnimationEffects::SpawnParticles(PSSystem, mesh, LocalTransform);
}

FTransform UQPAnimationTimeLineAnimatedEntry::GetTransformAtTime(float time) const
{
	const FRotator rotation(RotationCurvesRoll.Eval(time), RotationCurvesYaw.Eval(time), RotationCurvesPitch.Eval(time));
	return FTransform(rotation, FVector(FloatCurvesX.Eval(time), FloatCurvesY.Eval(time), FloatCurvesZ.Eval(time)));
}

void UQPAnimationTimeLineAnimatedEntry::SetCurveInfoAtTime(float time, const FVector& location, const FRotator& rotation)
{
	FloatCurvesX.UpdateOrAddKey(time, float(location.X));
	FloatCurvesY.UpdateOrAddKey(time, float(location.Y));
	FloatCurvesZ.UpdateOrAddKey(time, float(location.Z));
	RotationCurvesRoll.UpdateOrAddKey(time, float(rotation.Pitch));
	RotationCurvesYaw.UpdateOrAddKey(time, float(rotation.Yaw));
	RotationCurvesPitch.UpdateOrAddKey(time, float(rotation.Roll));
}

void UQPAnimationTimeLineAnimatedEntry::ResampleCurve()
{
	constexpr float Tolerance = 0.5f;
	for (FRichCurve* const curve :
		{&FloatCurvesX, &FloatCurvesY, &FloatCurvesZ, &RotationCurvesRoll, &RotationCurvesYaw, &RotationCurvesPitch})
	{
		curve->RemoveRedundantKeys(Tolerance);
	}
}

void UQPAnimationTimeLineAnimatedVFXEntry::Fire(
	USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const
{
	effects.ShowParticles(GetFName(), PSSystem, mesh, GetTransformAtTime(step.Position));
}

void UQPAnimationTimeLineAnimatedVFXEntry::Deactivate(FQPAnimationEffects& effects) const
{
	effects.EndParticles(GetFName());
}
