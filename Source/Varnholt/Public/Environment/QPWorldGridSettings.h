#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPWorldGridSettings.generated.h"

UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPWorldGridSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static int32 GetNumWorldGridDivisions() { return GetDefault<UQPWorldGridSettings>()->mWorldGridDivisions; }
	static float GetElevationStepSize() { return GetDefault<UQPWorldGridSettings>()->mElevationStepSize; }

	/** Number of grid cells along each side of the map. */
	UPROPERTY(EditAnywhere, Config)
	int32 mWorldGridDivisions = 0;
	/** Flight heights of drones are multiples of this value, in cm. */
	UPROPERTY(EditAnywhere, Config)
	float mElevationStepSize = 0.f;
};
