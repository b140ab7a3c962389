#pragma once

#include "Settings/QPSettings.h"
#include "QPEnvironmentSettings.generated.h"

class UMaterialParameterCollection;

/** What materials know of the world around them. */
UCLASS(Abstract)
class VARNHOLT_API UQPEnvironmentSettings : public UQPSettings
{
	GENERATED_BODY()
public:
	/** Its "Min2D" and "Bounds2D" say where the world lies. Null when there is none. */
	UFUNCTION(BlueprintPure)
	static UMaterialParameterCollection* GetWorldBoundsParameters();
	/** What the weather does to them. Null when there is none. */
	UFUNCTION(BlueprintPure)
	static UMaterialParameterCollection* GetWeatherParameters();

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialParameterCollection> mWorldBoundsParameters;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialParameterCollection> mWeatherParameters;
};
