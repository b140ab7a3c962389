#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPItemDescriptorNuclearFuel.generated.h"

/** A fuel that leaves waste. */
UCLASS()
class VARNHOLT_API UQPItemDescriptorNuclearFuel : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPItemDescriptor> GetSpentFuelClass(TSubclassOf<UQPItemDescriptorNuclearFuel> inClass);
	UFUNCTION(BlueprintPure)
	static int32 GetAmountWasteCreated(TSubclassOf<UQPItemDescriptorNuclearFuel> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mSpentFuelClass;
	UPROPERTY(EditDefaultsOnly)
	int32 mAmountOfWaste = 1;
};
