#include "Resources/QPResourceSettings.h"

#include "Resources/QPResourceDescriptor.h"

const FResourceDepositPackage& UQPResourceSettings::GetRandomResourceDepositData(int32& out_index, bool canBeRadioactive)
{
	const TArray<FResourceDepositPackage>& table = Get()->mResourceDepositTable;
	float total = 0;
	for (const FResourceDepositPackage& row : table)
	{
		total += row.DropChance;
	}
	const float roll = FMath::FRand() * total;

	float reached = 0;
	for (out_index = 0; out_index < table.Num(); ++out_index)
	{
		const FResourceDepositPackage& row = table[out_index];
		if (!canBeRadioactive && UQPItemDescriptor::GetRadioactiveDecay(row.ResourceClass.LoadSynchronous()) > 0)
		{
			if (out_index > 0)
			{
				return table[--out_index];
			}
			continue;
		}
		reached += row.DropChance;
		if (roll <= reached)
		{
			return row;
		}
	}
	// The loop may have found no row, for example because of rounding errors. Returns the last row in this case.
	checkf(table.Num() > 0, TEXT("Should never get here, means that we rolled a item outside drop table. Contact JOVR asap"));
	return table[out_index = table.Num() - 1];
}

const FResourceDepositPackage& UQPResourceSettings::GetResourceDepositDataFromClass(
	TSubclassOf<UQPResourceDescriptor> resourceClass, int32& out_index, const UObject* worldContext)
{
	const TArray<FResourceDepositPackage>& table = Get()->mResourceDepositTable;
	out_index = table.IndexOfByPredicate(
		[&](const FResourceDepositPackage& row) { return row.ResourceClass.Get() == resourceClass.Get(); });
	return table[out_index == INDEX_NONE ? 0 : out_index];
}

int32 UQPResourceSettings::GetStackSizeFromEnum(EStackSize stackSize) const
{
	const int32* const amount = mStackSizes.FindKey(stackSize);
	return amount ? *amount : INDEX_NONE;
}
