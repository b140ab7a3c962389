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

/** One sequence, and the material that plays it. */
USTRUCT()
struct VARNHOLT_API FVTXAnimationStateEntry
{
	GENERATED_BODY()

	/** That it takes the place of the usual loop, from 0 to 1. Not for the first of a state. */
	UPROPERTY(EditAnywhere)
	float chance = 1.f;
	/** Seconds at normal speed. */
	UPROPERTY(EditAnywhere)
	float AnimationLength = 1.f;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> AnimationMaterialInstance;
	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UQPNotifyBase>> mNotifiesCDO;
};

/** The usual sequence of a state comes first. */
USTRUCT()
struct VARNHOLT_API FVTXAnimationStates
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<FVTXAnimationStateEntry> mStateEntries;
};

/**
 * Moving parts that wind up, run, change their speed and stop as their machine does. Each sequence is a material of its own.
 *
 * Speeds and variations change when a loop ends, so that nothing jumps; out of sight they change at once.
 */
UCLASS()
class VARNHOLT_API UQPVertexAnimatedMeshComponent : public UQPAnimatedMachineMesh
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	EVTXAnimProductionStatus GetState() const { return mCurrentState; }

protected:
	float GetEffectInterval(float distanceRatio) const override;
	void OnLoopEnded() override;
	void ForEachNotify(TFunctionRef<void(const UQPNotifyBase*)> function) const override;

	UPROPERTY(EditDefaultsOnly)
	TMap<EVTXAnimProductionStatus, FVTXAnimationStates> mAnimationStateData;
	/** Where the material reads the time and the speed; below 0 it reads none. */
	UPROPERTY(EditDefaultsOnly)
	int8 TimePrimitiveDataBindID = -1;
	UPROPERTY(EditDefaultsOnly)
	int8 TimeSpeedPrimitiveDataBindID = -1;
	/** Another sequence takes the place of a loop now and then. */
	UPROPERTY(EditDefaultsOnly)
	bool bHasProducingAnimationVariations = false;

	// For content to set and to read: the speeds themselves are fixed.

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
	/** A sequence that is played once is over, or a new speed was waiting for the end of the loop. */
	void OnSequenceEnded();
	const FVTXAnimationStateEntry* FindEntry(EVTXAnimProductionStatus state, int32 variation) const;
	void TellMaterial(float time, float speed);

	EVTXAnimProductionStatus mCurrentState = EVTXAnimProductionStatus::IS_UNKNOWN;
	int32 mCurrentVariation = 0;
	/** From the next sequence on. */
	float mPendingAnimationSpeed = 1.f;
	FTimerHandle mStateTimerHandle;
};
