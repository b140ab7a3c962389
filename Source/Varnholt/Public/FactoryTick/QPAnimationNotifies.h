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

// Machines are animated by their materials: there is no skeleton whose animation could play sounds and effects. So their content says
// what plays when, and the mesh asks it now and then while somebody is near (QPVertexAnimationNotifySubsystem.h).

/** How far a sequence has come since the last time. In seconds of the sequence, not of the world. */
struct FQPSequenceStep
{
	/** Whether it has come past that moment: once in each loop, its very beginning included. */
	bool HasPassed(float time) const
	{
		// Steps meet exactly, so none counts what the one before did, and nothing falls between them.
		const auto countUntil = [this, time](double played)
		{ return FMath::Max(FMath::CeilToDouble((played - time) / Length), 0.); };
		return time <= Length && countUntil(To) > countUntil(From);
	}

	// Since the sequence began, over all its loops.

	double From = 0;
	double To = 0;
	float Length = 1.f;
	/** In the present loop. */
	float Position = 0.f;
	float Speed = 1.f;
	/** To whoever sees it. */
	float Distance = 0.f;
};

/** Where something is at a moment of a sequence. For content. */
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

/** What plays at a mesh, by the name of its notify. */
USTRUCT()
struct VARNHOLT_API FQPAnimationEffects
{
	GENERATED_BODY()

	/** Sounds end, particles go at once. */
	void Stop();
	/** Particles that last until they are ended. Those that are there already only move. The place is as the mesh sees it. */
	void ShowParticles(FName notify, UParticleSystem* system, USceneComponent* mesh, const FTransform& place);
	void EndParticles(FName notify);
	static UParticleSystemComponent* SpawnParticles(
		UParticleSystem* system, USceneComponent* mesh, const FTransform& place, bool goByThemselves = true);

	UPROPERTY(Transient)
	TMap<FName, TObjectPtr<UAkComponent>> mSpawnedAkSoundComponents;
	UPROPERTY(Transient)
	TMap<FName, TObjectPtr<UParticleSystemComponent>> mSpawnedParticleEffects;
};

/** Something that plays at a moment of a sequence. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPNotifyBase : public UObject
{
	GENERATED_BODY()
public:
	/** Plays, goes on, or ends, as the step has it. */
	void Update(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const;

	/** Else it lasts from the trigger time to the end time. */
	virtual bool IsOneShot() const { return true; }
	virtual void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const {}
	virtual void Deactivate(FQPAnimationEffects& effects) const {}

	/** It plays only for those at least so far away, and nearer than the maximum. */
	UPROPERTY(EditAnywhere)
	float MinimumDistance = 0.f;
	/** 0 = at any distance. */
	UPROPERTY(EditAnywhere)
	float MaximumDistance = 0.f;
	UPROPERTY(EditAnywhere)
	float NotifyTriggerTime = 0.f;
	UPROPERTY(EditAnywhere)
	float EndTime = -1.f;
	/** For those who make the content. */
	UPROPERTY(EditAnywhere)
	FName DebugName;
	UPROPERTY(EditAnywhere)
	bool bEnabled = true;
};

/** Plays once at a fixed place. */
UCLASS()
class VARNHOLT_API UQPStaticNotifyBase : public UQPNotifyBase
{
	GENERATED_BODY()
public:
	/** As the mesh sees it. */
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
	/** What hears how fast the machine runs, in percent. */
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
	/** Instead of that. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UNiagaraSystem> NPSSystem;
};

/** Lasts a while and goes along with a part of the machine. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimatedNotifyBase : public UQPNotifyBase
{
	GENERATED_BODY()
public:
	bool IsOneShot() const override { return false; }
	/** As the mesh sees it. */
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
