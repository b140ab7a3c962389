#pragma once

#include "Engine/AssetUserData.h"
#include "QPBuildEffectMaterialSwapAssetData.generated.h"

class UMaterialInterface;

/** A material carries it to name the one that new buildings appear in. */
UCLASS()
class VARNHOLT_API UQPBuildEffectMaterialSwapAssetData : public UAssetUserData
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> mBuildEffect;
};
