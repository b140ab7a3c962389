#pragma once

#include "AssetRegistry/AssetData.h"
#include "Containers/Set.h"
#include "Delegates/Delegate.h"

/** What an asset has to be. Each list that is not empty narrows the answer. */
struct FARFilter
{
	TArray<FName> PackageNames;
	/** Folders. */
	TArray<FName> PackagePaths;
	TArray<FTopLevelAssetPath> ClassPaths;
	TArray<FSoftObjectPath> SoftObjectPaths;
	bool bRecursivePaths = false;
	/** Subclasses count, too. */
	bool bRecursiveClasses = false;
};

/**
 * Knows all content without loading it.
 *
 * Answers come in the order of package names, the same on every run. Game thread.
 */
class ENGINE_API IAssetRegistry
{
public:
	static IAssetRegistry* Get();
	static IAssetRegistry& GetChecked() { return *Get(); }

	/** Exactly that class, or all below it as well. */
	bool GetAssetsByClass(FTopLevelAssetPath classPath, TArray<FAssetData>& out, bool searchSubClasses = false) const;
	bool GetAssetsByPackageName(FName packageName, TArray<FAssetData>& out) const;
	bool GetAssetsByPath(FName folder, TArray<FAssetData>& out, bool recursive = false) const;
	/** Invalid when there is no such asset. */
	FAssetData GetAssetByObjectPath(const FSoftObjectPath& path) const;
	bool GetAssets(const FARFilter& filter, TArray<FAssetData>& out) const;

	/** Content classes below that class, and assets that are objects of it or of a class below. */
	bool GetAssetsBelow(const FTopLevelAssetPath& classPath, TArray<FAssetData>& out) const;

	/** Paths of all classes below the given ones, content classes that nobody loaded included; not below the excluded ones. */
	void GetDerivedClassNames(const TArray<FTopLevelAssetPath>& bases, const TSet<FTopLevelAssetPath>& excluded,
		TSet<FTopLevelAssetPath>& outDerived) const;

	void WaitForCompletion();
	/** After a content folder was mounted, taken out or changed. What is loaded stays. */
	void ReadFoldersAgain();

	DECLARE_MULTICAST_DELEGATE_OneParam(FAssetEvent, const FAssetData&);
	FAssetEvent& OnAssetAdded() { return AssetAdded; }
	FAssetEvent& OnAssetRemoved() { return AssetRemoved; }

private:
	IAssetRegistry();

	FAssetEvent AssetAdded;
	FAssetEvent AssetRemoved;
};
