#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "PhysicsSettings.generated.h"

/** What the project calls one type of surface. */
USTRUCT()
struct FPhysicalSurfaceName
{
	GENERATED_BODY()

	/** As in UPhysicalMaterial::SurfaceType. */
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

	/** The first entry of a type gives its name. */
	UPROPERTY(GlobalConfig)
	TArray<FPhysicalSurfaceName> PhysicalSurfaces;
};
