#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPEquipmentDescriptor.generated.h"

class AQPEquipment;

/** An item that players wear or hold. */
UCLASS(Abstract)
class VARNHOLT_API UQPEquipmentDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	/** Null if the item is not equipment. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<AQPEquipment> GetEquipmentClass(TSubclassOf<UQPItemDescriptor> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPEquipment> mEquipmentClass;
};
