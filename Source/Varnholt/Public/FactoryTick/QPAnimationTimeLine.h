#pragma once

#include "FactoryTick/QPAnimationNotifies.h"
#include "QPAnimationTimeLine.generated.h"

// Sounds and effects for machines that have all their animation sequences in one material (QPColoredVTXAnimMesh.h)

/** A sound or effect that plays at a certain time of an animation sequence, or for some time. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimationTimeLineEntryBase : public UQPNotifyBase
{
	GENERATED_BODY()
};

/** All sounds and effects of one animation sequence. */
UCLASS(EditInlineNew)
class VARNHOLT_API UQPAnimationTimeLineObject : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FName mSequenceName;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mNumFrames = 0;
	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UQPAnimationTimeLineEntryBase>> mTimelineData;
};

UCLASS()
class VARNHOLT_API UQPAnimationTimeLineSFXEntry : public UQPAnimationTimeLineEntryBase
{
	GENERATED_BODY()
public:
	void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UAkAudioEvent> AudioEvent;
	/** Relative to the mesh. */
	UPROPERTY(EditAnywhere)
	FTransform LocalTransform;
};

UCLASS()
class VARNHOLT_API UQPAnimationTimeLineVFXEntry : public UQPAnimationTimeLineEntryBase
{
	GENERATED_BODY()
public:
	void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> PSSystem;
	/** Relative to the mesh. */
	UPROPERTY(EditAnywhere)
	FTransform LocalTransform;
};

/** A sound or effect that lasts for some time, and moves with a part of the machine. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimationTimeLineAnimatedEntry : public UQPAnimationTimeLineEntryBase
{
	GENERATED_BODY()
public:
	bool IsOneShot() const override { return false; }
	/** Relative to the mesh. */
	FTransform GetTransformAtTime(float time) const;

	// Editing functions for designers

	void SetCurveInfoAtTime(float time, const FVector& location, const FRotator& rotation);
	/** Removes curve keys that have almost no effect on the shape of the curves. */
	void ResampleCurve();

protected:
	UPROPERTY()
	FRichCurve FloatCurvesX;
	UPROPERTY()
	FRichCurve FloatCurvesY;
	UPROPERTY()
	FRichCurve FloatCurvesZ;

	// The names of pitch and roll are swapped. They have to stay, because existing assets use them.

	UPROPERTY()
	FRichCurve RotationCurvesRoll;
	UPROPERTY()
	FRichCurve RotationCurvesYaw;
	UPROPERTY()
	FRichCurve RotationCurvesPitch;
};

UCLASS()
class VARNHOLT_API UQPAnimationTimeLineAnimatedVFXEntry : public UQPAnimationTimeLineAnimatedEntry
{
	GENERATED_BODY()
public:
	void Fire(USceneComponent* mesh, FQPAnimationEffects& effects, const FQPSequenceStep& step) const override;
	void Deactivate(FQPAnimationEffects& effects) const override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> PSSystem;
};
