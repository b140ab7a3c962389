#pragma once

#include "Engine/TimerHandle.h"
#include "FactoryTick/QPAnimatedMachineMesh.h"
#include "QPVertexAnimatedMeshComponent.generated.h"

enum class EProductionStatus : uint8;

UENUM()
enum class EVTXAnimProductionStatus : uint8
{
	IS_UNKNOWN,
	IS_WINDINGUP,
	IS_PRODUCING,
	IS_WINDINGDOWN,
	IS_IDLE
};

/** One animation sequence. Its material moves the vertices of the mesh, so each sequence has its own material. */
USTRUCT()
struct VARNHOLT_API FVTXAnimationStateEntry
{
	GENERATED_BODY()

	/** Chance from 0 to 1 that this sequence is played after each run of the first one. Not used for the first sequence. */
	UPROPERTY(EditAnywhere)
	float chance = 1.f;
	/** Length of the animation sequence in seconds, at normal speed. */
	UPROPERTY(EditAnywhere)
	float AnimationLength = 1.f;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> AnimationMaterialInstance;
	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UQPNotifyBase>> mNotifiesCDO;
};

/** Animation sequences of a state. The first sequence is the usual one. */
USTRUCT()
struct VARNHOLT_API FVTXAnimationStates
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<FVTXAnimationStateEntry> mStateEntries;
};

/**
 * Moving machine parts that wind up, run and stop together with their machine. Each animation sequence has its own material.
 *
 * Speed and sequence only change at the end of a loop. If no player is near, the speed changes immediately.
 */
UCLASS()
class VARNHOLT_API UQPVertexAnimatedMeshComponent : public UQPAnimatedMachineMesh
{
	GENERATED_BODY()
public:
	UQPVertexAnimatedMeshComponent();
	void BeginPlay() override;

	EVTXAnimProductionStatus GetState() const { return mCurrentState; }

protected:
	float GetEffectInterval(float distanceRatio) const override;
	void OnLoopEnded() override;
	void ForEachNotify(TFunctionRef<void(const UQPNotifyBase*)> function) const override;

	UPROPERTY(EditDefaultsOnly)
	TMap<EVTXAnimProductionStatus, FVTXAnimationStates> mAnimationStateData;
	/** Index of the material's custom data for the start time of the animation. Below 0 if the material does not read it. */
	UPROPERTY(EditDefaultsOnly)
	int8 TimePrimitiveDataBindID = -1;
	/** Index of the material's custom data for the speed of the animation. Below 0 if the material does not read it. */
	UPROPERTY(EditDefaultsOnly)
	int8 TimeSpeedPrimitiveDataBindID = -1;
	/** True if other sequences sometimes replace the usual loop. */
	UPROPERTY(EditDefaultsOnly)
	bool bHasProducingAnimationVariations = false;

	// Values for Blueprint classes. This module does not read them.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool bAllowWindUpDownInterpolation = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mOverClockedAnimationSpeed = 2;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mUnderClockedAnimationSpeed = 0.5f;

private:
	void OnProductionStatusChanged(EProductionStatus status);
	void OnBuildingCurrentPotentialChanged(float potential);
	void StartState(EVTXAnimProductionStatus state, int32 variation = 0, float position = 0.f);
	void StartIdle();
	/** Called when a single sequence ends, and at the end of a loop if a new speed is pending. */
	void OnSequenceEnded();
	const FVTXAnimationStateEntry* FindEntry(EVTXAnimProductionStatus state, int32 variation) const;
	void TellMaterial(float time, float speed);

	EVTXAnimProductionStatus mCurrentState = EVTXAnimProductionStatus::IS_UNKNOWN;
	int32 mCurrentVariation = 0;
	/** Speed that is used when the next sequence or loop begins. */
	float mPendingAnimationSpeed = 1.f;
	FTimerHandle mStateTimerHandle;
};
