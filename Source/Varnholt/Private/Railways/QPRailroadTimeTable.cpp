#include "Railways/QPRailroadTimeTable.h"

#include "Net/Replication.h"
#include "Railways/QPTrainStationIdentifier.h"

void AQPRailroadTimeTable::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRailroadTimeTable, mStops);
	DOREPLIFETIME(AQPRailroadTimeTable, mCurrentStop);
}

void AQPRailroadTimeTable::PurgeInvalidStops()
{
	for (int32 index = mStops.Num() - 1; index >= 0; --index)
	{
		if (!IsValid(mStops[index].Station.Get()))
		{
			mStops.RemoveAt(index);
			mCurrentStop -= int32(index < mCurrentStop);
		}
	}
	if (!mStops.IsValidIndex(mCurrentStop))
	{
		mCurrentStop = 0;
	}
}
