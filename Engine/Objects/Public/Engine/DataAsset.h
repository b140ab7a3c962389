#pragma once

#include "UObject/Object.h"
#include "DataAsset.generated.h"

/** Values that content declares as an object, not as the defaults of a class. */
UCLASS(Abstract)
class ENGINE_API UDataAsset : public UObject
{
	GENERATED_BODY()
};

/** Data asset that the asset manager lists under the name of its nearest native class. */
UCLASS(Abstract)
class ENGINE_API UPrimaryDataAsset : public UDataAsset
{
	GENERATED_BODY()
public:
	FPrimaryAssetId GetPrimaryAssetId() const override;
};
