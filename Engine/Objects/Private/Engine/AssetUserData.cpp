#include "Interfaces/Interface_AssetUserData.h"

UAssetUserData* IInterface_AssetUserData::GetAssetUserDataOfClass(TSubclassOf<UAssetUserData> type) const
{
	for (UAssetUserData* const data : *GetAssetUserDataArray())
	{
		if (data && type && data->IsA(type))
		{
			return data;
		}
	}
	return nullptr;
}
