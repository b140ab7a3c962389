#pragma once

#include "AssetRegistry/AssetData.h"
#include "Containers/Set.h"
#include "Delegates/Delegate.h"

/** Conditions for assets. An asset has to match every list that is not empty. */
struct FARFilter
{
	TArray<FName> PackageNames;
	/** Folders of the packages. */
	TArray<FName> PackagePaths;
	TArray<FTopLevelAssetPath> ClassPaths;
	TArray<FSoftObjectPath> SoftObjectPaths;
	bool bRecursivePaths = false;
	/** True to include subclasses of ClassPaths. */
	bool bRecursiveClasses = false;
};

/**
 * Registry of all content, which does not have to be loaded.
 *
 * Results are sorted by package name, so that they are the same on every run. Game thread only.
 */
class ENGINE_API IAssetRegistry
{
public:
	static IAssetRegistry* Get();
	static IAssetRegistry& GetChecked() { return *Get(); }

	/** Finds the assets of exactly this class, or with `searchSubClasses` also those of its subclasses. */
	bool GetAssetsByClass(FTopLevelAssetPath classPath, TArray<FAssetData>& out, bool searchSubClasses = false) const;
	bool GetAssetsByPackageName(FName packageName, TArray<FAssetData>& out) const;
	bool GetAssetsByPath(FName folder, TArray<FAssetData>& out, bool recursive = false) const;
	/** Returns an invalid FAssetData if there is no such asset. */
	FAssetData GetAssetByObjectPath(const FSoftObjectPath& path) const;
	bool GetAssets(const FARFilter& filter, TArray<FAssetData>& out) const;

	/** Finds content classes that derive from a class, and assets whose class is that class or derives from it. */
	bool GetAssetsBelow(const FTopLevelAssetPath& classPath, TArray<FAssetData>& out) const;

	/** Finds all classes that derive from `bases`, loaded or not. Leaves out `excluded` and everything that derives from them. */
	void GetDerivedClassNames(const TArray<FTopLevelAssetPath>& bases, const TSet<FTopLevelAssetPath>& excluded,
		TSet<FTopLevelAssetPath>& outDerived) const;

	void WaitForCompletion();
	/** Reads the content folders again. Call this after a folder was mounted, removed or changed. Loaded content stays loaded. */
	void ReadFoldersAgain();

	DECLARE_MULTICAST_DELEGATE_OneParam(FAssetEvent, const FAssetData&);
	FAssetEvent& OnAssetAdded() { return AssetAdded; }
	FAssetEvent& OnAssetRemoved() { return AssetRemoved; }

private:
	IAssetRegistry();

	FAssetEvent AssetAdded;
	FAssetEvent AssetRemoved;
};
