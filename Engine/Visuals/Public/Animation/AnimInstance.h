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
	/** Returns the length of the animation, in seconds. */
	MontageLength,
	/** Returns the time until the montage ends, in seconds. */
	Duration
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnMontageEndedMCDelegate, UAnimMontage*, Montage, bool, bInterrupted);

/**
 * Animation of a skeletal mesh component: the state of its graph, and its montages.
 *
 * The mesh is not deformed. Only time passes: positions advance, notifies fire and montages end. The outer is the component.
 */
UCLASS(Transient, Blueprintable, Within = SkeletalMeshComponent)
class ENGINE_API UAnimInstance : public UObject
{
	GENERATED_BODY()

public:
	USkeletalMeshComponent* GetSkelMeshComponent() const;
	USkeletalMeshComponent* GetOwningComponent() const { return GetSkelMeshComponent(); }
	AActor* GetOwningActor() const;
	/** Returns null if the mesh does not belong to a pawn. */
	APawn* TryGetPawnOwner() const;
	UWorld* GetWorld() const override;

	// Initialization and updates. Called by the component.

	void InitializeAnimation();
	/** Advances values, montages and notifies by one frame. Can also be called by other code. */
	void UpdateAnimation(float deltaSeconds, bool needsValidRootMotion = false, int32 updateFlag = 0);
	void UninitializeAnimation();
	virtual void NativeInitializeAnimation() {}
	virtual void NativeUpdateAnimation(float deltaSeconds) {}
	virtual void NativeUninitializeAnimation() {}
	UFUNCTION(BlueprintImplementableEvent)
	void BlueprintInitializeAnimation();
	UFUNCTION(BlueprintImplementableEvent)
	void BlueprintUpdateAnimation(float DeltaTimeX);

	// Montages. They use the world's time, whatever the mesh's tick options are.

	/** Returns 0 if the montage is null or belongs to another skeleton. */
	float Montage_Play(UAnimMontage* montage, float playRate = 1.f,
		EMontagePlayReturnType returnValueType = EMontagePlayReturnType::MontageLength, float startAt = 0.f,
		bool stopAllMontages = true);
	/** Stops a montage, or all montages if it is null. A stopped montage still blends out for the given time and only then has ended. */
	void Montage_Stop(float blendOutTime, const UAnimMontage* montage = nullptr);
	void StopAllMontages(float blendOut) { Montage_Stop(blendOut); }
	/** Returns true if the montage plays and is not blending out. Null means any montage. */
	bool Montage_IsPlaying(const UAnimMontage* montage) const;
	/** Returns true while any montage plays or blends out. */
	bool IsAnyMontagePlaying() const { return !MontageInstances.IsEmpty(); }
	float Montage_GetPosition(const UAnimMontage* montage) const;
	float Montage_GetPlayRate(const UAnimMontage* montage) const;
	void Montage_SetPlayRate(const UAnimMontage* montage, float playRate);
	/** Null means any montage. */
	FAnimMontageInstance* GetActiveInstanceForMontage(const UAnimMontage* montage) const;

	UPROPERTY(BlueprintAssignable)
	FOnMontageEndedMCDelegate OnMontageEnded;

	/** Fires the notifies of an animation between two times. */
	void TriggerNotifies(UAnimSequenceBase* animation, float from, float to);
	/** A notify state that has begun and not ended. */
	struct FActiveNotifyState
	{
		FAnimNotifyEvent Event;
		TObjectPtr<UAnimSequenceBase> Animation;
	};
	/** Ends the notify states of an animation or of a notify. Null means all. */
	void EndNotifyStates(const UAnimSequenceBase* animation = nullptr, const UAnimNotifyState* notify = nullptr);

	void BeginDestroy() override;
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

protected:
	/**
	 * Returns the data for the animation graph. Subclasses that have it as a member return that, and override DestroyAnimInstanceProxy to
	 * do nothing.
	 */
	virtual FAnimInstanceProxy* CreateAnimInstanceProxy();
	virtual void DestroyAnimInstanceProxy(FAnimInstanceProxy* proxy);

private:
	void ReleaseProxy();
	/**
	 * Returns a copy of the list in order of start, because montages may start and end during a loop. Uses inline memory, because hundreds
	 * of meshes do this in each frame.
	 */
	TArray<FAnimMontageInstance*, TInlineAllocator<4>> GetMontageInstances() const;
	void AdvanceMontages(float deltaSeconds);
	/** Returns false if the montage has ended. */
	bool IsCurrent(const FAnimMontageInstance* instance) const;
	/** Ends a montage and destroys its instance. */
	void EndMontage(const FAnimMontageInstance* instance, bool interrupted);
	void TickNotifyStates(float deltaSeconds);

	FAnimInstanceProxy* Proxy = nullptr;
	TArray<TUniquePtr<FAnimMontageInstance>> MontageInstances;
	TArray<FActiveNotifyState> ActiveAnimNotifyState;
};
