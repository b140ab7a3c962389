#pragma once

#include "Items/QPBuildDescriptor.h"
#include "QPVehicleDescriptor.generated.h"

class AQPVehicle;

/** Represents a vehicle. Name and description are those of the vehicle class. */
UCLASS()
class VARNHOLT_API UQPVehicleDescriptor : public UQPBuildDescriptor
{
	GENERATED_BODY()
public:
	UQPVehicleDescriptor();

	UFUNCTION(BlueprintPure)
	static TSubclassOf<AQPVehicle> GetVehicleClass(TSubclassOf<UQPVehicleDescriptor> inClass);

protected:
	FText GetItemNameInternal() const override;
	FText GetItemDescriptionInternal() const override;
	bool Internal_CanItemBePickedup() const override { return false; }
	TSubclassOf<AQPHologram> GetHologramClassInternal() const override;
	TSubclassOf<AActor> GetBuildClassInternal() const override;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPVehicle> mVehicleClass;
};
