#pragma once

#include "AkGameplayTypes.h"
#include "Animation/AnimInstance.h"
#include "Animation/AnimInstanceProxy.h"
#include "Character/QPAnimNotify_AutoAkEvent.h"
#include "QPFAnimInstanceFactory.generated.h"

/** State of a machine for its animation graph. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FAnimInstanceProxyFactory : public FAnimInstanceProxy
{
	GENERATED_BODY()

	void Initialize(UAnimInstance* instance) override;
	void PreUpdate(UAnimInstance* instance, float deltaSeconds) override;
	void Update(float deltaSeconds) override;

	/** Returns 0 for a machine that is slower than normal, 1 at normal speed, and 2 for a faster one. */
	static int32 GetSpeedClass(float potential);

	UPROPERTY(Transient, BlueprintReadOnly)
	float mDeltaTime = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mProductionProgress = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mProductionCycleTime = 0;
	/** Play rate, from 0 to 1, of animations that start and stop gradually. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mAnimPlayRate = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mRampUpTime = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mTimeNotProducing = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mRampDownTime = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mLastProductionProgress = 0;
	/** Play rate at which the animation lasts exactly as long as a production cycle. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float mRecipePlayRate = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mCycleTime = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mDefaultCycleTime = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mStartFrame = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mLoadPercentage = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mHasFuel = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mIsFuelGeneratorOnlineFloat = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mHasPowerFloat = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mIsProducingFloat = 0;
	/** 0 if the machine is slower than normal, 1 at normal speed, 2 if it is faster (see GetSpeedClass). */
	UPROPERTY(Transient, BlueprintReadOnly)
	int32 mCurrentPotential = 1;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mHasPower = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mIsProducing = false;
	/** Used only by the animation graph. */
	UPROPERTY(Transient, BlueprintReadWrite)
	bool mIsActivated = false;
	/** True if a cycle has ended since the last update. */
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mCycleComplete = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mUseRampUp = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mIsGenerator = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mIsFuelGeneratorOnline = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mIsShutDown = false;
};

/** Animates a machine while it works. Its sounds pause when it stops, and later continue from the same point. */
UCLASS()
class VARNHOLT_API UQPFAnimInstanceFactory : public UAnimInstance
{
	GENERATED_BODY()
public:
	/** Starts or pauses the animation and its sounds. The mesh may be null. */
	static void EnableAnimationState(USkeletalMeshComponent* mesh, bool enable);

	void NativeUpdateAnimation(float deltaSeconds) override;
	/**
	 * Updates the sound parameter for the machine's speed, every mSoundSpeedRTPCInterval seconds while producing. If `force` is true,
	 * immediately.
	 */
	UFUNCTION(BlueprintCallable)
	virtual void UpdateSoundRTPC(float dt, bool force);

	/** Stores the sound that an animation notify has started. Replaces the previous sound of the same notify. */
	void RegisterPlayingAudioEvent(UQPAnimNotify_AutoAkEvent* notify, const FPlayingAudioEventInfo& info);
	UFUNCTION()
	void AudioEventCallback(EAkCallbackType type, UAkCallbackInfo* info);

	bool UsesRampUp() const { return mUseRampUp; }
	float GetRampUpTime() const { return mRampUpTime; }
	float GetRampDownTime() const { return mRampDownTime; }
	float GetDefaultCycleTime() const { return mDefaultCycleTime; }
	bool IsGenerator() const { return mIsGenerator; }

protected:
	FAnimInstanceProxy* CreateAnimInstanceProxy() override { return &mProxy; }
	void DestroyAnimInstanceProxy(FAnimInstanceProxy* proxy) override {}

	UPROPERTY(Transient, BlueprintReadOnly)
	FAnimInstanceProxyFactory mProxy;
	/** If true, the animation speeds up and slows down gradually. If false, its speed matches the production cycle. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseRampUp = false;
	UPROPERTY(EditDefaultsOnly)
	float mRampUpTime = 2;
	UPROPERTY(EditDefaultsOnly)
	float mRampDownTime = 2;
	/** Cycle time that the animation was made for, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mDefaultCycleTime = 12;
	/** Name of the sound parameter for the machine's speed. None if the sound does not depend on it. */
	UPROPERTY(EditDefaultsOnly)
	FName mSoundSpeedRTPC;
	UPROPERTY(EditDefaultsOnly)
	float mSoundSpeedRTPCInterval = 0.5f;
	UPROPERTY(EditDefaultsOnly)
	bool mIsGenerator = false;
	UPROPERTY(EditDefaultsOnly)
	float mSoundSpeedRTPCMinValue = 25;
	UPROPERTY(EditDefaultsOnly)
	float mSoundSpeedRTPCMaxValue = 400;

private:
	void HoldSounds();
	void ResumeSounds(USkeletalMeshComponent* mesh);

	float mSoundSpeedAccumulator = 0;
	float mRTPCValue = 0;
	UPROPERTY(Transient)
	TMap<TObjectPtr<UQPAnimNotify_AutoAkEvent>, FPlayingAudioEventInfo> mPlayingAudioEvents;
};
