#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/ObjectPtr.h"
#include "QPTestBuildableDescriptors.generated.h"

class AQPBuildableGeneratorFuel;
class AQPBuildableManufacturer;
class UQPItemDescriptor;

// Buildings that a gameplay test observes, and what the test does for them

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPTestBuildableDescriptor_Manufacturer
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<AQPBuildableManufacturer> Buildable;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool AutoSaturateInputs = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool AutoConsumeOutputs = false;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPTestBuildableDescriptor_GeneratorFuel
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<AQPBuildableGeneratorFuel> Buildable;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPItemDescriptor> FuelItemDescriptor;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool AutoSaturateSupplementalResource = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool AutoConsumeOutputs = false;
};
