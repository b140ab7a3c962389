#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "PhysicsAsset.generated.h"

class UBodySetup;

/** Collision bodies of a skeletal mesh. There is one UBodySetup for each bone that has a body. */
UCLASS()
class ENGINE_API UPhysicsAsset : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY()
	TArray<TObjectPtr<UBodySetup>> SkeletalBodySetups;
};
