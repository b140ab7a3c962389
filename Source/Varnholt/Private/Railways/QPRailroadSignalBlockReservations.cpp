// Reservations of a signal block, and conflicts between them

#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"
#include "VarnholtLog.h"

using FReservation = FQPRailroadBlockReservation;

static FString GetTrainName(const AQPTrain* train)
{
	return train ? train->GetTrainName().ToString() : FString(TEXT("Invalid Train"));
}

// Functions of FQPRailroadBlockReservation

void FQPRailroadBlockReservation::Approve()
{
	if (const TSharedPtr<FQPRailroadSignalBlock> block = Block.Pin())
	{
		block->ApproveReservation(this);
	}
}

void FQPRailroadBlockReservation::Cancel()
{
	if (const TSharedPtr<FQPRailroadSignalBlock> block = Block.Pin())
	{
		block->CancelReservation(this);
	}
}

void FQPRailroadBlockReservation::UpdateSignalAspects()
{
	if (const TSharedPtr<FQPRailroadSignalBlock> block = Block.Pin())
	{
		block->OnReservationsUpdated();
	}
}

const TSet<AQPBuildableRailroadTrack*>& FQPRailroadBlockReservation::Tracks() const
{
	FillTrackCache();
	return CachedTracks;
}

const TSet<AQPBuildableRailroadTrack*>& FQPRailroadBlockReservation::OverlappingTracks() const
{
	FillTrackCache();
	return CachedOverlappingTracks;
}

void FQPRailroadBlockReservation::FillTrackCache() const
{
	if (!IsTrackCacheDirty)
	{
		return;
	}
	for (AQPBuildableRailroadTrack* const track : RemainingTracks)
	{
		CachedTracks.Add(track);
		for (AQPBuildableRailroadTrack* const other : track->GetOverlappingTracks())
		{
			CachedOverlappingTracks.Add(other);
		}
	}
	IsTrackCacheDirty = false;
}

void FQPRailroadBlockReservation::InvalidateTrackCache()
{
	IsTrackCacheDirty = true;
	CachedTracks.Reset();
	CachedOverlappingTracks.Reset();
}

// Creating, approving and canceling reservations

static TSharedPtr<FReservation> MakeReservation(const TSharedPtr<FQPRailroadSignalBlock>& block, AQPTrain* train,
	AQPBuildableRailroadSignal* entrySignal, int32 entrySegment, bool isPathReservation)
{
	check(train);
	check(block->IsPathBlock() || !isPathReservation);
	const TSharedPtr<FReservation> reservation = MakeShared<FReservation>();
	reservation->Block = block;
	reservation->Train = train;
	reservation->IsPathReservation = isPathReservation;
	reservation->EntrySignal = entrySignal;
	reservation->EntrySegment = entrySegment;
	return reservation;
}

TWeakPtr<FReservation> FQPRailroadSignalBlock::CreateExclusiveReservation(
	AQPTrain* train, AQPBuildableRailroadSignal* entrySignal, int32 entrySegment)
{
	check(entrySignal);
	UE_LOG(LogRailroad, Verbose, TEXT("CreateExclusiveReservation, Train '%s' is making a block reservation from entry '%s'."),
		*GetTrainName(train), *entrySignal->GetName());
	const TSharedPtr<FReservation> reservation = MakeReservation(AsShared(), train, entrySignal, entrySegment, false);
	mQueuedReservations.Add(reservation);
	return reservation;
}

TWeakPtr<FReservation> FQPRailroadSignalBlock::CreatePathReservation(
	AQPTrain* train, AQPBuildableRailroadSignal* entrySignal, int32 entrySegment, const TSharedPtr<FRailroadPath>& path)
{
	check(entrySignal);
	const TSharedPtr<FReservation> reservation = MakeReservation(AsShared(), train, entrySignal, entrySegment, true);
	reservation->RemainingTracks = GetTracksThroughBlock(entrySegment, path, reservation->ExitSignal, reservation->ExitSegment);
	if (reservation->ExitSignal == entrySignal)
	{
		UE_LOG(LogRailroad, Warning,
			TEXT("CreatePathReservation, Train '%s' failed to make a reservation, signal that looped into itself was found."),
			*GetTrainName(train));
		return nullptr;
	}
	if (reservation->RemainingTracks.IsEmpty())
	{
		UE_LOG(LogRailroad, Verbose,
			TEXT("CreatePathReservation, Train '%s' failed to make a reservation, path does not go through this block."),
			*GetTrainName(train));
		return nullptr;
	}
	UE_LOG(LogRailroad, Verbose, TEXT("CreatePathReservation, Train '%s' successfully created a new path reservation."),
		*GetTrainName(train));
	mQueuedReservations.Add(reservation);
	return reservation;
}

TWeakPtr<FReservation> FQPRailroadSignalBlock::CreatePathReservationFromInside(
	AQPTrain* train, int32 currentSegment, const TSharedPtr<FRailroadPath>& path)
{
	const TSharedPtr<FReservation> reservation = MakeReservation(AsShared(), train, nullptr, INDEX_NONE, true);
	reservation->RemainingTracks = GetTracksThroughBlock(currentSegment, path, reservation->ExitSignal, reservation->ExitSegment);
	if (reservation->RemainingTracks.IsEmpty())
	{
		UE_LOG(LogRailroad, Verbose,
			TEXT("CreatePathReservationFromInside, Train '%s' failed to make a reservation, path does not go through this "
				 "block."),
			*GetTrainName(train));
		return nullptr;
	}
	// Removes the first track from the list, because the train already stands on it.
	reservation->RemainingTracks.RemoveAt(0);
	UE_LOG(LogRailroad, Verbose, TEXT("CreatePathReservationFromInside, Train '%s' successfully created a new path reservation."),
		*GetTrainName(train));
	mQueuedReservations.Add(reservation);
	return reservation;
}

void FQPRailroadSignalBlock::ApproveReservation(FReservation* reservation)
{
	check(reservation);
	checkf(reservation->Block.Pin().Get() == this, TEXT("Given reservation is not from this block."));
	checkf(reservation->Status == ERailroadBlockReservationStatus::RBRS_Pending,
		TEXT("Only pending reservation can be approved, status is %i."), int32(reservation->Status));
	UE_LOG(LogRailroad, Verbose, TEXT("ApproveReservation, Reservation approved for train '%s'."),
		*GetTrainName(reservation->Train.Get()));
	const int32 index = mQueuedReservations.IndexOfByPredicate(
		[reservation](const TSharedPtr<FReservation>& other) { return other.Get() == reservation; });
	mApprovedReservations.Add(mQueuedReservations[index]);
	mQueuedReservations.RemoveAt(index);
	reservation->Status = ERailroadBlockReservationStatus::RBRS_Approved;
	OnReservationsUpdated();
}

void FQPRailroadSignalBlock::CancelReservation(FReservation* reservation)
{
	check(reservation);
	checkf(reservation->Block.Pin().Get() == this, TEXT("Given reservation is not from this block."));
	const auto isThis = [reservation](const TSharedPtr<FReservation>& other) { return other.Get() == reservation; };
	const int32 numQueued = mQueuedReservations.RemoveAll(isThis);
	const int32 numApproved = mApprovedReservations.RemoveAll(isThis);
	UE_LOG(LogRailroad, Verbose, TEXT("CancelReservation, cancelled %i queued and %i approved reservation(s) for train '%s'."),
		numQueued, numApproved, *GetTrainName(reservation->Train.Get()));
	reservation->Status = ERailroadBlockReservationStatus::RBRS_Cancelled;
	OnReservationsUpdated();
}

// Conflicts between reservations. A reservation of the whole block conflicts with all others.

bool FQPRailroadSignalBlock::AreReservationsOverlapping(const FReservation& a, const FReservation& b) const
{
	return !a.IsPathReservation || !b.IsPathReservation ||
		   b.RemainingTracks.ContainsByPredicate([&a](AQPBuildableRailroadTrack* track)
			   { return a.Tracks().Contains(track) || a.OverlappingTracks().Contains(track); });
}

void FQPRailroadSignalBlock::FindOverlappingApprovedReservations(
	const FReservation* reservation, TSet<AQPTrain*>& inout_trains) const
{
	for (const TSharedPtr<FReservation>& approved : mApprovedReservations)
	{
		if (approved->Train.IsValid() && AreReservationsOverlapping(*approved, *reservation))
		{
			inout_trains.Add(approved->Train.Get());
		}
	}
}

bool FQPRailroadSignalBlock::HasOverlappingApprovedReservations(const FReservation* reservation) const
{
	return mApprovedReservations.ContainsByPredicate(
		[&](const TSharedPtr<FReservation>& approved) { return AreReservationsOverlapping(*approved, *reservation); });
}

bool FQPRailroadSignalBlock::HasOverlappingPendingReservationsForDependencies(
	const FReservation* reservation, const TSet<TWeakObjectPtr<AQPTrain>>& dependencies) const
{
	return mQueuedReservations.ContainsByPredicate([&](const TSharedPtr<FReservation>& queued)
		{ return dependencies.Contains(queued->Train) && AreReservationsOverlapping(*queued, *reservation); });
}

void FQPRailroadSignalBlock::FindOverlappingTrains(const FReservation* reservation, TSet<AQPTrain*>& inout_trains) const
{
	const auto add = [&inout_trains](const AQPRailroadVehicle* vehicle)
	{
		if (vehicle && vehicle->GetTrain())
		{
			inout_trains.Add(vehicle->GetTrain());
		}
	};
	const auto addAllOn = [&add](const TSet<AQPBuildableRailroadTrack*>& tracks)
	{
		for (const AQPBuildableRailroadTrack* const track : tracks)
		{
			for (const AQPRailroadVehicle* const vehicle : track->GetVehicles())
			{
				add(vehicle);
			}
		}
	};
	if (!reservation->IsPathReservation)
	{
		for (const TWeakObjectPtr<AQPRailroadVehicle>& vehicle : mOccupiedBy)
		{
			add(vehicle.Get());
		}
	}
	else if (mIsOccupied)
	{
		addAllOn(reservation->Tracks());
		addAllOn(reservation->OverlappingTracks());
	}
}

bool FQPRailroadSignalBlock::HasOverlappingTrains(const FReservation* reservation) const
{
	const auto isAnyOccupied = [](const TSet<AQPBuildableRailroadTrack*>& tracks)
	{
		for (const AQPBuildableRailroadTrack* const track : tracks)
		{
			if (track->IsOccupied())
			{
				return true;
			}
		}
		return false;
	};
	return mIsOccupied && (!reservation->IsPathReservation || isAnyOccupied(reservation->Tracks()) ||
							  isAnyOccupied(reservation->OverlappingTracks()));
}
