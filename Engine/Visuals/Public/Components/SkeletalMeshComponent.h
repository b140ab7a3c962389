#pragma once

#include "Components/SkinnedMeshComponent.h"
#include "SkeletalMeshComponent.generated.h"

/** A mesh with bones that can be animated, or fall as a ragdoll. */
UCLASS()
class ENGINE_API USkeletalMeshComponent : public USkinnedMeshComponent
{
	GENERATED_BODY()

public:
	explicit USkeletalMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Bodies (SkeletalMeshBodies.cpp in physics): one for each bone that the physics asset names, none without one.

	FBodyInstance* GetBodyInstance(FName bone = NAME_None, bool getWelded = true, int32 index = INDEX_NONE) const override;
	/** At weight 1 bones and sockets stand where the bodies are. */
	void SetPhysicsBlendWeight(float weight);
	void SetEnablePhysicsBlending(bool blend);

	TArray<FBodyInstance*> Bodies;
};
