#pragma once

#include "Distributions/DistributionVector.h"
#include "QPCollectionParamUniformFloat.generated.h"

class UMaterialParameterCollection;

/** Wind for particles: wind direction and speed from the material parameters, multiplied by a random intensity. */
UCLASS()
class VARNHOLT_API UQPCollectionParamUniformFloat : public UDistributionVector
{
	GENERATED_BODY()
public:
	/** Returns wind direction * wind speed * random intensity. Zero if Collection lacks the direction or the speed. */
	FVector GetValue(
		float time = 0.f, UObject* data = nullptr, int32 extreme = 0, FRandomStream* stream = nullptr) const override;

	/** Parameter collection that contains the direction and intensity of the wind. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialParameterCollection> Collection;
	UPROPERTY(EditAnywhere)
	FName WindDirectionParamName = TEXT("WindDirection");
	UPROPERTY(EditAnywhere)
	FName WindIntensityParamName = TEXT("WindSpeed");
	UPROPERTY(EditAnywhere)
	float IntensityMin = 1000.f;
	UPROPERTY(EditAnywhere)
	float IntensityMax = 1500.f;
};
