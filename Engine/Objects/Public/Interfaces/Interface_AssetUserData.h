#pragma once

#include "Containers/Array.h"
#include "Engine/AssetUserData.h"
#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "Interface_AssetUserData.generated.h"

UINTERFACE()
class ENGINE_API UInterface_AssetUserData : public UInterface
{
	GENERATED_BODY()
};

/** An asset on which the game may hang data of its own: an ordered list, with several of one class if need be. */
class ENGINE_API IInterface_AssetUserData
{
	GENERATED_BODY()
public:
	/** The first of that class or one below it, or null. */
	UAssetUserData* GetAssetUserDataOfClass(TSubclassOf<UAssetUserData> type) const;
	template <typename T>
	T* GetAssetUserData() const
	{
		return static_cast<T*>(GetAssetUserDataOfClass(T::StaticClass()));
	}
	const TArray<TObjectPtr<UAssetUserData>>* GetAssetUserDataArray() const
	{
		return &const_cast<IInterface_AssetUserData*>(this)->GetAssetUserDataList();
	}

protected:
	/** The reflected, instanced member in which the asset keeps them. */
	virtual TArray<TObjectPtr<UAssetUserData>>& GetAssetUserDataList() = 0;
};
