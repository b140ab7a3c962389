#pragma once

#include "Containers/String.h"
#include "UObject/NameTypes.h"

class FArchive;
class UClass;
class UObject;

/** Names what lies directly in a package, an asset or a class: "/Game/Parts/Plate.Plate_C". Ordered by package, then asset. */
struct ENGINE_API FTopLevelAssetPath
{
	FTopLevelAssetPath() = default;
	FTopLevelAssetPath(FName packageName, FName assetName) : PackageName(packageName), AssetName(assetName) {}
	explicit FTopLevelAssetPath(FStringView path) { TrySetPath(path); }
	explicit FTopLevelAssetPath(const UObject* object);

	/** False, and the path empty, for a text that is no such path. Takes "Class'/Game/Parts/Plate.Plate_C'" too. */
	bool TrySetPath(FStringView path);
	void Reset() { *this = FTopLevelAssetPath(); }

	FName GetPackageName() const { return PackageName; }
	FName GetAssetName() const { return AssetName; }
	bool IsValid() const { return !PackageName.IsNone(); }
	bool IsNull() const { return PackageName.IsNone(); }

	/** Empty for no path. */
	FString ToString() const;
	void AppendString(FString& out) const;

	/** Below, at or above 0, ignoring case. */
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
