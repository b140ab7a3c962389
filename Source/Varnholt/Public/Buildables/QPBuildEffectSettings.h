#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/SoftObjectPtr.h"
#include "QPBuildEffectSettings.generated.h"

class UQPMaterialEffect_Build;

/** Default effects for building and dismantling */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPBuildEffectSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPBuildEffectSettings* Get() { return GetDefault<UQPBuildEffectSettings>(); }

	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPMaterialEffect_Build> mDefaultBuildEffect;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPMaterialEffect_Build> mDefaultDismantleEffect;
	/** Effect for wires that are built or dismantled */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPMaterialEffect_Build> mWireBuildEffect;
};
