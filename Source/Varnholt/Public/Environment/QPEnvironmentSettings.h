#pragma once

#include "Settings/QPSettings.h"
#include "QPEnvironmentSettings.generated.h"

class UMaterialParameterCollection;

/** Parameter collections that tell materials about the world. */
UCLASS(Abstract)
class VARNHOLT_API UQPEnvironmentSettings : public UQPSettings
{
	GENERATED_BODY()
public:
	/** Returns the collection whose parameters "Min2D" and "Bounds2D" contain the bounds of the world. Null if none is set. */
	UFUNCTION(BlueprintPure)
	static UMaterialParameterCollection* GetWorldBoundsParameters();
	/** Returns the collection with the parameters that the weather changes. Null if none is set. */
	UFUNCTION(BlueprintPure)
	static UMaterialParameterCollection* GetWeatherParameters();

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialParameterCollection> mWorldBoundsParameters;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialParameterCollection> mWeatherParameters;
};
