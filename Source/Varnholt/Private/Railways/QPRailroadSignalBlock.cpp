#include "Railways/QPRailroadSignalBlock.h"

#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"
#include "Railways/RailroadNavigation.h"
#include "VarnholtLog.h"

static FString GetTrainName(const AQPRailroadVehicle* vehicle)
{
	const AQPTrain* const train = vehicle ? vehicle->GetTrain() : nullptr;
	return train ? train->GetTrainName().ToString() : FString(TEXT("Invalid Train"));
}

void FQPRailroadSignalBlock::SetIsPathBlock(bool isPathBlock)
{
	mIsPathBlock = isPathBlock;
	mQueuedReservations.Empty();
	mApprovedReservations.Empty();
	OnReservationsUpdated();
}

void FQPRailroadSignalBlock::OnReservationsUpdated()
{
	UE_LOG(LogRailroad, Verbose, TEXT("OnReservationsUpdated, Queued: %i, Approved: %i."), mQueuedReservations.Num(),
		mApprovedReservations.Num());
	mOnBlockChangedDelegate.Broadcast();
}

ERailroadBlockValidation FQPRailroadSignalBlock::GetBlockValidation() const
{
	return mContainsLoop                      ? ERailroadBlockValidation::RBV_ContainsLoop
		   : mHasNoExitSignals                ? ERailroadBlockValidation::RBV_NoExitSignals
		   : mContainsMixedEntrySignals       ? ERailroadBlockValidation::RBV_ContainsMixedEntrySignals
		   : mIsPathBlock && mContainsStation ? ERailroadBlockValidation::RBV_ContainsStation
											  : ERailroadBlockValidation::RBV_Valid;
}

ERailroadSignalAspect FQPRailroadSignalBlock::GetAspectFor(const AQPBuildableRailroadSignal* signal) const
{
	const auto isFor = [signal](const TSharedPtr<FQPRailroadBlockReservation>& reservation)
	{ return reservation->EntrySignal == signal; };
	const bool isClear = mIsPathBlock ? mApprovedReservations.ContainsByPredicate(isFor)
									  : !mIsOccupied && (mApprovedReservations.IsEmpty() || isFor(mApprovedReservations[0]));
	return signal && isClear ? ERailroadSignalAspect::RSA_Clear : ERailroadSignalAspect::RSA_Stop;
}

// Vehicles in the block

void FQPRailroadSignalBlock::BlockEntered(AQPRailroadVehicle* vehicle)
{
	UE_LOG(LogRailroad, VeryVerbose, TEXT("BlockEntered, '%s' entered into a block, belongs to '%s'."), *GetNameSafe(vehicle),
		*GetTrainName(vehicle));
	mOccupiedBy.Add(vehicle);
	UpdateOccupancy();
}

void FQPRailroadSignalBlock::BlockExited(AQPRailroadVehicle* vehicle)
{
	UE_LOG(LogRailroad, VeryVerbose, TEXT("BlockExited, '%s' exited from a signal block, belongs to '%s'."),
		*GetNameSafe(vehicle), *GetTrainName(vehicle));
	mOccupiedBy.RemoveSingle(vehicle);
	UpdateOccupancy();
}

void FQPRailroadSignalBlock::UpdateOccupancy()
{
	const bool isOccupied = !mOccupiedBy.IsEmpty();
	UE_LOG(LogRailroad, VeryVerbose, TEXT("UpdateOccupancy, Vehicles: %i, Old Occupied: %d, New Occupied: %d."),
		mOccupiedBy.Num(), mIsOccupied, isOccupied);
	if (Exchange(mIsOccupied, isOccupied) != isOccupied)
	{
		mOnBlockChangedDelegate.Broadcast();
	}
}

bool FQPRailroadSignalBlock::IsOccupiedBy(const AQPTrain* train) const
{
	return mOccupiedBy.ContainsByPredicate(
		[train](const TWeakObjectPtr<AQPRailroadVehicle>& vehicle) { return vehicle.IsValid() && vehicle->GetTrain() == train; });
}

TArray<AQPBuildableRailroadTrack*> FQPRailroadSignalBlock::GetTracksThroughBlock(int32 startIndex,
	const TSharedPtr<FRailroadPath>& path, TWeakObjectPtr<AQPBuildableRailroadSignal>& out_exitSignal, int32& out_exitIndex) const
{
	TArray<AQPBuildableRailroadTrack*> tracks;
	for (int32 index = startIndex; index < path->PathPoints.Num(); ++index)
	{
		const UQPRailroadTrackConnectionComponent* const connection = path->PathPoints[index].TrackConnection.Get();
		AQPBuildableRailroadTrack* const track = connection ? connection->GetTrack() : nullptr;
		if (!track)
		{
			return {};
		}
		if (track->GetSignalBlock().Pin().Get() == this)
		{
			tracks.Add(track);
			if (AQPBuildableRailroadSignal* const signal = connection->GetFacingSignal())
			{
				out_exitSignal = signal;
				out_exitIndex = index;
				return tracks;
			}
		}
	}
	return {};
}
