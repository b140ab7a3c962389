#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPBuildableLightSettings.generated.h"

/** Default colors of lights in a new world. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPBuildableLightSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPBuildableLightSettings* Get() { return GetDefault<UQPBuildableLightSettings>(); }

	UPROPERTY(EditAnywhere, Config)
	TArray<FLinearColor> mDefaultColorSlots;
};
