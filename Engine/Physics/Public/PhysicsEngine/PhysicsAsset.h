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
	UPROPERTY()
	TArray<TObjectPtr<UBodySetup>> SkeletalBodySetups;
};
