#include "Items/QPItemDescriptorNuclearFuel.h"

#include "Common/QPClassDefaults.h"

TSubclassOf<UQPItemDescriptor> UQPItemDescriptorNuclearFuel::GetSpentFuelClass(TSubclassOf<UQPItemDescriptorNuclearFuel> inClass)
{
	const UQPItemDescriptorNuclearFuel* const fuel =
		FindClassDefaultsOrWarn(inClass, TEXT("QPItemDescriptorNuclearFuel::GetSpentFuelClass"));
	return fuel ? fuel->mSpentFuelClass : nullptr;
}

int32 UQPItemDescriptorNuclearFuel::GetAmountWasteCreated(TSubclassOf<UQPItemDescriptorNuclearFuel> inClass)
{
	const UQPItemDescriptorNuclearFuel* const fuel =
		FindClassDefaultsOrWarn(inClass, TEXT("QPItemDescriptorNuclearFuel::GetAmountWasteCreated"));
	return fuel ? fuel->mAmountOfWaste : 1;
}
