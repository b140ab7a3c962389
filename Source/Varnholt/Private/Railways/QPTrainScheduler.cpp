#include "Railways/QPTrainScheduler.h"

#include "Railways/ChangedTrackEnds.h"
#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/RailroadNavigation.h"
#include "VarnholtLog.h"

using FReservation = FQPRailroadBlockReservation;
using EStatus = ERailroadBlockReservationStatus;

// Scheduler data of a train

void FTrainSchedulerInfo::AddReservation(const TWeakPtr<FReservation>& reservation)
{
	const TSharedPtr<FReservation> added = reservation.Pin();
	const int32 next = Reservations.IndexOfByPredicate(
		[&added](const TWeakPtr<FReservation>& handle)
		{
			const TSharedPtr<FReservation> other = handle.Pin();
			return added && other && other->EntrySegment > added->EntrySegment;
		});
	Reservations.Insert(reservation, next != INDEX_NONE ? next : Reservations.Num());
	HasPendingReservations = true;
}

TSharedPtr<FReservation> FTrainSchedulerInfo::FindReservation(const TSharedPtr<FQPRailroadSignalBlock>& block) const
{
	for (const TWeakPtr<FReservation>& handle : Reservations)
	{
		const TSharedPtr<FReservation> reservation = handle.Pin();
		if (reservation && reservation->Block.Pin() == block)
		{
			return reservation;
		}
	}
	return nullptr;
}

void FTrainSchedulerInfo::CancelReservations()
{
	while (!Reservations.IsEmpty())
	{
		if (const TSharedPtr<FReservation> reservation = Reservations.Pop().Pin())
		{
			reservation->Cancel();
		}
	}
	HasPendingReservations = false;
}

void AQPTrainScheduler::AddTrain(AQPTrain* train)
{
	RemoveTrain(train);
	mTrains.Add(train, MakeUnique<FTrainSchedulerInfo>(train));
}

void AQPTrainScheduler::RemoveTrain(AQPTrain* train)
{
	check(train);
	if (const TUniquePtr<FTrainSchedulerInfo>* const info = mTrains.Find(train))
	{
		(*info)->CancelReservations();
		mTrains.Remove(train);
	}
}

void AQPTrainScheduler::TickScheduler()
{
	UpdateReservations();
	MakeNewReservations();
	UpdateDependencies();
	UpdatePrioritiesAndSort();
	if (mIsBlackBoxEnabled)
	{
		Debug_UpdateBlackBox();
	}
	ApproveReservations();
}

int32 AQPTrainScheduler::GetNextReservationNumber()
{
	mReservationNumber = (mReservationNumber + 1) % mMaxReservationNumber;
	return mReservationNumber;
}

// Existing reservations

/** Keeps only the tracks beyond the one that the train is on. The reservation's entry signal must have been passed. */
static void RemovePassedTracks(FReservation& reservation, int32 current)
{
	if (current > reservation.LastUpdatedSegment)
	{
		reservation.LastUpdatedSegment = current;
		const int32 numPassed = reservation.RemainingTracks.Num() - reservation.ExitSegment + current;
		if (numPassed > 0)
		{
			reservation.RemainingTracks.RemoveAt(0, FMath::Min(numPassed, reservation.RemainingTracks.Num()));
		}
		reservation.UpdateRemainingTracks();
	}
}

void AQPTrainScheduler::UpdateReservations()
{
	for (const auto& [train, info] : mTrains)
	{
		const FTrainAtcData& atc = train->GetAtcData();
		if (atc.Path != info->Path)
		{
			UE_LOG(LogRailroad, Verbose,
				TEXT("UpdateReservations, train '%s', path has changed, cancel %i previous reservation(s)."),
				*train->GetTrainName().ToString(), info->Reservations.Num());
			info->CancelReservations();
			info->Path = atc.Path;
			continue;
		}
		info->HasPendingReservations = false;
		for (const TWeakPtr<FReservation>& handle : info->Reservations)
		{
			const TSharedPtr<FReservation> reservation = handle.Pin();
			if (reservation && reservation->Status == EStatus::RBRS_Approved)
			{
				UpdateApprovedReservation(*reservation);
			}
			else if (reservation && reservation->Status == EStatus::RBRS_Pending)
			{
				info->HasPendingReservations = true;
				if (reservation->IsPathReservation && reservation->EntrySegment == INDEX_NONE)
				{
					// Inside the block, the train moves on without approval. Otherwise, it would soon stand on tracks that it waits for.
					RemovePassedTracks(*reservation, atc.CurrentPathSegment);
				}
			}
		}
		info->Reservations.RemoveAll(
			[](const TWeakPtr<FReservation>& handle)
			{
				const TSharedPtr<FReservation> reservation = handle.Pin();
				return !reservation || reservation->Status == EStatus::RBRS_Cancelled;
			});
	}
}

void AQPTrainScheduler::UpdateApprovedReservation(FReservation& reservation) const
{
	const TSharedPtr<FQPRailroadSignalBlock> block = reservation.Block.Pin();
	const AQPTrain* const train = reservation.Train.Get();
	check(train);
	const int32 current = train->GetAtcData().CurrentPathSegment;
	if (!block)
	{
		return;
	}
	if (!reservation.IsPathReservation)
	{
		if (block->IsPathBlock() && current > reservation.ExitSegment)
		{
			UE_LOG(LogRailroad, Verbose,
				TEXT("RailroadBlockReservation::Update, train '%s', cancelling exclusive reservation inside path block, exit "
					 "segment "
					 "'%i' was passed, current '%i'."),
				*train->GetTrainName().ToString(), reservation.ExitSegment, current);
			reservation.Cancel();
		}
		else if (!block->IsPathBlock() && current > reservation.EntrySegment)
		{
			UE_LOG(LogRailroad, Verbose,
				TEXT("RailroadBlockReservation::Update, train '%s', cancelling exclusive reservation inside block, entry segment "
					 "'%i' was passed, current '%i'."),
				*train->GetTrainName().ToString(), reservation.EntrySegment, current);
			reservation.Cancel();
		}
	}
	else if (reservation.EntrySegment != INDEX_NONE)
	{
		if (current > reservation.EntrySegment)
		{
			UE_LOG(LogRailroad, Verbose,
				TEXT(
					"RailroadBlockReservation::Update, train '%s', passed the entry segment '%i' for a path reservation, current "
					"'%i'."),
				*train->GetTrainName().ToString(), reservation.EntrySegment, current);
			reservation.EntrySignal = nullptr;
			reservation.EntrySegment = INDEX_NONE;
			reservation.UpdateSignalAspects();
		}
	}
	else if (current > reservation.ExitSegment)
	{
		UE_LOG(LogRailroad, Verbose,
			TEXT("RailroadBlockReservation::Update, train '%s', cancelling path reservation, exit segment '%i' was passed, "
				 "current "
				 "'%i'."),
			*train->GetTrainName().ToString(), reservation.ExitSegment, current);
		reservation.Cancel();
	}
	else
	{
		RemovePassedTracks(reservation, current);
	}
}

// New reservations

void AQPTrainScheduler::MakeNewReservations()
{
	for (const auto& [train, info] : mTrains)
	{
		if (info->Path)
		{
			ReserveFromInside(*info);
			ReserveBehindSignals(*info);
		}
	}
}

void AQPTrainScheduler::AddChain(FTrainSchedulerInfo& info, TWeakPtr<FReservation> reservation)
{
	if (reservation.IsValid())
	{
		info.ReservationNumber = GetNextReservationNumber();
	}
	while (reservation.IsValid())
	{
		info.AddReservation(reservation);
		reservation = MakeNextReservation(info, reservation);
	}
}

TWeakPtr<FReservation> AQPTrainScheduler::MakeNextReservation(
	const FTrainSchedulerInfo& info, const TWeakPtr<FReservation>& previous) const
{
	const TSharedPtr<FReservation> reservation = previous.Pin();
	AQPBuildableRailroadSignal* const signal = reservation ? reservation->ExitSignal.Get() : nullptr;
	AQPTrain* const train = reservation ? reservation->Train.Get() : nullptr;
	const TSharedPtr<FQPRailroadSignalBlock> block = signal ? signal->GetObservedBlock().Pin() : nullptr;
	const auto isThere = [signal](const TWeakPtr<FReservation>& handle)
	{
		const TSharedPtr<FReservation> other = handle.Pin();
		return other && other->EntrySignal == signal;
	};
	if (!train || !block || block->GetBlockValidation() != ERailroadBlockValidation::RBV_Valid ||
		info.Reservations.ContainsByPredicate(isThere))
	{
		return nullptr;
	}
	return block->IsPathBlock() ? block->CreatePathReservation(train, signal, reservation->ExitSegment, train->GetAtcData().Path)
								: block->CreateExclusiveReservation(train, signal, reservation->ExitSegment);
}

void AQPTrainScheduler::ReserveFromInside(FTrainSchedulerInfo& info)
{
	const FTrainAtcData& atc = info.Train->GetAtcData();
	const UQPRailroadTrackConnectionComponent* const connection = atc.CurrentConnection.Get();
	const TSharedPtr<FQPRailroadSignalBlock> block = connection ? connection->GetSignalBlock().Pin() : nullptr;
	if (!block || !block->IsPathBlock() || block->GetBlockValidation() != ERailroadBlockValidation::RBV_Valid ||
		info.FindReservation(block))
	{
		return;
	}
	AddChain(info, block->CreatePathReservationFromInside(info.Train, atc.CurrentPathSegment, info.Path));
	const auto approve = [&](int32 index)
	{
		const TSharedPtr<FReservation> reservation =
			info.Reservations.IsValidIndex(index) ? info.Reservations[index].Pin() : nullptr;
		if (reservation && reservation->Status == EStatus::RBRS_Pending)
		{
			ApproveReservation(*reservation);
		}
		return reservation && reservation->Status == EStatus::RBRS_Approved;
	};
	if (approve(info.Reservations.Num() - 1))
	{
		approve(0);
	}
}

void AQPTrainScheduler::ReserveBehindSignals(FTrainSchedulerInfo& info)
{
	// Time until the brakes take effect.
	constexpr float SecondsToBrake = 1;
	const FTrainAtcData& atc = info.Train->GetAtcData();
	const float way = atc.BrakeDistance + atc.Speed * SecondsToBrake;
	for (const FTrainAtcPoint& point : atc.TargetPoints)
	{
		const UQPRailroadTrackConnectionComponent* const connection = point.TrackConnection;
		AQPBuildableRailroadSignal* const signal = IsValid(connection) ? connection->GetFacingSignal() : nullptr;
		if (!signal)
		{
			continue;
		}
		const TSharedPtr<FQPRailroadSignalBlock> block = signal->GetObservedBlock().Pin();
		const bool isNext = connection == atc.NextSignal.Connection.Get();
		if (!block || signal->GetBlockValidation() != ERailroadBlockValidation::RBV_Valid)
		{
			return;
		}
		if (signal->IsPathSignal())
		{
			// Reserves a path through the block that begins at this signal. The train waits until the reservation is approved.
			if (isNext && signal->GetAspect() == ERailroadSignalAspect::RSA_Stop &&
				atc.NextSignal.Aspect == ERailroadSignalAspect::RSA_Stop && !info.FindReservation(block))
			{
				AddChain(info, block->CreatePathReservation(info.Train, signal, point.PathSegment, info.Path));
				if (atc.BrakeDistance > point.Distance)
				{
					ApproveChain(info, nullptr);
				}
			}
			return;
		}
		// Nothing has to be reserved yet if the train can still stop before this signal, or has to stop there anyway.
		if (point.Distance >= way || signal->GetAspect() != ERailroadSignalAspect::RSA_Clear)
		{
			return;
		}
		TSharedPtr<FReservation> reservation = info.FindReservation(block);
		if (!reservation)
		{
			const TWeakPtr<FReservation> handle = block->CreateExclusiveReservation(info.Train, signal, point.PathSegment);
			info.ReservationNumber = GetNextReservationNumber();
			info.AddReservation(handle);
			reservation = handle.Pin();
		}
		if (reservation && reservation->Status == EStatus::RBRS_Pending)
		{
			ApproveReservation(*reservation);
		}
	}
}

// Order in which reservations are approved

void AQPTrainScheduler::FindBlockingTrains(const FReservation& reservation, TSet<AQPTrain*>& inout_trains)
{
	const TSharedPtr<FQPRailroadSignalBlock> block = reservation.Block.Pin();
	if (block && reservation.Status == EStatus::RBRS_Pending)
	{
		block->FindOverlappingTrains(&reservation, inout_trains);
		block->FindOverlappingApprovedReservations(&reservation, inout_trains);
	}
}

void AQPTrainScheduler::UpdateDependencies()
{
	TSet<AQPTrain*> trains;
	for (const auto& [train, info] : mTrains)
	{
		info->Dependencies.Reset();
		trains.Reset();
		for (const TWeakPtr<FReservation>& handle : info->Reservations)
		{
			if (const TSharedPtr<FReservation> reservation = handle.Pin())
			{
				FindBlockingTrains(*reservation, trains);
			}
		}
		for (AQPTrain* const other : trains)
		{
			if (mTrains.Contains(other))
			{
				info->Dependencies.Add(other);
			}
		}
	}
}

void AQPTrainScheduler::UpdatePrioritiesAndSort()
{
	TArray<FTrainSchedulerInfo*> unresolved;
	for (const auto& [train, info] : mTrains)
	{
		info->DependencyLevel = info->Dependencies.IsEmpty() ? 0 : INDEX_NONE;
		if (!info->Dependencies.IsEmpty())
		{
			unresolved.Add(info.Get());
		}
	}
	const auto resolve = [this](FTrainSchedulerInfo* info)
	{
		int32 highest = 0;
		for (const TWeakObjectPtr<AQPTrain>& other : info->Dependencies)
		{
			const int32 level = mTrains[other.Get()]->DependencyLevel;
			if (level < 0)
			{
				return false;
			}
			highest = FMath::Max(highest, level);
		}
		info->DependencyLevel = highest + 1;
		return true;
	};
	// One pass is usually enough, because the last tick has sorted the trains by DependencyLevel.
	while (unresolved.RemoveAll(resolve) > 0)
	{
	}
	// Trains that wait for each other come last.
	for (FTrainSchedulerInfo* const info : unresolved)
	{
		info->DependencyLevel = mTrains.Num();
	}
	for (const auto& [train, info] : mTrains)
	{
		info->Priority = uint32(info->ReservationNumber % mMaxReservationNumber) +
						 uint32(mMaxReservationNumber) * uint32(info->DependencyLevel);
	}
	mTrains.ValueStableSort([](const TUniquePtr<FTrainSchedulerInfo>& a, const TUniquePtr<FTrainSchedulerInfo>& b)
		{ return a->Priority < b->Priority; });
}

void AQPTrainScheduler::ApproveReservation(FReservation& reservation)
{
	const TSharedPtr<FQPRailroadSignalBlock> block = reservation.Block.Pin();
	if (block && !block->HasOverlappingTrains(&reservation) && !block->HasOverlappingApprovedReservations(&reservation))
	{
		reservation.Approve();
	}
}

void AQPTrainScheduler::ApproveReservation(FReservation& reservation, const TSet<TWeakObjectPtr<AQPTrain>>& dependencies)
{
	const TSharedPtr<FQPRailroadSignalBlock> block = reservation.Block.Pin();
	if (block && (dependencies.IsEmpty() || !block->HasOverlappingPendingReservationsForDependencies(&reservation, dependencies)))
	{
		ApproveReservation(reservation);
	}
}

bool AQPTrainScheduler::ApproveChain(FTrainSchedulerInfo& info, const TSet<TWeakObjectPtr<AQPTrain>>* dependencies)
{
	const auto approve = [dependencies](FReservation& reservation)
	{
		dependencies ? ApproveReservation(reservation, *dependencies) : ApproveReservation(reservation);
		return reservation.Status == EStatus::RBRS_Approved;
	};
	const TSharedPtr<FReservation> last = info.Reservations.IsEmpty() ? nullptr : info.Reservations.Last().Pin();
	if (!last || last->Status == EStatus::RBRS_Cancelled)
	{
		return false;
	}
	bool isAnyApproved = false;
	if (last->Status == EStatus::RBRS_Pending)
	{
		if (!approve(*last))
		{
			return false;
		}
		isAnyApproved = true;
	}
	for (const TWeakPtr<FReservation>& handle : info.Reservations)
	{
		const TSharedPtr<FReservation> reservation = handle.Pin();
		if (reservation && reservation->Status == EStatus::RBRS_Pending)
		{
			if (!approve(*reservation))
			{
				break;
			}
			isAnyApproved = true;
		}
	}
	return isAnyApproved;
}

void AQPTrainScheduler::ApproveReservations()
{
	for (const auto& [train, info] : mTrains)
	{
		if (!info->HasPendingReservations)
		{
			continue;
		}
		UE_LOG(LogRailroad, Verbose,
			TEXT("ApproveReservations: Train '%s' has one or more reservation that needs approval, total reservations: %i."),
			*train->GetTrainName().ToString(), info->Reservations.Num());
		// Approves the reservations of only one train per tick, because the dependencies of the other trains have to be updated afterwards.
		if (ApproveChain(*info, &info->Dependencies))
		{
			return;
		}
	}
}

// Restoring reservations after blocks were replaced

int32 AQPTrainScheduler::GetLastApprovedSegment(const AQPTrain* train) const
{
	int32 last = INDEX_NONE;
	const TUniquePtr<FTrainSchedulerInfo>* const info = mTrains.Find(const_cast<AQPTrain*>(train));
	for (const TWeakPtr<FReservation>& handle : info ? (*info)->Reservations : TArray<TWeakPtr<FReservation>>())
	{
		const TSharedPtr<FReservation> reservation = handle.Pin();
		if (reservation && reservation->Status == EStatus::RBRS_Approved)
		{
			last = FMath::Max(last, reservation->IsPathReservation ? reservation->ExitSegment : reservation->EntrySegment + 1);
		}
	}
	return last;
}

/** Updates the index of the path segment that ends at `signal`, because split tracks add segments. */
static void FollowPath(const FTrainAtcData& atc, const TWeakObjectPtr<AQPBuildableRailroadSignal>& signal, int32& inout_segment)
{
	const TArray<FRailroadPathPoint>& points = atc.Path->PathPoints;
	const UQPRailroadTrackConnectionComponent* const connection =
		points.IsValidIndex(inout_segment) ? points[inout_segment].TrackConnection.Get() : nullptr;
	if (signal.IsValid() && !(connection && connection->GetFacingSignal() == signal.Get()))
	{
		const int32 segment = atc.FindSegment(signal.Get());
		inout_segment = segment != INDEX_NONE ? segment : inout_segment;
	}
}

/** Approved reservation of a removed signal block. Has to be made again for the new block. */
struct AQPTrainScheduler::FLostReservation
{
	FTrainSchedulerInfo* Info;
	TWeakObjectPtr<AQPBuildableRailroadSignal> EntrySignal;
	/** Distance left until the train would have to brake for the signal. */
	float Room;
};

void AQPTrainScheduler::RestoreReservations(const FChangedTrackEnds& changedEnds)
{
	TArray<FLostReservation> lost = MendPaths(changedEnds);
	// Trains that can no longer stop before their signal (negative Room) come first.
	lost.StableSort([](const FLostReservation& a, const FLostReservation& b) { return a.Room < b.Room; });
	for (const FLostReservation& reservation : lost)
	{
		ReserveAgain(reservation);
	}
}

TArray<AQPTrainScheduler::FLostReservation> AQPTrainScheduler::MendPaths(const FChangedTrackEnds& changedEnds)
{
	TArray<FLostReservation> lost;
	for (const auto& [train, info] : mTrains)
	{
		FTrainAtcData& atc = train->GetMutableAtcData();
		const bool isOnItsWay = info->Path && info->Path == atc.Path;
		// The track below the train may have been split, so LookAhead has to find the train's position again.
		atc.OnTracksChanged();
		const bool knowsTheWay = atc.HasPath() && train->LookAhead(changedEnds.IsEmpty() ? nullptr : &changedEnds);
		if (!isOnItsWay || !knowsTheWay)
		{
			continue;
		}
		for (const TWeakPtr<FReservation>& handle : TArray(info->Reservations))
		{
			const TSharedPtr<FReservation> reservation = handle.Pin();
			if (!reservation)
			{
				continue;
			}
			if (reservation->Block.IsValid())
			{
				FollowPath(atc, reservation->EntrySignal, reservation->EntrySegment);
				FollowPath(atc, reservation->ExitSignal, reservation->ExitSegment);
				continue;
			}
			info->Reservations.Remove(handle);
			const bool isInside = reservation->IsPathReservation && reservation->EntrySegment == INDEX_NONE;
			if (reservation->Status == EStatus::RBRS_Approved && !isInside && reservation->EntrySignal.IsValid())
			{
				const FTrainAtcPoint* const point = atc.TargetPoints.FindByPredicate([&](const FTrainAtcPoint& candidate)
					{ return candidate.TrackConnection->GetFacingSignal() == reservation->EntrySignal.Get(); });
				// TargetPoints contains only signals near the train. For other signals, the distance is FLT_MAX, so that their reservations
				// are restored last.
				lost.Add({info.Get(), reservation->EntrySignal, point ? point->Distance - atc.BrakeDistance : FLT_MAX});
			}
		}
		ReserveFromInside(*info);
	}
	return lost;
}

void AQPTrainScheduler::ReserveAgain(const FLostReservation& lost)
{
	FTrainSchedulerInfo& info = *lost.Info;
	AQPBuildableRailroadSignal* const signal = lost.EntrySignal.Get();
	const TSharedPtr<FQPRailroadSignalBlock> block = signal->GetObservedBlock().Pin();
	TSharedPtr<FReservation> reservation = block ? info.FindReservation(block) : nullptr;
	const int32 segment = info.Train->GetAtcData().FindSegment(signal);
	if (block && !reservation && segment != INDEX_NONE)
	{
		const TWeakPtr<FReservation> handle = block->IsPathBlock()
												  ? block->CreatePathReservation(info.Train, signal, segment, info.Path)
												  : block->CreateExclusiveReservation(info.Train, signal, segment);
		reservation = handle.Pin();
		if (reservation)
		{
			info.AddReservation(handle);
		}
	}
	if (reservation && reservation->Status == EStatus::RBRS_Pending)
	{
		ApproveReservation(*reservation);
	}
}
