#pragma once

#include "Engine/AssetUserData.h"
#include "QPBuildEffectMaterialSwapAssetData.generated.h"

class UMaterialInterface;

/** Attached to a material. Names the material that replaces it during the build effect. */
UCLASS()
class VARNHOLT_API UQPBuildEffectMaterialSwapAssetData : public UAssetUserData
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> mBuildEffect;
};
