#pragma once

#include "AssetRegistry/AssetData.h"
#include "Containers/Set.h"
#include "Delegates/Delegate.h"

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
	/** Finds all assets in the folder and its subfolders. */
	bool GetAssetsByPath(FName folder, TArray<FAssetData>& out) const;
	/** Returns an invalid FAssetData if there is no such asset. */
	FAssetData GetAssetByObjectPath(const FSoftObjectPath& path) const;

	/** Finds assets in content files: subclasses of the class, and objects of the class or a subclass. */
	bool GetAssetsBelow(const FTopLevelAssetPath& classPath, TArray<FAssetData>& out) const;

	/** Finds all subclasses of `bases`, loaded or not. */
	void GetDerivedClassNames(const TArray<FTopLevelAssetPath>& bases, TSet<FTopLevelAssetPath>& outDerived) const;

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
