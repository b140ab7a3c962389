#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/SoftObjectPtr.h"
#include "QPBuildEffectSettings.generated.h"

class UQPMaterialEffect_Build;

/** How buildings come and go where nothing else says so. */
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
	/** For wires, both when they are built and when they are taken down. */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPMaterialEffect_Build> mWireBuildEffect;
};
