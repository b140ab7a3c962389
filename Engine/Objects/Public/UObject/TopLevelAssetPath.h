#pragma once

#include "Containers/String.h"
#include "UObject/NameTypes.h"

class FArchive;
class UClass;
class UObject;

/**
 * Path of an asset or class that is directly inside a package, for example "/Game/Parts/Plate.Plate_C". Sorted by package, then by asset.
 */
struct ENGINE_API FTopLevelAssetPath
{
	FTopLevelAssetPath() = default;
	FTopLevelAssetPath(FName packageName, FName assetName) : PackageName(packageName), AssetName(assetName) {}
	explicit FTopLevelAssetPath(FStringView path) { TrySetPath(path); }
	explicit FTopLevelAssetPath(const UObject* object);

	/**
	 * Sets the path from a text such as "/Game/Parts/Plate.Plate_C" or "Class'/Game/Parts/Plate.Plate_C'". If the text is invalid, resets
	 * the path and returns false.
	 */
	bool TrySetPath(FStringView path);
	void Reset() { *this = FTopLevelAssetPath(); }

	FName GetPackageName() const { return PackageName; }
	FName GetAssetName() const { return AssetName; }
	bool IsValid() const { return !PackageName.IsNone(); }
	bool IsNull() const { return PackageName.IsNone(); }

	/** Returns an empty string for an empty path. */
	FString ToString() const;
	void AppendString(FString& out) const;

	/** Returns a negative value if this path comes first, 0 if both are equal, otherwise a positive value. Not case-sensitive. */
	int32 Compare(const FTopLevelAssetPath& other) const;

	bool operator==(const FTopLevelAssetPath&) const = default;
	friend bool operator<(const FTopLevelAssetPath& a, const FTopLevelAssetPath& b) { return a.Compare(b) < 0; }
	friend uint32 GetTypeHash(const FTopLevelAssetPath& path)
	{
		return GetTypeHash(path.PackageName) * 31 + GetTypeHash(path.AssetName);
	}

private:
	FName PackageName;
	FName AssetName;
};

ENGINE_API FArchive& operator<<(FArchive& archive, FTopLevelAssetPath& path);
