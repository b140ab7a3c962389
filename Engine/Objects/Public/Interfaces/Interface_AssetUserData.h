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

/** Asset to which the game can attach data objects, even several of the same class. */
class ENGINE_API IInterface_AssetUserData
{
	GENERATED_BODY()
public:
	/** Returns the first object of this class or a subclass, or null. */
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
	/** Returns the member that stores the data objects. It has to be a UPROPERTY that is marked Instanced. */
	virtual TArray<TObjectPtr<UAssetUserData>>& GetAssetUserDataList() = 0;
};
