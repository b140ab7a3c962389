#pragma once

#include "Distributions/DistributionVector.h"
#include "QPCollectionParamUniformFloat.generated.h"

class UMaterialParameterCollection;

/** Wind for particles: the direction and speed that the materials know, gusting between two intensities. */
UCLASS()
class VARNHOLT_API UQPCollectionParamUniformFloat : public UDistributionVector
{
	GENERATED_BODY()
public:
	/** Zero when the collection does not have both parameters. */
	FVector GetValue(
		float time = 0.f, UObject* data = nullptr, int32 extreme = 0, FRandomStream* stream = nullptr) const override;

	/** Where the values come from: the world of the particle component that asks, or the defaults. */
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
