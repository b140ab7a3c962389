#include "Vehicles/QPDrivingTargetList.h"

#include "Containers/Set.h"
#include "Engine/World.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"

AQPDrivingTargetList::AQPDrivingTargetList()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPDrivingTargetList::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPDrivingTargetList, mFirst);
	DOREPLIFETIME(AQPDrivingTargetList, mLast);
	DOREPLIFETIME(AQPDrivingTargetList, mTargetCount);
	DOREPLIFETIME(AQPDrivingTargetList, mVehicleType);
	DOREPLIFETIME(AQPDrivingTargetList, mIsPathVisible);
	DOREPLIFETIME(AQPDrivingTargetList, mIsTemporary);
	DOREPLIFETIME(AQPDrivingTargetList, mPathFuelConsumption);
}

template <typename Function>
void AQPDrivingTargetList::ForEachTarget(Function&& function) const
{
	AQPTargetPoint* next = nullptr;
	for (AQPTargetPoint* target = mFirst; IsValid(target); target = next)
	{
		// Read before the call, because the function may destroy the point.
		next = target->GetNext();
		function(target);
	}
}

void AQPDrivingTargetList::BeginPlay()
{
	Super::BeginPlay();
	AQPVehicleSubsystem* const vehicles = HasAuthority() && !mIsTemporary ? AQPVehicleSubsystem::Get(GetWorld()) : nullptr;
	if (vehicles)
	{
		vehicles->AddTargetList(this);
	}
	ForEachTarget(
		[this](AQPTargetPoint* target)
		{
			target->SetOwningList(this);
			target->SetVisibility(mIsPathVisible);
		});
}

void AQPDrivingTargetList::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	DestroyLocalActors();
	if (reason != EEndPlayReason::Destroyed || !HasAuthority())
	{
		return;
	}
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->RemoveTargetList(this);
	}
	ForgetIntersectingTargets();
	ForEachTarget([](AQPTargetPoint* target) { target->Destroy(); });
	mFirst = nullptr;
	mLast = nullptr;
}

void AQPDrivingTargetList::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	TakeOver(mFirst);
}

void AQPDrivingTargetList::TakeOver(AQPTargetPoint* first)
{
	mFirst = first;
	// Stops at known points, because a damaged save may contain a cycle.
	TSet<const AQPTargetPoint*> known;
	AQPTargetPoint* last = nullptr;
	for (AQPTargetPoint* target = mFirst; IsValid(target) && !known.Contains(target); target = target->GetNext())
	{
		known.Add(target);
		target->SetOwningList(this);
		last = target;
	}
	mLast = last;
	mFirst = last ? mFirst.Get() : nullptr;
	if (last)
	{
		last->SetNext(nullptr);
	}
}

// Points of the route

AQPTargetPoint* AQPDrivingTargetList::GetNextTarget(const AQPTargetPoint* target) const
{
	AQPTargetPoint* const next = target ? target->GetNext() : nullptr;
	return next ? next : mFirst.Get();
}

AQPTargetPoint* AQPDrivingTargetList::FindPreviousTarget(const AQPTargetPoint* target) const
{
	AQPTargetPoint* previous = target && target == mFirst ? mLast.Get() : nullptr;
	ForEachTarget([&](AQPTargetPoint* other) { previous = target && other->GetNext() == target ? other : previous; });
	return previous;
}

AQPTargetPoint* AQPDrivingTargetList::FindTargetByIndex(int32 index) const
{
	AQPTargetPoint* found = nullptr;
	ForEachTarget([&](AQPTargetPoint* target) { found = index-- == 0 ? target : found; });
	return found;
}

int32 AQPDrivingTargetList::FindTargetIndex(const AQPTargetPoint* target) const
{
	int32 index = 0;
	int32 found = INDEX_NONE;
	ForEachTarget(
		[&](const AQPTargetPoint* other)
		{
			found = other == target ? index : found;
			++index;
		});
	return found;
}

bool AQPDrivingTargetList::IsComplete() const
{
	const AQPTargetPoint* last = nullptr;
	ForEachTarget([&last](const AQPTargetPoint* target) { last = target; });
	return last && last == mLast && !last->GetNext();
}

int32 AQPDrivingTargetList::CountTargets() const
{
	int32 count = 0;
	ForEachTarget([&count](const AQPTargetPoint*) { ++count; });
	return count;
}

int32 AQPDrivingTargetList::CalculateTargetCount()
{
	mTargetCount = CountTargets();
	return mTargetCount;
}

AQPTargetPoint* AQPDrivingTargetList::FindBestTarget(const AActor* vehicle, float maxAngle, float maxDistance) const
{
	const FVector place = vehicle->GetActorLocation();
	const FRotator heading = vehicle->GetActorRotation();
	AQPTargetPoint* best = nullptr;
	double bestDistance = maxDistance < 0.f ? TNumericLimits<double>::Max() : FMath::Square(double(maxDistance));
	ForEachTarget(
		[&](AQPTargetPoint* target)
		{
			const FVector way = target->GetActorLocation() - place;
			const double turn = FMath::Abs(FRotator::NormalizeAxis(way.Rotation().Yaw - heading.Yaw));
			const bool isAhead = maxAngle < 0.f || (turn < maxAngle && (target->GetActorForwardVector() | heading.Vector()) > 0);
			if (isAhead && way.SizeSquared() < bestDistance)
			{
				best = target;
				bestDistance = way.SizeSquared();
			}
		});
	return best;
}

void AQPDrivingTargetList::InsertItem(AQPTargetPoint* target, AQPTargetPoint* behind)
{
	check(target);
	AQPTargetPoint* const previous = behind ? behind : mLast.Get();
	if (!previous)
	{
		mFirst = target;
		mLast = target;
	}
	else
	{
		target->SetNext(previous->GetNext());
		previous->SetNext(target);
		mLast = previous == mLast ? target : mLast.Get();
	}
	target->SetOwningList(this);
	target->SetVisibility(mIsPathVisible);
}

void AQPDrivingTargetList::RemoveItem(AQPTargetPoint* target)
{
	AQPTargetPoint* const previous = FindPreviousTarget(target);
	if (!previous)
	{
		UE_LOG(LogGame, Log, TEXT("could not delete node %s"), target ? *target->GetFullName() : TEXT("None"));
		return;
	}
	AQPTargetPoint* const next = target->GetNext();
	if (target == mFirst)
	{
		mFirst = next;
	}
	else
	{
		previous->SetNext(next);
	}
	if (target == mLast)
	{
		mLast = mFirst ? previous : nullptr;
	}
	mTargetCount = FMath::Max(mTargetCount - 1, 0);
	target->Destroy();
}

void AQPDrivingTargetList::ForgetIntersectingTargets() const
{
	ForEachTarget(
		[this](AQPTargetPoint* target)
		{
			target->mIntersectingTargets.RemoveAllSwap(
				[this](const FIntersectingTarget& other) { return other.Target->GetOwningList() == this; });
		});
	ForEachTarget([](AQPTargetPoint* target) { target->ForgetIntersectingTargets(); });
}

void AQPDrivingTargetList::SetPathVisible(bool isVisible)
{
	mIsPathVisible = isVisible;
	OnRep_IsPathVisible();
}

void AQPDrivingTargetList::OnRep_IsPathVisible()
{
	ForEachTarget([this](AQPTargetPoint* target) { target->SetVisibility(mIsPathVisible); });
	mOnPathVisibilityChanged.Broadcast(mIsPathVisible);
}
