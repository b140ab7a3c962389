#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPPowerShardDescriptor.generated.h"

UENUM(BlueprintType)
enum class EPowerShardType : uint8
{
	PST_None UMETA(DisplayName = "None"),
	PST_Overclock UMETA(DisplayName = "Overclock"),
	PST_ProductionBoost UMETA(DisplayName = "Production Boost"),
};

/** An item that increases the speed or the output of the machine that contains it. */
UCLASS(Abstract)
class VARNHOLT_API UQPPowerShardDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static EPowerShardType GetPowerShardType(TSubclassOf<UQPPowerShardDescriptor> inClass);
	/** Fraction by which one power shard increases the machine's speed or output, depending on the shard's type: 0.5 for 50%. */
	UFUNCTION(BlueprintPure)
	static float GetBoostValue(TSubclassOf<UQPPowerShardDescriptor> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	EPowerShardType mPowerShardType = EPowerShardType::PST_None;
	UPROPERTY(EditDefaultsOnly)
	float mExtraPotential = 0;
	UPROPERTY(EditDefaultsOnly)
	float mExtraProductionBoost = 0;
};
