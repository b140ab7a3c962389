#pragma once

#include "FactoryTick/QPAnimationNotifies.h"
#include "QPAnimationTimeLine.generated.h"

// What plays along the sequences of machines whose one material has them all (QPColoredVTXAnimMesh.h).

/** Something that plays at a moment of a sequence, or for a while. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimationTimeLineEntryBase : public UQPNotifyBase
{
	GENERATED_BODY()
};

/** All that plays along one sequence. */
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
	/** As the mesh sees it. */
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
	/** As the mesh sees it. */
	UPROPERTY(EditAnywhere)
	FTransform LocalTransform;
};

/** Lasts a while and goes along with a part of the machine. */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimationTimeLineAnimatedEntry : public UQPAnimationTimeLineEntryBase
{
	GENERATED_BODY()
public:
	bool IsOneShot() const override { return false; }
	/** As the mesh sees it. */
	FTransform GetTransformAtTime(float time) const;

	// For those who make the content.

	void SetCurveInfoAtTime(float time, const FVector& location, const FRotator& rotation);
	/** Leaves out keys that make no difference. */
	void ResampleCurve();

protected:
	UPROPERTY()
	FRichCurve FloatCurvesX;
	UPROPERTY()
	FRichCurve FloatCurvesY;
	UPROPERTY()
	FRichCurve FloatCurvesZ;

	// The names of pitch and roll have changed places; content has them so.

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
