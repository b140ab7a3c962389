#pragma once

#include "Curves/RichCurve.h"
#include "Math/Transform.h"
#include "UObject/Object.h"
#include "QPAnimationNotifies.generated.h"

class UAkAudioEvent;
class UAkComponent;
class UNiagaraSystem;
class UParticleSystem;
class UParticleSystemComponent;
class USceneComponent;

// The Blueprint class of a machine defines when sounds and effects are played. The mesh checks these times while a player is near
// (QPVertexAnimationNotifySubsystem.h).

/** Progress of an animation sequence since the last update. All times are in seconds of the animation, not of the world. */
struct FQPSequenceStep
{
	/** Returns true if the sequence has reached `time` in this step. */
	bool HasPassed(float time) const
	{
		// Returns how often the sequence has reached `time` in the first `played` seconds.
		const auto countUntil = [this, time](double played)
		{ return FMath::Max(FMath::CeilToDouble((played - time) / Length), 0.); };
		return time <= Length && countUntil(To) > countUntil(From);
	}

	// Beginning and end of this step, in seconds since the beginning of the first loop

	double From = 0;
	double To = 0;
	float Length = 1.f;
	/** Position in the current loop, in seconds. */
	float Position = 0.f;
	float Speed = 1.f;
	/** Distance to the viewer. */
	float Distance = 0.f;
};

/** A transform at a certain time of an animation sequence, set in Blueprint classes */
USTRUCT(BlueprintType)
struct VARNHOLT_API FVtxAnimEmitterTransformAtTime
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float Time = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FTransform Transform;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FVtxAnimEmitterTransformAtTimeArray
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FVtxAnimEmitterTransformAtTime> Data;
};

/** Active sounds and particles of a mesh, by the name of their notify. */
USTRUCT()
struct VARNHOLT_API FQPAnimationEffects
{
	GENERATED_BODY()

	/** Stops the sounds and destroys the particles. */
	void Stop();
	/** Starts particles that last until EndParticles is called, or moves them if they already exist. `place` is relative to the mesh. */
	void ShowParticles(FName notify, UParticleSystem* system, USceneComponent* mesh, const FTransform& place);
	void EndParticles(FName notify);
	static UParticleSystemComponent* SpawnParticles(
		UParticleSystem* system, USceneComponent* mesh, const FTransform& place, bool goByThemselves = true);

	UPROPERTY(Transient)
	TMap<FName, TObjectPtr<UAkComponent>> mSpawnedAkSoundComponents;
	UPROPERTY(Transient)
	TMap<FName, TObjectPtr<UParticleSystemComponent>> mSpawnedParticleEffects;
};

/** A sound or effect that plays at a certain time of an animation sequence. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPNotifyBase : public UObject
{
	GENERATED_BODY()
public:
	/** Starts, continues or ends the sound or effect, depending on the current time of the animation sequence. */
	void Update(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const;

	/** Returns true if the sound or effect is played once. Otherwise, it lasts from the trigger time to the end time. */
	virtual bool IsOneShot() const { return true; }
	virtual void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const {}
	virtual void Deactivate(FQPAnimationEffects& effects) const {}

	/** Minimum distance to the viewer at which the sound or effect is played. Ignored if MaximumDistance is 0. */
	UPROPERTY(EditAnywhere)
	float MinimumDistance = 0.f;
	/** Maximum distance to the viewer at which the sound or effect is played. 0 for no limit. */
	UPROPERTY(EditAnywhere)
	float MaximumDistance = 0.f;
	UPROPERTY(EditAnywhere)
	float NotifyTriggerTime = 0.f;
	UPROPERTY(EditAnywhere)
	float EndTime = -1.f;
	/** Label for designers in the editor. Not used by the code. */
	UPROPERTY(EditAnywhere)
	FName DebugName;
	UPROPERTY(EditAnywhere)
	bool bEnabled = true;
};

/** A sound or effect that is played once at a fixed location. */
UCLASS()
class VARNHOLT_API UQPStaticNotifyBase : public UQPNotifyBase
{
	GENERATED_BODY()
public:
	/** Relative to the mesh. */
	UPROPERTY(EditAnywhere)
	FTransform LocalTransform;
};

UCLASS()
class VARNHOLT_API UQPStaticSFXNotify : public UQPStaticNotifyBase
{
	GENERATED_BODY()
public:
	void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> AKEvent;
	/** Sound parameter for the speed of the machine, in percent. */
	UPROPERTY(EditAnywhere)
	FString RTPCName = TEXT("RTPC_Factory_OverclockRate");
};

UCLASS()
class VARNHOLT_API UQPStaticVFXNotify : public UQPStaticNotifyBase
{
	GENERATED_BODY()
public:
	void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> PSSystem;
	/** Used if PSSystem is not set. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UNiagaraSystem> NPSSystem;
};

/** A sound or effect that lasts for some time and moves with an animated part of a mesh. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimatedNotifyBase : public UQPNotifyBase
{
	GENERATED_BODY()
public:
	bool IsOneShot() const override { return false; }
	/** Relative to the mesh. */
	FTransform GetTransformAtTime(float time) const;

protected:
	UPROPERTY()
	FCompressedRichCurve FloatCurvesX;
	UPROPERTY()
	FCompressedRichCurve FloatCurvesY;
	UPROPERTY()
	FCompressedRichCurve FloatCurvesZ;
	UPROPERTY()
	FCompressedRichCurve RotationCurvesRoll;
	UPROPERTY()
	FCompressedRichCurve RotationCurvesYaw;
	UPROPERTY()
	FCompressedRichCurve RotationCurvesPitch;
};

UCLASS()
class VARNHOLT_API UQPAnimatedSFXNotify : public UQPAnimatedNotifyBase
{
	GENERATED_BODY()
public:
	void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const override;
	void Deactivate(FQPAnimationEffects& effects) const override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> AKEvent;
	UPROPERTY(EditAnywhere)
	FString RTPCName = TEXT("RTPC_Factory_OverclockRate");
};

UCLASS()
class VARNHOLT_API UQPAnimatedVFXNotify : public UQPAnimatedNotifyBase
{
	GENERATED_BODY()
public:
	void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const override;
	void Deactivate(FQPAnimationEffects& effects) const override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> PSSystem;
};
