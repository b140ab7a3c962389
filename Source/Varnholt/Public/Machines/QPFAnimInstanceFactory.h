#pragma once

#include "AkGameplayTypes.h"
#include "Animation/AnimInstance.h"
#include "Animation/AnimInstanceProxy.h"
#include "Character/QPAnimNotify_AutoAkEvent.h"
#include "QPFAnimInstanceFactory.generated.h"

/** What the animation of a machine knows of it. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FAnimInstanceProxyFactory : public FAnimInstanceProxy
{
	GENERATED_BODY()

	void Initialize(UAnimInstance* instance) override;
	void PreUpdate(UAnimInstance* instance, float deltaSeconds) override;
	void Update(float deltaSeconds) override;

	/** 0 for a machine that runs slower than normal, 1 for one that does not, and 2 for a faster one. */
	static int32 GetSpeedClass(float potential);

	UPROPERTY(Transient, BlueprintReadOnly)
	float mDeltaTime = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mProductionProgress = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float mProductionCycleTime = 0;
	/** 0 to 1, when the animation winds up and down. */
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
	/** For an animation that lasts as long as the default cycle. */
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
	/** See GetSpeedClass. */
	UPROPERTY(Transient, BlueprintReadOnly)
	int32 mCurrentPotential = 1;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mHasPower = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool mIsProducing = false;
	/** For the graph alone. */
	UPROPERTY(Transient, BlueprintReadWrite)
	bool mIsActivated = false;
	/** Since the last update. */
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

/** Animates a machine while it works. What sounds then is held while it stands still, and goes on from there. */
UCLASS()
class VARNHOLT_API UQPFAnimInstanceFactory : public UAnimInstance
{
	GENERATED_BODY()
public:
	/** Lets the mesh move or stand still, and its sounds with it. Harmless without a mesh. */
	static void EnableAnimationState(USkeletalMeshComponent* mesh, bool enable);

	void NativeUpdateAnimation(float deltaSeconds) override;
	/** Tells the machine's sounds how fast it is. Forced: at once, whether it works or not. */
	UFUNCTION(BlueprintCallable)
	virtual void UpdateSoundRTPC(float dt, bool force);

	/** For the notify that started it. Its former sound is forgotten. */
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
	/** The animation winds up and down instead of following the cycle. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseRampUp = false;
	UPROPERTY(EditDefaultsOnly)
	float mRampUpTime = 2;
	UPROPERTY(EditDefaultsOnly)
	float mRampDownTime = 2;
	/** Of the cycle that the animation was made for. */
	UPROPERTY(EditDefaultsOnly)
	float mDefaultCycleTime = 12;
	/** None: sounds do not hear of the machine's speed. */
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
