#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "PhysicalMaterial.generated.h"

/** What a surface is made of, as feet and wheels feel it. */
UCLASS()
class ENGINE_API UPhysicalMaterial : public UObject
{
	GENERATED_BODY()

public:
	/** A number of the project's list of surfaces; 0 = the default one. */
	UPROPERTY()
	uint8 SurfaceType = 0;
	UPROPERTY()
	float Friction = 0.7f;
	UPROPERTY()
	float Restitution = 0.3f;
	UPROPERTY()
	float Density = 1.f;
};
