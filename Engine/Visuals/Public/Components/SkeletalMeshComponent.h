#pragma once

#include "Components/SkinnedMeshComponent.h"
#include "Templates/SubclassOf.h"
#include "SkeletalMeshComponent.generated.h"

class UAnimInstance;
class UAnimSingleNodeInstance;
class UAnimationAsset;

UENUM()
namespace EAnimationMode
{
	enum Type : int
	{
		/** Uses an animation class. */
		AnimationBlueprint,
		/** Plays a single animation. */
		AnimationSingleNode,
		AnimationCustomMode
	};
}

/** A mesh with bones, which can be animated or simulated as a ragdoll. */
UCLASS()
class ENGINE_API USkeletalMeshComponent : public USkinnedMeshComponent
{
	GENERATED_BODY()

public:
	explicit USkeletalMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Sets the mesh and restarts the animation. The mesh may be null. */
	virtual void SetSkeletalMesh(USkeletalMesh* mesh, bool reinitPose = true);

	/** Sets the animation class. If the component is registered, creates an instance at once. Null removes the current instance. */
	void SetAnimInstanceClass(UClass* type);
	UClass* GetAnimClass() const;
	/** Returns null without an animation class, and before registration. */
	UAnimInstance* GetAnimInstance() const { return AnimScriptInstance; }
	/** Creates the animation instance again. */
	virtual bool InitAnim(bool forceReinit);

	void SetAnimationMode(EAnimationMode::Type mode);
	void PlayAnimation(UAnimationAsset* animation, bool looping);
	void SetAnimation(UAnimationAsset* animation);
	void Play(bool looping);
	void Stop();
	bool IsPlaying() const;
	void SetPosition(float seconds, bool fireNotifies = true);
	float GetPosition() const;
	void SetPlayRate(float rate);
	float GetPlayRate() const;
	/** Returns null if an animation class is used. */
	UAnimSingleNodeInstance* GetSingleNodeInstance() const;

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	void OnComponentDestroyed(bool destroyingHierarchy) override;

	/** True if animations are paused, including montages. */
	UPROPERTY()
	uint8 bPauseAnims : 1 = false;
	UPROPERTY()
	TSubclassOf<UAnimInstance> AnimClass;

	// Bodies (SkeletalMeshBodies.cpp in Engine/Physics). There is one for each bone in the physics asset.

	FBodyInstance* GetBodyInstance(FName bone = NAME_None, bool getWelded = true, int32 index = INDEX_NONE) const override;
	/** With weight 1, bones and sockets follow the bodies. */
	void SetPhysicsBlendWeight(float weight);
	void SetEnablePhysicsBlending(bool blend);

	/** Returns the shapes of all bones, for moves and overlaps of the whole mesh. */
	TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const override { return WholeGeometry; }

	TArray<FBodyInstance*> Bodies;

protected:
	void OnRegister() override;
	void CreateBodies() override;
	void DestroyBodies() override;
	void MoveBodies() override;
	void GetBodies(TArray<int32>& outBodies) const override;
	FTransform GetTransformFromBodies() const override;
	void MoveSingleBody(FBodyInstance& body, const FTransform& transform) override;
	FTransform GetBoneInComponent(int32 index) const override;

private:
	void ClearAnimScriptInstance();
	/** Returns the bone's world transform without the effect of its body. */
	FTransform GetAnimatedBone(int32 bone) const;

	TSharedPtr<const FCollisionGeometry> WholeGeometry;
	float PhysicsBlendWeight = 0.f;

	UPROPERTY(Transient)
	TObjectPtr<UAnimInstance> AnimScriptInstance;
	UPROPERTY()
	TEnumAsByte<EAnimationMode::Type> AnimationMode = EAnimationMode::AnimationBlueprint;
};
