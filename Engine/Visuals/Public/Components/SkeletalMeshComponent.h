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
		/** By an animation class. */
		AnimationBlueprint,
		/** By a single animation. */
		AnimationSingleNode,
		AnimationCustomMode
	};
}

/** A mesh with bones that can be animated, or fall as a ragdoll. */
UCLASS()
class ENGINE_API USkeletalMeshComponent : public USkinnedMeshComponent
{
	GENERATED_BODY()

public:
	explicit USkeletalMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Null shows nothing. The animation begins anew. */
	virtual void SetSkeletalMesh(USkeletalMesh* mesh, bool reinitPose = true);

	// An animation class...

	/** Makes an instance of it at once when registered; null drops the one that is there. */
	void SetAnimInstanceClass(UClass* type);
	UClass* GetAnimClass() const;
	/** Null without a class, and before registration. */
	UAnimInstance* GetAnimInstance() const { return AnimScriptInstance; }
	/** Makes the instance anew. */
	virtual bool InitAnim(bool forceReinit);

	// ... or a single animation.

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
	/** Null in the other mode. */
	UAnimSingleNodeInstance* GetSingleNodeInstance() const;

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	void OnComponentDestroyed(bool destroyingHierarchy) override;

	/** Time stands still for animations, montages included. */
	UPROPERTY()
	uint8 bPauseAnims : 1 = false;
	UPROPERTY()
	TSubclassOf<UAnimInstance> AnimClass;

	// Bodies (SkeletalMeshBodies.cpp in physics): one for each bone that the physics asset names, none without one.

	FBodyInstance* GetBodyInstance(FName bone = NAME_None, bool getWelded = true, int32 index = INDEX_NONE) const override;
	/** At weight 1 bones and sockets stand where the bodies are. */
	void SetPhysicsBlendWeight(float weight);
	void SetEnablePhysicsBlending(bool blend);

	/** All bones' parts, for moves and overlaps of the mesh as a whole. */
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
	/** In the world, whatever the bodies do. */
	FTransform GetAnimatedBone(int32 bone) const;

	TSharedPtr<const FCollisionGeometry> WholeGeometry;
	float PhysicsBlendWeight = 0.f;

	UPROPERTY(Transient)
	TObjectPtr<UAnimInstance> AnimScriptInstance;
	UPROPERTY()
	TEnumAsByte<EAnimationMode::Type> AnimationMode = EAnimationMode::AnimationBlueprint;
};
