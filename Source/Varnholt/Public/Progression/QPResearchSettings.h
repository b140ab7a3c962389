#pragma once

#include "CoreMinimal.h"
#include "Engine/DeveloperSettings.h"
#include "QPResearchSettings.generated.h"

/** Settings for the choice that players get for a hard drive. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPResearchSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPResearchSettings* Get() { return GetDefault<UQPResearchSettings>(); }

	UPROPERTY(EditAnywhere, Config)
	int32 mNumSchematicsPerHardDrive = 2;
	/** How often players may replace the offered schematics with others. */
	UPROPERTY(EditAnywhere, Config)
	int32 mNumRerollsPerHardDrive = 1;
};
