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

/** An item that makes a machine faster, or its yield larger, while it sticks in it. */
UCLASS(Abstract)
class VARNHOLT_API UQPPowerShardDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static EPowerShardType GetPowerShardType(TSubclassOf<UQPPowerShardDescriptor> inClass);
	/** What one of them adds to the speed or to the yield, by its type. */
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
