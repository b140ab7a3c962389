// Debug output of the scheduler, to find out why trains wait or collide

#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainScheduler.h"
#include "VarnholtLog.h"

// Black box: records the scheduler's state, so that errors can be analyzed later

void FBlackBoxRecorder::Commit()
{
	uint32 hash = 0;
	for (const FString& line : Lines)
	{
		hash = HashCombine(hash, GetTypeHash(line));
	}
	if (hash != LastCommitHash)
	{
		LastCommitHash = hash;
		++CommitCount;
		Lines.Insert(FString::Printf(TEXT("=========== Black Box Commit Start [%i] ==============="), CommitCount), 0);
		Lines.Add(FString::Printf(TEXT("=========== Black Box Commit End [%i] ==============="), CommitCount));
		if (MaxCommits != 0)
		{
			UE_LOG(LogBlackBox, Log, TEXT("Black Box Commit [%i]"), CommitCount);
			Commits.Add(Lines);
			while (Commits.Num() > MaxCommits)
			{
				Commits.RemoveAt(0);
			}
		}
		else
		{
			for (const FString& line : Lines)
			{
				UE_LOG(LogBlackBox, Log, TEXT("%s"), *line);
			}
		}
	}
	Lines.Empty();
}

void FBlackBoxRecorder::Dump() const
{
	for (const TArray<FString>& commit : Commits)
	{
		for (const FString& line : commit)
		{
			UE_LOG(LogBlackBox, Log, TEXT("%s"), *line);
		}
	}
}

void AQPTrainScheduler::Debug_EnableBlackBox(bool isEnabled, int32 historySize)
{
	mIsBlackBoxEnabled = isEnabled;
	if (isEnabled)
	{
		mBlackBox = {.MaxCommits = FMath::Max(historySize, 0)};
	}
}

static FString JoinNames(const TArray<AQPTrain*>& trains)
{
	TArray<FString> names;
	for (const AQPTrain* const train : trains)
	{
		names.Add(train ? train->GetTrainName().ToString() : TEXT("null"));
	}
	return FString::Join(names, TEXT(", "));
}

template <typename Function>
void AQPTrainScheduler::Debug_Describe(const TCHAR* vehiclesLabel, const Function& line) const
{
	const TPair<AQPTrain*, AQPTrain*> deadlock = Debug_CheckForDeadlock();
	for (const auto& [train, info] : mTrains)
	{
		if (!train->IsSelfDrivingEnabled())
		{
			continue;
		}
		TArray<AQPTrain*> dependencies;
		for (const TWeakObjectPtr<AQPTrain>& other : info->Dependencies)
		{
			dependencies.Add(other.Get());
		}
		line(0, FString::Printf(TEXT("Priority: %06i, Train: %s, Dependency Level: %i, RN: %i, Potential Deadlock: %s, "
									 "Reservations: %i, Dependencies: %i {%s}"),
					int32(info->Priority), *train->GetTrainName().ToString(), info->DependencyLevel, info->ReservationNumber,
					deadlock.Key == train || deadlock.Value == train ? TEXT("Yes") : TEXT("No"), info->Reservations.Num(),
					dependencies.Num(), *JoinNames(dependencies)));
		for (const TWeakPtr<FReservation>& handle : info->Reservations)
		{
			const TSharedPtr<FReservation> reservation = handle.Pin();
			if (!reservation)
			{
				continue;
			}
			const TCHAR* const label = reservation->IsPathReservation ? TEXT("P") : TEXT("E");
			const int32 segments = reservation->RemainingTracks.Num();
			if (reservation->Status != ERailroadBlockReservationStatus::RBRS_Pending)
			{
				const bool isApproved = reservation->Status == ERailroadBlockReservationStatus::RBRS_Approved;
				line(1, FString::Printf(
							TEXT("%s: %s, Segments: %i"), label, isApproved ? TEXT("Approved") : TEXT("Cancelled"), segments));
				continue;
			}
			TSet<AQPTrain*> vehicles;
			TSet<AQPTrain*> reservations;
			if (const TSharedPtr<FQPRailroadSignalBlock> block = reservation->Block.Pin())
			{
				block->FindOverlappingTrains(reservation.Get(), vehicles);
				block->FindOverlappingApprovedReservations(reservation.Get(), reservations);
			}
			line(1, FString::Printf(TEXT("%s: Pending, Segments: %i, Dependencies: [%s] %i {%s} [R] %i {%s}"), label, segments,
						vehiclesLabel, vehicles.Num(), *JoinNames(vehicles.Array()), reservations.Num(),
						*JoinNames(reservations.Array())));
		}
	}
}

void AQPTrainScheduler::Debug_UpdateBlackBox()
{
	const TPair<AQPTrain*, AQPTrain*> deadlock = Debug_CheckForDeadlock();
	Debug_Describe(TEXT("P"), [this](int32, const FString& line) { mBlackBox.Lines.Add(line); });
	mBlackBox.Commit();
	const auto tell = [this](const FString& line)
	{
		mBlackBox.Lines.Add(line);
		mBlackBox.Commit();
		mBlackBox.Dump();
		mIsBlackBoxEnabled = false;
	};
	const auto stands = [](const AQPTrain* train) { return train && FMath::Abs(train->GetAtcData().Speed) <= 1e-8f; };
	if (stands(deadlock.Key) || stands(deadlock.Value))
	{
		tell(FString::Printf(TEXT("[DEADLOCK] Deadlock detected between %s and %s."), *deadlock.Key->GetTrainName().ToString(),
			*deadlock.Value->GetTrainName().ToString()));
	}
	const TArray<AQPTrain*> derailed = Debug_CheckForDerailments();
	if (!derailed.IsEmpty())
	{
		tell(FString::Printf(
			TEXT("[COLLISION] Collision detected, the following trains have derailed: %s."), *JoinNames(derailed)));
	}
}

TPair<AQPTrain*, AQPTrain*> AQPTrainScheduler::Debug_CheckForDeadlock() const
{
	TMap<AQPTrain*, TSet<AQPTrain*>> blockedBy;
	for (const auto& [train, info] : mTrains)
	{
		TSet<AQPTrain*>& others = blockedBy.Add(train);
		for (const TWeakPtr<FReservation>& handle : info->Reservations)
		{
			if (const TSharedPtr<FReservation> reservation = handle.Pin())
			{
				FindBlockingTrains(*reservation, others);
			}
		}
	}
	for (const auto& [train, others] : blockedBy)
	{
		for (AQPTrain* const other : others)
		{
			const TSet<AQPTrain*>* const theirs = blockedBy.Find(other);
			if (theirs && theirs->Contains(train))
			{
				return {train, other};
			}
		}
	}
	return {nullptr, nullptr};
}

TArray<AQPTrain*> AQPTrainScheduler::Debug_CheckForDerailments() const
{
	TArray<AQPTrain*> derailed;
	for (const auto& [train, info] : mTrains)
	{
		if (train->IsDerailed())
		{
			derailed.Add(train);
		}
	}
	return derailed;
}

void AQPTrainScheduler::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.SetFont(GEngine->GetSmallFont());
	lines.SetDrawColor(FColor::White);
	if (!info.IsDisplayOn(TEXT("TrainScheduler")))
	{
		return;
	}
	constexpr float Indent = 8;
	lines.DrawString(FString::Printf(TEXT("Scheduled Trains: %i"), mTrains.Num()));
	Debug_Describe(TEXT("T"), [&](int32 level, const FString& line) { lines.DrawString(line, Indent * float(level + 1)); });
	lines.ShiftYDrawPosition(10);
	lines.AddColumnIfNeeded();
}
