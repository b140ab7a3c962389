#include "Railways/QPRailroadTimeTable.h"

#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "VarnholtLog.h"

AQPRailroadTimeTable::AQPRailroadTimeTable()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPRailroadTimeTable::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPRailroadTimeTable, mStops, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPRailroadTimeTable, mCurrentStop, pushed);
}

void AQPRailroadTimeTable::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	// Older saves may contain -1. This means that the train is heading to the first stop.
	mCurrentStop = FMath::Max(mCurrentStop, 0);
	EnsureUniqueIds();
}

void AQPRailroadTimeTable::EnsureUniqueIds()
{
	TSet<FGuid> ids;
	for (FTimeTableStop& stop : mStops)
	{
		bool isTaken = false;
		ids.Add(stop.Id, &isTaken);
		if (isTaken || !stop.Id.IsValid())
		{
			stop.Id = FGuid::NewGuid();
		}
	}
}

bool AQPRailroadTimeTable::IsValidStop(int32 index) const
{
	return mStops.IsValidIndex(index) && IsValid(mStops[index].Station.Get());
}

bool AQPRailroadTimeTable::AddStop(int32 index, const FTimeTableStop& stop)
{
	if (mStops.Num() >= mMaxNumStops)
	{
		UE_LOG(LogRailroad, Warning, TEXT("%s::AddStop failed, limit of %i stops reached."), *GetName(), mMaxNumStops);
		return false;
	}
	if (index < 0 || index > mStops.Num())
	{
		UE_LOG(LogRailroad, Warning, TEXT("%s::AddStop failed, invalid index."), *GetName());
		return false;
	}
	mStops.Insert(stop, index);
	EnsureUniqueIds();
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPRailroadTimeTable, mStops, this);
	return true;
}

void AQPRailroadTimeTable::RemoveStop(int32 index)
{
	if (mStops.IsValidIndex(index))
	{
		mStops.RemoveAt(index);
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPRailroadTimeTable, mStops, this);
	}
	else
	{
		UE_LOG(LogRailroad, Warning, TEXT("%s::RemoveStop failed, invalid index."), *GetName());
	}
}

bool AQPRailroadTimeTable::SetStops(const TArray<FTimeTableStop>& stops)
{
	if (!HasAuthority())
	{
		return false;
	}
	if (stops.Num() > mMaxNumStops)
	{
		UE_LOG(LogRailroad, Warning, TEXT("%s::SetStops failed, limit of %i stops reached, new list contains %i stops."),
			*GetName(), mMaxNumStops, stops.Num());
		return false;
	}
	mStops = stops;
	EnsureUniqueIds();
	mCurrentStop = FMath::Clamp(mCurrentStop, 0, FMath::Max(mStops.Num() - 1, 0));
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPRailroadTimeTable, mStops, this);
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPRailroadTimeTable, mCurrentStop, this);
	return true;
}

void AQPRailroadTimeTable::SetCurrentStop(int32 stop)
{
	UE_CLOG(!mStops.IsEmpty() && !mStops.IsValidIndex(stop), LogRailroad, Warning,
		TEXT("%s::SetCurrentStop, tried to set and invalid current stop, index %i in list of %i."), *GetName(), stop,
		mStops.Num());
	mCurrentStop = FMath::Clamp(stop, 0, FMath::Max(mStops.Num() - 1, 0));
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPRailroadTimeTable, mCurrentStop, this);
}

void AQPRailroadTimeTable::IncrementCurrentStop()
{
	mCurrentStop = mStops.IsEmpty() ? 0 : (mCurrentStop + 1) % mStops.Num();
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPRailroadTimeTable, mCurrentStop, this);
}

void AQPRailroadTimeTable::PurgeInvalidStops()
{
	for (int32 index = mStops.Num() - 1; index >= 0; --index)
	{
		if (!IsValidStop(index))
		{
			mStops.RemoveAt(index);
			mCurrentStop -= int32(index < mCurrentStop);
		}
	}
	if (!mStops.IsValidIndex(mCurrentStop))
	{
		mCurrentStop = 0;
	}
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPRailroadTimeTable, mStops, this);
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPRailroadTimeTable, mCurrentStop, this);
}
