#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "PhysicsSettings.generated.h"

USTRUCT()
struct FPhysicalSurfaceName
{
	GENERATED_BODY()

	/** Number of the surface type. See UPhysicalMaterial::SurfaceType. */
	UPROPERTY()
	uint8 Type = 0;
	UPROPERTY()
	FName Name;
};

UCLASS(Config = Engine, DefaultConfig)
class ENGINE_API UPhysicsSettings : public UObject
{
	GENERATED_BODY()

public:
	static UPhysicsSettings* Get();

	/** Names of the surface types. If a type is listed twice, the first name is used. */
	UPROPERTY(GlobalConfig)
	TArray<FPhysicalSurfaceName> PhysicalSurfaces;
};
