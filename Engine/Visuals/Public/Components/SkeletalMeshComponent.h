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
		/** Creates an object of an animation class, which controls the animations. */
		AnimationBlueprint,
		/** Plays a single animation asset. */
		AnimationSingleNode,
		AnimationCustomMode
	};
}

/** Mesh with bones. The bones can be moved by animations or by the physics simulation (ragdoll). */
UCLASS()
class ENGINE_API USkeletalMeshComponent : public USkinnedMeshComponent
{
	GENERATED_BODY()

public:
	explicit USkeletalMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Sets the mesh, which may be null, and restarts the animation. */
	virtual void SetSkeletalMesh(USkeletalMesh* mesh, bool reinitPose = true);

	/** Sets the class of the animation instance. A registered component creates it immediately. Null only removes the current instance. */
	void SetAnimInstanceClass(UClass* type);
	UClass* GetAnimClass() const;
	/** Returns the current animation instance. Null if the component is not registered yet or has no animation class. */
	UAnimInstance* GetAnimInstance() const { return AnimScriptInstance; }
	/** Creates the animation instance if there is none of the right class yet. With forceReinit, replaces an existing instance, too. */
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
	/** Returns the object that plays a single animation asset. Null if the component uses an animation class instead. */
	UAnimSingleNodeInstance* GetSingleNodeInstance() const;

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	void OnComponentDestroyed(bool destroyingHierarchy) override;

	/** True if all animations of the mesh are paused, including montages. */
	UPROPERTY()
	uint8 bPauseAnims : 1 = false;
	UPROPERTY()
	TSubclassOf<UAnimInstance> AnimClass;

	// Physics bodies (implemented in SkeletalMeshBodies.cpp in Engine/Physics). Each bone that is part of the physics asset has one body.

	FBodyInstance* GetBodyInstance(FName bone = NAME_None, bool getWelded = true, int32 index = INDEX_NONE) const override;
	/** If the weight is at least 1, bones and sockets follow their physics bodies. If it is lower, they do not. */
	void SetPhysicsBlendWeight(float weight);
	void SetEnablePhysicsBlending(bool blend);

	/** Returns the collision shapes of all bones together. They are used when the whole mesh is moved or checked for overlaps. */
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
	/** Returns the world transform that the bone has in the animation, without the influence of its physics body. */
	FTransform GetAnimatedBone(int32 bone) const;

	TSharedPtr<const FCollisionGeometry> WholeGeometry;
	float PhysicsBlendWeight = 0.f;

	UPROPERTY(Transient)
	TObjectPtr<UAnimInstance> AnimScriptInstance;
	UPROPERTY()
	TEnumAsByte<EAnimationMode::Type> AnimationMode = EAnimationMode::AnimationBlueprint;
};
