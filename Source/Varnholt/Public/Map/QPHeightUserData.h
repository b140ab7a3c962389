#pragma once

#include "Interfaces/Interface_AssetUserData.h"
#include "QPHeightUserData.generated.h"

// Marks on meshes, for whoever measures the heights of a map (QPWorldHeightData.h).

/** What was found at a place. */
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

/** A mesh whose height does not count. */
UCLASS()
class VARNHOLT_API UQPHeightHideUserData : public UAssetUserData
{
	GENERATED_BODY()
};
