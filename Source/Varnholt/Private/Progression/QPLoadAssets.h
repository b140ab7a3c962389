#pragma once

#include "AssetRegistry/AssetData.h"
#include "AssetRegistry/IAssetRegistry.h"
#include "Templates/Casts.h"

/** Loads all assets of class T or a subclass. Leaves out assets that fail to load. */
template <typename T>
TArray<T*> LoadAllAssets()
{
	TArray<FAssetData> found;
	IAssetRegistry::GetChecked().GetAssetsByClass(T::StaticClass()->GetClassPathName(), found, true);
	TArray<T*> assets;
	for (const FAssetData& data : found)
	{
		if (T* const asset = Cast<T>(data.GetAsset()))
		{
			assets.Add(asset);
		}
	}
	return assets;
}
