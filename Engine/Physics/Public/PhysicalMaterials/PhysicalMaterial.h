#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "PhysicalMaterial.generated.h"

/** Properties of a surface. */
UCLASS()
class ENGINE_API UPhysicalMaterial : public UObject
{
	GENERATED_BODY()

public:
	/** Number of the surface type in the project's list (UPhysicsSettings::PhysicalSurfaces). 0 is the default surface. */
	UPROPERTY()
	uint8 SurfaceType = 0;
	UPROPERTY()
	float Friction = 0.7f;
	UPROPERTY()
	float Restitution = 0.3f;
	UPROPERTY()
	float Density = 1.f;
};
