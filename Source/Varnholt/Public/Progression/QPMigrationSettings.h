#pragma once

#include "Engine/DeveloperSettings.h"
#include "Progression/QPAvailabilityDependencies.h"
#include "QPMigrationSettings.generated.h"

/** Classes from the `Content` folder for two kinds of conditions. Tools need them to convert conditions from an older format. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPMigrationSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPMigrationSettings* Get() { return GetDefault<UQPMigrationSettings>(); }

	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPSchematicPurchasedDependency> mSchematicPurchasedDependencyClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPItemPickedUpDependency> mItemPickedUpDependencyClass;
};
