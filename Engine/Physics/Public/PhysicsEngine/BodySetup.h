#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "BodySetup.generated.h"

class UPhysicalMaterial;

/** The collision shapes of a mesh, a bone or a shape component, in its own space. */
UCLASS()
class ENGINE_API UBodySetup : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY()
	TObjectPtr<UPhysicalMaterial> PhysMaterial;
	/** The bone whose body this is. */
	UPROPERTY()
	FName BoneName;
};
