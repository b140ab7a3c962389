#include "Items/QPItemDescriptorPowerBoosterFuel.h"

#include "Common/QPClassDefaults.h"

float UQPItemDescriptorPowerBoosterFuel::GetBoostPercentage(TSubclassOf<UQPItemDescriptorPowerBoosterFuel> inClass)
{
	const UQPItemDescriptorPowerBoosterFuel* const fuel =
		FindClassDefaultsOrWarn(inClass, TEXT("QPItemDescriptorPowerBoosterFuel::GetBoostPercentage"));
	return fuel ? fuel->mBoostPercentage : 0;
}

float UQPItemDescriptorPowerBoosterFuel::GetBoostDuration(TSubclassOf<UQPItemDescriptorPowerBoosterFuel> inClass)
{
	const UQPItemDescriptorPowerBoosterFuel* const fuel =
		FindClassDefaultsOrWarn(inClass, TEXT("QPItemDescriptorPowerBoosterFuel::GetBoostDuration"));
	return fuel ? fuel->mBoostDuration : 0;
}
