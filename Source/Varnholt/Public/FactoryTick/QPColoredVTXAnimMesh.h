#pragma once

#include "Engine/TimerHandle.h"
#include "FactoryTick/QPAnimatedMachineMesh.h"
#include "FactoryTick/QPAnimationTimeLine.h"
#include "QPColoredVTXAnimMesh.generated.h"

enum class EProductionStatus : uint8;

/**
 * Moving machine parts with a single material for all animation sequences. The material gets the number of the current sequence and its
 * start time.
 *
 * The sequences for starting and stopping the machine are only played if a player is near.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPColoredVTXAnimMeshInterface : public UQPAnimatedMachineMesh
{
	GENERATED_BODY()
public:
	/** States of the machine that the material can show. */
	enum class EVTXAnimState : uint8
	{
		Production,
		Startup,
		Shutdown,
		Stopped
	};

	void BeginPlay() override;
	EVTXAnimState GetState() const { return mCurrentAnimState; }

protected:
	float GetEffectInterval(float distanceRatio) const override;
	void ForEachNotify(TFunctionRef<void(const UQPNotifyBase*)> function) const override;

	UPROPERTY(EditDefaultsOnly)
	bool bHasStartupAnimation = false;
	UPROPERTY(EditDefaultsOnly)
	bool bHasEndAnimation = false;
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mDefaultStartupAnimDuration = 0.f;
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mDefaultStopAnimDuration = 0.f;

	// Indices of the custom data that the material reads

	UPROPERTY(EditDefaultsOnly)
	int32 mTimeOffsetPrimitiveID = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mProductionStateID = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mCurrentPotentialID = 0;

	// Only read by Blueprint classes

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mDefaultProductionAnimDuration = 1;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	int32 mProductionAnimationDurationID = 0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	int32 mStartAnimationDurationID = 0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	int32 mStopAnimationDurationID = 0;

	// Sounds, effects and lengths (in seconds) of the animation sequences. The sequence IDs are indices in these arrays.

	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPAnimationTimeLineObject>> mAnimationTimelineDataCDO;
	UPROPERTY(EditDefaultsOnly)
	TArray<float> SequenceLengths;
	UPROPERTY(EditDefaultsOnly)
	int32 mProductionSequenceID = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mStartupSequenceID = 1;
	UPROPERTY(EditDefaultsOnly)
	int32 mShutdownSequenceID = 1;
	UPROPERTY(EditDefaultsOnly)
	float mMinimumRangeForStartupAnimation = 20'000.f;

private:
	void OnProductionStateChanged(EProductionStatus status);
	void OnCurrentPotentialChanged(float potential);
	bool IsPlayerNear() const;
	void PlayOnce(EVTXAnimState state, int32 sequence, float duration);
	void OnPlayedOnce();
	void StartProductionAnimation();
	void StopAnimation();
	void TellMaterial(EVTXAnimState state, float timeOffset);

	EVTXAnimState mCurrentAnimState = EVTXAnimState::Production;
	EProductionStatus mCurrentProductionStatus{};
	int32 mCurrentSequence = INDEX_NONE;
	FTimerHandle mSequenceTimerHandle;
};

/** Moving parts without sounds and effects. */
UCLASS()
class VARNHOLT_API UQPColoredVTXAnimMeshSimple : public UQPColoredVTXAnimMeshInterface
{
	GENERATED_BODY()
public:
	UQPColoredVTXAnimMeshSimple() { mSignificanceRange = 0.f; }
};

UCLASS()
class VARNHOLT_API UQPColoredVTXAnimMesh : public UQPColoredVTXAnimMeshInterface
{
	GENERATED_BODY()
public:
	UQPColoredVTXAnimMesh()
	{
		mSignificanceRange = 5000.f;
		mMaxDrawRangeCable = 0.f;
		mProductionStateID = 22;
	}
};
