#pragma once

#include "Engine/AssetUserData.h"
#include "QPConveyorItemUserData.generated.h"

/** Attached to the mesh of an item. Names what renderers show instead of the mesh while the item is on a conveyor. */
UCLASS()
class VARNHOLT_API UQPConveyorItemUserData : public UAssetUserData
{
	GENERATED_BODY()
public:
	UObject* GetConveyorInstance() const { return mConveyorInstance; }
	UObject* GetMidConveyorInstance() const { return mMidConveyorInstance; }
	UObject* GetFarConveyorInstance() const { return mFarConveyorInstance; }

private:
	/** For items near the player, at medium distance, and far away. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UObject> mConveyorInstance;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UObject> mMidConveyorInstance;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UObject> mFarConveyorInstance;
};
