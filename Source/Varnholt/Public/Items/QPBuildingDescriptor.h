#pragma once

#include "Items/QPBuildDescriptor.h"
#include "QPBuildingDescriptor.generated.h"

class AQPBuildable;

/** Stands for a building, and is called like it. */
UCLASS(Abstract)
class VARNHOLT_API UQPBuildingDescriptor : public UQPBuildDescriptor
{
	GENERATED_BODY()
public:
	UQPBuildingDescriptor();

	UFUNCTION(BlueprintPure)
	static TSubclassOf<AQPBuildable> GetBuildableClass(TSubclassOf<UQPBuildingDescriptor> inClass);

	// Power, in megawatts. 0 for buildings that use or give none.

	UFUNCTION(BlueprintPure)
	static float GetPowerConsumption(TSubclassOf<UQPBuildingDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static float GetPowerProduction(TSubclassOf<UQPBuildingDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static bool HasVariablePowerConsumption(TSubclassOf<UQPBuildingDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static float GetMinimumPowerConsumption(TSubclassOf<UQPBuildingDescriptor> inClass);
	UFUNCTION(BlueprintPure)
	static float GetMaximumPowerConsumption(TSubclassOf<UQPBuildingDescriptor> inClass);

protected:
	FText GetItemNameInternal() const override;
	FText GetItemDescriptionInternal() const override;
	bool Internal_CanItemBePickedup() const override { return false; }
	TSubclassOf<AQPHologram> GetHologramClassInternal() const override;
	TSubclassOf<AActor> GetBuildClassInternal() const override;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildable> mBuildableClass;

private:
	/** The building that a power question is about; null, and a line in the log, without one. */
	static const AQPBuildable* FindBuildable(TSubclassOf<UQPBuildingDescriptor> inClass, const TCHAR* function);
};
