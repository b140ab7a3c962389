#pragma once

#include "Engine/DeveloperSettings.h"
#include "Progression/QPAvailabilityDependencies.h"
#include "QPMigrationSettings.generated.h"

/** The classes that content's own conditions have, for whoever brings conditions of an earlier form up to date. */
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
