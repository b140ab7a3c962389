#pragma once

#include "Containers/Array.h"
#include "UObject/SoftObjectPath.h"
#include "AssetBundleData.generated.h"

/** Further content that belongs to a primary asset, under one name. */
USTRUCT()
struct FAssetBundleEntry
{
	GENERATED_BODY()

	UPROPERTY()
	FName BundleName;
	UPROPERTY()
	TArray<FSoftObjectPath> AssetPaths;
};

/** Kept by primary assets; nothing here loads it. */
USTRUCT()
struct FAssetBundleData
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FAssetBundleEntry> Bundles;
};
