#include "Items/QPPowerShardDescriptor.h"

EPowerShardType UQPPowerShardDescriptor::GetPowerShardType(TSubclassOf<UQPPowerShardDescriptor> inClass)
{
	const UQPPowerShardDescriptor* const shard = inClass.GetDefaultObject();
	return shard ? shard->mPowerShardType : EPowerShardType::PST_None;
}

float UQPPowerShardDescriptor::GetBoostValue(TSubclassOf<UQPPowerShardDescriptor> inClass)
{
	switch (GetPowerShardType(inClass))
	{
	case EPowerShardType::PST_Overclock:
		return inClass.GetDefaultObject()->mExtraPotential;
	case EPowerShardType::PST_ProductionBoost:
		return inClass.GetDefaultObject()->mExtraProductionBoost;
	default:
		return 0;
	}
}
