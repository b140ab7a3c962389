#pragma once

#include "Interfaces/Interface_AssetUserData.h"
#include "QPHeightUserData.generated.h"

// Labels that are attached to meshes. They are used when the heights of a map are recorded (QPWorldHeightData.h)

/** Kind of surface at a location. */
UENUM(BlueprintType)
enum class EHeightDataType : uint8
{
	HDT_NONE,
	HDT_TERRAIN,
	HDT_WATER,
	HDT_FOLIAGE
};

UCLASS()
class VARNHOLT_API UQPHeightWaterUserData : public UAssetUserData
{
	GENERATED_BODY()
};

UCLASS()
class VARNHOLT_API UQPHeightFoliageUserData : public UAssetUserData
{
	GENERATED_BODY()
};

/** Attached to meshes that are ignored when the height of the terrain is recorded. */
UCLASS()
class VARNHOLT_API UQPHeightHideUserData : public UAssetUserData
{
	GENERATED_BODY()
};
