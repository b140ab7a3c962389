#pragma once

#include "Containers/Array.h"
#include "UObject/SoftObjectPath.h"
#include "AssetBundleData.generated.h"

/** Named group of assets that belong to a primary asset. A primary asset is an asset that the asset manager lists. */
USTRUCT()
struct FAssetBundleEntry
{
	GENERATED_BODY()

	UPROPERTY()
	FName BundleName;
	UPROPERTY()
	TArray<FSoftObjectPath> AssetPaths;
};

/** Asset bundles of a primary asset. The engine stores them, but does not load them. */
USTRUCT()
struct FAssetBundleData
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FAssetBundleEntry> Bundles;
};
