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
	/** Number of times that players can exchange the schematics that a hard drive offers. */
	UPROPERTY(EditAnywhere, Config)
	int32 mNumRerollsPerHardDrive = 1;
};
