#pragma once

#include "Containers/Map.h"
#include "UObject/PrimaryAssetId.h"
#include "UObject/SoftObjectPath.h"

/**
 * What the asset registry knows of one asset, loaded or not.
 *
 * A content class shows as an asset of the class "Blueprint", without its "_C"; the tags "GeneratedClass", "ParentClass" and
 * "NativeParentClass" say the rest, as texts like "Class'/Game/Parts/Plate.Plate_C'".
 */
struct ENGINE_API FAssetData
{
	FName PackageName;
	/** The folder: "/Game/Parts". */
	FName PackagePath;
	FName AssetName;
	FTopLevelAssetPath AssetClassPath;
	/** Searchable members and what else the content says of itself, as texts. */
	TMap<FName, FString> TagsAndValues;

	bool IsValid() const { return !PackageName.IsNone() && !AssetName.IsNone(); }
	/** Renamed content leaves no asset of its own behind here. */
	bool IsRedirector() const { return false; }

	FSoftObjectPath GetSoftObjectPath() const { return FTopLevelAssetPath(PackageName, AssetName); }
	FSoftObjectPath ToSoftObjectPath() const { return GetSoftObjectPath(); }
	/** Class path, blank, path of the asset. */
	FString GetFullName() const;

	/** Loads it at once. Null when it cannot be loaded. Game thread. */
	UObject* GetAsset() const;
	/** The asset's class, if that is loaded. */
	UClass* GetClass() const;

	/** False, and the value as it was, without such a tag. */
	bool GetTagValue(FName tag, FString& outValue) const;
	bool GetTagValue(FName tag, FName& outValue) const;
	bool GetTagValue(FName tag, int32& outValue) const;

	/** Under which type and name the asset manager lists it. */
	FPrimaryAssetId GetPrimaryAssetId() const;

	bool operator==(const FAssetData& other) const { return PackageName == other.PackageName && AssetName == other.AssetName; }
};
