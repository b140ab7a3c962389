#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPWorldGridSettings.generated.h"

/** How finely the world is divided: see AQPWorldGridSubsystem. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPWorldGridSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static int32 GetNumWorldGridDivisions() { return GetDefault<UQPWorldGridSettings>()->mWorldGridDivisions; }
	static float GetElevationStepSize() { return GetDefault<UQPWorldGridSettings>()->mElevationStepSize; }

	/** Squares along each side. */
	UPROPERTY(EditAnywhere, Config)
	int32 mWorldGridDivisions = 0;
	/** Whoever flies keeps to heights that are multiples of this. */
	UPROPERTY(EditAnywhere, Config)
	float mElevationStepSize = 0.f;
};
