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
	/** Montage_Play returns the length of the montage at normal speed, in seconds. */
	MontageLength,
	/** Montage_Play returns the time until the montage ends at the given play rate, in seconds. */
	Duration
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnMontageEndedMCDelegate, UAnimMontage*, Montage, bool, bInterrupted);

/**
 * Plays the animation graph and the montages of a skeletal mesh component, which is the outer object.
 *
 * This engine layer draws nothing, so the mesh is not deformed. But animations advance, send their notifies and end as usual.
 */
UCLASS(Transient, Blueprintable, Within = SkeletalMeshComponent)
class ENGINE_API UAnimInstance : public UObject
{
	GENERATED_BODY()

public:
	USkeletalMeshComponent* GetSkelMeshComponent() const;
	USkeletalMeshComponent* GetOwningComponent() const { return GetSkelMeshComponent(); }
	AActor* GetOwningActor() const;
	/** Returns the pawn that owns the mesh component. Null if the owner is not a pawn. */
	APawn* TryGetPawnOwner() const;
	UWorld* GetWorld() const override;

	// Initialization and updates, called by the mesh component

	void InitializeAnimation();
	/** Advances the animation graph and the montages by deltaSeconds. */
	void UpdateAnimation(float deltaSeconds, bool needsValidRootMotion = false, int32 updateFlag = 0);
	void UninitializeAnimation();
	virtual void NativeInitializeAnimation() {}
	virtual void NativeUpdateAnimation(float deltaSeconds) {}
	virtual void NativeUninitializeAnimation() {}
	UFUNCTION(BlueprintImplementableEvent)
	void BlueprintInitializeAnimation();
	UFUNCTION(BlueprintImplementableEvent)
	void BlueprintUpdateAnimation(float DeltaTimeX);

	// Montages. They advance with the world time, even if the mesh does not update its bones because it is not visible.

	/** Plays a montage and returns its length in seconds. Returns 0 if it is null, empty or for another skeleton. */
	float Montage_Play(UAnimMontage* montage, float playRate = 1.f,
		EMontagePlayReturnType returnValueType = EMontagePlayReturnType::MontageLength, float startAt = 0.f,
		bool stopAllMontages = true);
	/** Blends out a montage for the given number of seconds, then ends it. Null means all montages. */
	void Montage_Stop(float blendOutTime, const UAnimMontage* montage = nullptr);
	void StopAllMontages(float blendOut) { Montage_Stop(blendOut); }
	/** Returns true if the montage is playing and not blending out. Null means any montage. */
	bool Montage_IsPlaying(const UAnimMontage* montage) const;
	/** Returns true if there is any montage, even if it is paused or blends out. */
	bool IsAnyMontagePlaying() const { return !MontageInstances.IsEmpty(); }
	float Montage_GetPosition(const UAnimMontage* montage) const;
	float Montage_GetPlayRate(const UAnimMontage* montage) const;
	void Montage_SetPlayRate(const UAnimMontage* montage, float playRate);
	/** Returns the state of a montage, or of any montage if `montage` is null. Null if it is not playing or is blending out. */
	FAnimMontageInstance* GetActiveInstanceForMontage(const UAnimMontage* montage) const;

	UPROPERTY(BlueprintAssignable)
	FOnMontageEndedMCDelegate OnMontageEnded;

	/** Fires all notifies that the animation contains between two positions, given in seconds. */
	void TriggerNotifies(UAnimSequenceBase* animation, float from, float to);
	/** Notify state that has begun, but has not ended yet. */
	struct FActiveNotifyState
	{
		FAnimNotifyEvent Event;
		TObjectPtr<UAnimSequenceBase> Animation;
	};
	/** Ends the active notify states of this animation and this notify. Null matches all. */
	void EndNotifyStates(const UAnimSequenceBase* animation = nullptr, const UAnimNotifyState* notify = nullptr);

	void BeginDestroy() override;
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

protected:
	/** Creates the data for the animation graph. If the result was not created with `new`, override DestroyAnimInstanceProxy, too. */
	virtual FAnimInstanceProxy* CreateAnimInstanceProxy();
	virtual void DestroyAnimInstanceProxy(FAnimInstanceProxy* proxy);

private:
	void ReleaseProxy();
	/** Returns a copy of the montage list, sorted by start time. Loops need a copy, because montages may start and end meanwhile. */
	TArray<FAnimMontageInstance*, TInlineAllocator<4>> GetMontageInstances() const;
	void AdvanceMontages(float deltaSeconds);
	/** Returns true if the montage has not ended yet. */
	bool IsCurrent(const FAnimMontageInstance* instance) const;
	/** Removes the montage from the list and notifies listeners. Destroys the instance. */
	void EndMontage(const FAnimMontageInstance* instance, bool interrupted);
	void TickNotifyStates(float deltaSeconds);

	FAnimInstanceProxy* Proxy = nullptr;
	TArray<TUniquePtr<FAnimMontageInstance>> MontageInstances;
	TArray<FActiveNotifyState> ActiveAnimNotifyState;
};
