#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "PhysicsAsset.generated.h"

class UBodySetup;

/** The bodies of a skeletal mesh: one set-up for each bone that has one. */
UCLASS()
class ENGINE_API UPhysicsAsset : public UObject
{
	GENERATED_BODY()

public:
	/** Whoever changes the set-ups calls this afterwards. */
	void UpdateBodySetupIndexMap();
	void PostLoad() override;

	UPROPERTY()
	TArray<TObjectPtr<UBodySetup>> SkeletalBodySetups;
	/** Bone names with the places of their set-ups, in that order. */
	TMap<FName, int32> BodySetupIndexMap;
};
