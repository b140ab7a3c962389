#pragma once

#include "Containers/Map.h"
#include "UObject/PrimaryAssetId.h"
#include "UObject/SoftObjectPath.h"

/**
 * Entry of the asset registry for one asset. The asset does not have to be loaded.
 *
 * A content class is listed as an asset of the class "Blueprint", and its name has no "_C". The tags "GeneratedClass", "ParentClass" and
 * "NativeParentClass" contain the class and its parents as texts, for example "Class'/Game/Parts/Plate.Plate_C'".
 */
struct ENGINE_API FAssetData
{
	FName PackageName;
	/** Folder of the package, for example "/Game/Parts". */
	FName PackagePath;
	FName AssetName;
	FTopLevelAssetPath AssetClassPath;
	/** Members marked AssetRegistrySearchable, and other tags of the asset, as texts. */
	TMap<FName, FString> TagsAndValues;

	bool IsValid() const { return !PackageName.IsNone() && !AssetName.IsNone(); }
	/** Returns true if the asset only refers to a renamed asset. Always false, because no such assets are created. */
	bool IsRedirector() const { return false; }

	FSoftObjectPath GetSoftObjectPath() const { return FTopLevelAssetPath(PackageName, AssetName); }
	FSoftObjectPath ToSoftObjectPath() const { return GetSoftObjectPath(); }
	/** Returns the path of the class, a blank and the path of the asset. */
	FString GetFullName() const;

	/** Loads the asset immediately. Returns null if it cannot be loaded. Game thread only. */
	UObject* GetAsset() const;
	/** Returns null if the class is not loaded. */
	UClass* GetClass() const;

	/** GetTagValue returns false and does not change `outValue` if there is no such tag. */
	bool GetTagValue(FName tag, FString& outValue) const;
	bool GetTagValue(FName tag, FName& outValue) const;
	bool GetTagValue(FName tag, int32& outValue) const;

	/** Returns the id under which the asset manager lists the asset. */
	FPrimaryAssetId GetPrimaryAssetId() const;

	bool operator==(const FAssetData& other) const { return PackageName == other.PackageName && AssetName == other.AssetName; }
};
