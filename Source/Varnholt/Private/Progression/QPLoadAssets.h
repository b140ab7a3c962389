#pragma once

#include "AssetRegistry/AssetData.h"
#include "AssetRegistry/IAssetRegistry.h"
#include "Templates/Casts.h"

/** Every asset of the content that is of a class or one below it, loaded. Those that do not load are left out. */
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
