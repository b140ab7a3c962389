#pragma once

#include "Animation/AnimMontage.h"
#include "Animation/AnimTypes.h"
#include "Templates/SubclassOf.h"
#include "UObject/ScriptDelegates.h"
#include "AnimInstance.generated.h"

class AActor;
class APawn;
class UAnimationAsset;
class USkeletalMeshComponent;
struct FAnimInstanceProxy;

UENUM()
enum class EMontagePlayReturnType : uint8
{
	/** Seconds of the animation. */
	MontageLength,
	/** Seconds until it ends. */
	Duration
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnMontageEndedMCDelegate, UAnimMontage*, Montage, bool, bInterrupted);

/**
 * The animation of one skeletal mesh component: its graph's values, and the montages that play over it.
 *
 * Nothing bends the mesh. What runs is time: positions advance, notifies fire, montages end. Lies below its component.
 */
UCLASS(Transient, Blueprintable, Within = SkeletalMeshComponent)
class ENGINE_API UAnimInstance : public UObject
{
	GENERATED_BODY()

public:
	USkeletalMeshComponent* GetSkelMeshComponent() const;
	USkeletalMeshComponent* GetOwningComponent() const { return GetSkelMeshComponent(); }
	AActor* GetOwningActor() const;
	/** Null when the mesh does not belong to a pawn. */
	APawn* TryGetPawnOwner() const;
	UWorld* GetWorld() const override;

	// Life. The component calls these.

	void InitializeAnimation();
	/** One frame's step, whole: values, montages, notifies. Also by hand, outside the frame. */
	void UpdateAnimation(float deltaSeconds, bool needsValidRootMotion = false, int32 updateFlag = 0);
	void UninitializeAnimation();
	virtual void NativeInitializeAnimation() {}
	virtual void NativeUpdateAnimation(float deltaSeconds) {}
	virtual void NativeUninitializeAnimation() {}
	UFUNCTION(BlueprintImplementableEvent)
	void BlueprintInitializeAnimation();
	UFUNCTION(BlueprintImplementableEvent)
	void BlueprintUpdateAnimation(float DeltaTimeX);

	// Montages, in the world's time whatever the mesh's tick options say.

	/** 0 when there is none, or when it was made for another skeleton. */
	float Montage_Play(UAnimMontage* montage, float playRate = 1.f,
		EMontagePlayReturnType returnValueType = EMontagePlayReturnType::MontageLength, float startAt = 0.f,
		bool stopAllMontages = true);
	/** Null stops all. They still play on, less and less, for the blend time; only then they have ended. */
	void Montage_Stop(float blendOutTime, const UAnimMontage* montage = nullptr);
	void StopAllMontages(float blendOut) { Montage_Stop(blendOut); }
	/** Null asks for any. Not for one that is blending out. */
	bool Montage_IsPlaying(const UAnimMontage* montage) const;
	/** Also one that is blending out. */
	bool IsAnyMontagePlaying() const { return !MontageInstances.IsEmpty(); }
	float Montage_GetPosition(const UAnimMontage* montage) const;
	float Montage_GetPlayRate(const UAnimMontage* montage) const;
	void Montage_SetPlayRate(const UAnimMontage* montage, float playRate);
	/** Null asks for any. */
	FAnimMontageInstance* GetActiveInstanceForMontage(const UAnimMontage* montage) const;

	UPROPERTY(BlueprintAssignable)
	FOnMontageEndedMCDelegate OnMontageEnded;

	// Notifies.

	/** Fires those of a stretch of an animation. */
	void TriggerNotifies(UAnimSequenceBase* animation, float from, float to);
	/** A notify state that has begun and not ended. */
	struct FActiveNotifyState
	{
		FAnimNotifyEvent Event;
		TObjectPtr<UAnimSequenceBase> Animation;
	};
	/** Null stands for all. */
	void EndNotifyStates(const UAnimSequenceBase* animation = nullptr, const UAnimNotifyState* notify = nullptr);

	void BeginDestroy() override;
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

protected:
	/** Classes that have a member for it return that and leave the other one empty. */
	virtual FAnimInstanceProxy* CreateAnimInstanceProxy();
	virtual void DestroyAnimInstanceProxy(FAnimInstanceProxy* proxy);

private:
	void ReleaseProxy();
	/** In the order in which they began. To walk over while others come and go; hundreds of bodies do so in each frame. */
	TArray<FAnimMontageInstance*, TInlineAllocator<4>> GetMontageInstances() const;
	void AdvanceMontages(float deltaSeconds);
	/** False once it has ended. */
	bool IsCurrent(const FAnimMontageInstance* instance) const;
	/** The instance is gone after this. */
	void EndMontage(const FAnimMontageInstance* instance, bool interrupted);
	void TickNotifyStates(float deltaSeconds);

	FAnimInstanceProxy* Proxy = nullptr;
	TArray<TUniquePtr<FAnimMontageInstance>> MontageInstances;
	TArray<FActiveNotifyState> ActiveAnimNotifyState;
};
