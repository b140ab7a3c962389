#pragma once

#include "Items/QPBuildDescriptor.h"
#include "QPBuildingDescriptor.generated.h"

class AQPBuildable;

/** Represents a building. Name and description are those of the building class. */
UCLASS(Abstract)
class VARNHOLT_API UQPBuildingDescriptor : public UQPBuildDescriptor
{
	GENERATED_BODY()
public:
	UQPBuildingDescriptor();

	UFUNCTION(BlueprintPure)
	static TSubclassOf<AQPBuildable> GetBuildableClass(TSubclassOf<UQPBuildingDescriptor> inClass);

	// Power in megawatts. 0 for buildings that neither use nor produce any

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
	/** Returns the default object of the building class. Null, and a warning in the log, if there is none. */
	static const AQPBuildable* FindBuildable(TSubclassOf<UQPBuildingDescriptor> inClass, const TCHAR* function);
};
