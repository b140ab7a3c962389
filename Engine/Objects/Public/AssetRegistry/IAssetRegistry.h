#pragma once

#include "AssetRegistry/AssetData.h"
#include "Containers/Set.h"
#include "Delegates/Delegate.h"

/** Conditions of a search for assets. An asset is found if it matches all lists that are not empty. */
struct FARFilter
{
	TArray<FName> PackageNames;
	/** Folders of the packages. */
	TArray<FName> PackagePaths;
	TArray<FTopLevelAssetPath> ClassPaths;
	TArray<FSoftObjectPath> SoftObjectPaths;
	bool bRecursivePaths = false;
	/** True if assets of subclasses of ClassPaths are also found. */
	bool bRecursiveClasses = false;
};

/**
 * Registry of all content, whether or not it is loaded.
 *
 * Results are sorted by package name. Game thread only.
 */
class ENGINE_API IAssetRegistry
{
public:
	static IAssetRegistry* Get();
	static IAssetRegistry& GetChecked() { return *Get(); }

	bool GetAssetsByClass(FTopLevelAssetPath classPath, TArray<FAssetData>& out, bool searchSubClasses = false) const;
	bool GetAssetsByPackageName(FName packageName, TArray<FAssetData>& out) const;
	bool GetAssetsByPath(FName folder, TArray<FAssetData>& out, bool recursive = false) const;
	/** Returns an invalid FAssetData if there is no such asset. */
	FAssetData GetAssetByObjectPath(const FSoftObjectPath& path) const;
	bool GetAssets(const FARFilter& filter, TArray<FAssetData>& out) const;

	/** Finds assets in content files: subclasses of the class, and objects of the class or a subclass. */
	bool GetAssetsBelow(const FTopLevelAssetPath& classPath, TArray<FAssetData>& out) const;

	/** Finds all subclasses of `bases`, loaded or not. Leaves out the classes in `excluded` and their subclasses. */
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
