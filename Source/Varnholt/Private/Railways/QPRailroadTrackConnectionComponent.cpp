#include "Railways/QPRailroadTrackConnectionComponent.h"

#include "Buildables/QPBuildable.h"
#include "Engine/World.h"
#include "Holograms/BuildingQueries.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadSwitchControl.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/TrainConstants.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

UQPRailroadTrackConnectionComponent::UQPRailroadTrackConnectionComponent()
{
	SetIsReplicatedByDefault(true);
	SetNetAddressable();
}

void UQPRailroadTrackConnectionComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPRailroadTrackConnectionComponent, mConnectedComponents);
	DOREPLIFETIME(UQPRailroadTrackConnectionComponent, mSwitchPosition);
	DOREPLIFETIME(UQPRailroadTrackConnectionComponent, mTrackPosition);
}

void UQPRailroadTrackConnectionComponent::OnComponentDestroyed(bool destroyingHierarchy)
{
	ClearConnections();
	Super::OnComponentDestroyed(destroyingHierarchy);
}

void UQPRailroadTrackConnectionComponent::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	int32 numLost = 0;
	for (int32 index = mConnectedComponents.Num() - 1; index >= 0; --index)
	{
		if (!mConnectedComponents[index])
		{
			mConnectedComponents.RemoveAtSwap(index);
			++numLost;
		}
	}
	WarnOfLoadedNulls(numLost, TEXT("mConnectedComponents"));
	for (UQPRailroadTrackConnectionComponent* const other : TArray(mConnectedComponents))
	{
		if (other == this)
		{
			mConnectedComponents.Remove(other);
			AddConnection(other);
		}
		else if (!other->mConnectedComponents.Contains(this))
		{
			UE_LOG(LogRailroad, Warning, TEXT("PostLoadGame, found a uni-directional connection from '%s::%s' to '%s::%s'"),
				*GetFullNameSafe(GetOwner()), *GetName(), *GetFullNameSafe(other->GetOwner()), *other->GetName());
			AddConnection(other);
		}
	}
	ClampSwitchPosition();
}

// Track to which the connection belongs

void UQPRailroadTrackConnectionComponent::SetTrackPosition(const FRailroadTrackPosition& position)
{
	check(!IsRegistered());
	mTrackPosition = position;
}

UQPRailroadTrackConnectionComponent* UQPRailroadTrackConnectionComponent::GetOpposite() const
{
	const AQPBuildableRailroadTrack* const track = GetTrack();
	check(track);
	if (track->GetConnection(0) == this)
	{
		return track->GetConnection(1);
	}
	check(track->GetConnection(1) == this);
	return track->GetConnection(0);
}

TWeakPtr<FQPRailroadSignalBlock> UQPRailroadTrackConnectionComponent::GetSignalBlock() const
{
	const AQPBuildableRailroadTrack* const track = GetTrack();
	return track ? track->GetSignalBlock() : nullptr;
}

bool UQPRailroadTrackConnectionComponent::IsOccupied(float distance) const
{
	const AQPBuildableRailroadTrack* const track = GetTrack();
	return track && track->IsConnectionOccupied(this, distance);
}

// Connected tracks

void UQPRailroadTrackConnectionComponent::AddConnection(UQPRailroadTrackConnectionComponent* toComponent)
{
	if (toComponent == this)
	{
		UE_LOG(LogGame, Error, TEXT("Attempt to connect railroad track connection '%s' to itself!"), *GetFullName());
	}
	else if (toComponent)
	{
		AddConnectionInternal(toComponent);
		toComponent->AddConnectionInternal(this);
	}
}

void UQPRailroadTrackConnectionComponent::RemoveConnection(UQPRailroadTrackConnectionComponent* toComponent)
{
	if (toComponent)
	{
		RemoveConnectionInternal(toComponent);
		toComponent->RemoveConnectionInternal(this);
	}
}

void UQPRailroadTrackConnectionComponent::ClearConnections()
{
	while (!mConnectedComponents.IsEmpty())
	{
		if (UQPRailroadTrackConnectionComponent* const other = mConnectedComponents.Last())
		{
			RemoveConnection(other);
		}
		else
		{
			mConnectedComponents.Pop();
		}
	}
}

void UQPRailroadTrackConnectionComponent::AddConnectionInternal(UQPRailroadTrackConnectionComponent* toComponent)
{
	check(toComponent);
	check(toComponent != this);
	mConnectedComponents.AddUnique(toComponent);
	ClampSwitchPosition();
	const UWorld* const world = GetWorld();
	if (mConnectedComponents.Num() > 1 && world)
	{
		world->GetTimerManager().SetTimerForNextTick(this, &UQPRailroadTrackConnectionComponent::SortConnections);
	}
	OnConnectionsChangedInternal();
}

static void TellOfChange(UQPRailroadTrackConnectionComponent* end)
{
	if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(end->GetWorld()))
	{
		railways->OnTrackEndChanged(end);
	}
}

void UQPRailroadTrackConnectionComponent::RemoveConnectionInternal(UQPRailroadTrackConnectionComponent* toComponent)
{
	mConnectedComponents.Remove(toComponent);
	TellOfChange(this);
	ClampSwitchPosition();
	OnConnectionsChangedInternal();
}

void UQPRailroadTrackConnectionComponent::TakeOver(UQPRailroadTrackConnectionComponent* from)
{
	TellOfChange(from);
	mConnectedComponents = MoveTemp(from->mConnectedComponents);
	from->mConnectedComponents.Reset();
	mSwitchPosition = Exchange(from->mSwitchPosition, INDEX_NONE);
	for (UQPRailroadTrackConnectionComponent* const neighbour : mConnectedComponents)
	{
		// Replaces the old connection at the same index, so that the neighbor's switch leads to the same track as before.
		const int32 index = neighbour->mConnectedComponents.Find(from);
		if (index != INDEX_NONE)
		{
			neighbour->mConnectedComponents[index] = this;
			neighbour->OnConnectionsChangedInternal();
		}
	}
	OnConnectionsChangedInternal();

	mStation = Exchange(from->mStation, nullptr);
	if (mFacingSignal = Exchange(from->mFacingSignal, nullptr); mFacingSignal)
	{
		mFacingSignal->AddGuardedConnection(this);
	}
	if (mTrailingSignal = Exchange(from->mTrailingSignal, nullptr); mTrailingSignal)
	{
		mTrailingSignal->AddObservedConnection(this);
	}
	if (AQPBuildableRailroadSwitchControl* const control = from->mSwitchControl)
	{
		control->SetControlledConnection(this);
	}
}

void UQPRailroadTrackConnectionComponent::OnConnectionsChangedInternal()
{
	mOnConnectionSwitchedDelegate.Broadcast(mSwitchPosition, GetNumSwitchPositions());
	if (AActor* const owner = GetOwner())
	{
		owner->ForceNetUpdate();
	}
}

UQPRailroadTrackConnectionComponent* UQPRailroadTrackConnectionComponent::GetConnection(int32 index) const
{
	return mConnectedComponents.IsValidIndex(index) ? mConnectedComponents[index] : nullptr;
}

UQPRailroadTrackConnectionComponent* UQPRailroadTrackConnectionComponent::GetNext() const
{
	const UQPRailroadTrackConnectionComponent* const next = GetConnection();
	// In a damaged save, the connection may be in something other than a track.
	return next && next->GetTrack() ? next->GetOpposite() : nullptr;
}

// Switch position

bool UQPRailroadTrackConnectionComponent::IsTrailingSwitch() const
{
	return mConnectedComponents.ContainsByPredicate(
		[](const UQPRailroadTrackConnectionComponent* other) { return IsValid(other) && other->IsFacingSwitch(); });
}

void UQPRailroadTrackConnectionComponent::ClampSwitchPosition()
{
	mSwitchPosition =
		mConnectedComponents.IsEmpty() ? INDEX_NONE : FMath::Clamp(mSwitchPosition, 0, mConnectedComponents.Num() - 1);
}

void UQPRailroadTrackConnectionComponent::SetSwitchPosition(int32 position)
{
	const int32 newPosition = FMath::Clamp(position, 0, FMath::Max(mConnectedComponents.Num() - 1, 0));
	if (newPosition != mSwitchPosition)
	{
		mSwitchPosition = newPosition;
		OnConnectionsChangedInternal();
	}
}

int32 UQPRailroadTrackConnectionComponent::GetSwitchPositionForTrack(const AQPBuildableRailroadTrack* track) const
{
	return mConnectedComponents.IndexOfByPredicate(
		[track](const UQPRailroadTrackConnectionComponent* other) { return other && other->GetTrack() == track; });
}

bool UQPRailroadTrackConnectionComponent::IsSwitchClear() const
{
	if (!IsFacingSwitch())
	{
		return true;
	}
	return !IsOccupied(TrainConstants::SWITCH_FACING_OCCUPY_DISTANCE) &&
		   !mConnectedComponents.ContainsByPredicate([](const UQPRailroadTrackConnectionComponent* other)
			   { return other && other->IsOccupied(TrainConstants::SWITCH_TRAILING_OCCUPY_DISTANCE); });
}

void UQPRailroadTrackConnectionComponent::SortConnections()
{
	constexpr float LookAhead = 2000.f;
	const FVector origin = GetComponentLocation();
	const FVector forward = GetForwardVector();
	TArray<TPair<double, TObjectPtr<UQPRailroadTrackConnectionComponent>>> branches;
	for (UQPRailroadTrackConnectionComponent* const other : mConnectedComponents)
	{
		if (!other)
		{
			continue;
		}
		FRailroadTrackPosition ahead = other->mTrackPosition;
		float moved = 0.f;
		AQPRailroadSubsystem::MoveTrackPosition(ahead, LookAhead, moved);
		FVector location;
		FVector direction;
		ahead.GetWorldLocationAndDirection(location, direction);
		const FVector way = location - origin;
		// Angle by which the branches are sorted from left to right
		branches.Emplace(FMath::Atan2(forward.X * way.X + forward.Y * way.Y, forward.X * way.Y - forward.Y * way.X), other);
	}
	Algo::StableSortBy(branches, [](const auto& branch) { return -branch.Key; });

	bool isChanged = branches.Num() != mConnectedComponents.Num();
	for (int32 index = 0; index < branches.Num() && !isChanged; ++index)
	{
		isChanged = mConnectedComponents[index] != branches[index].Value;
	}
	if (isChanged)
	{
		mConnectedComponents.Reset();
		for (const auto& [angle, other] : branches)
		{
			mConnectedComponents.Add(other);
		}
		ClampSwitchPosition();
		OnConnectionsChangedInternal();
	}
}

// Search by location

static TArray<UQPRailroadTrackConnectionComponent*> FindEndsAround(const UWorld* world, const FVector& location, float radius)
{
	// Added to the radius, because the collision of a curved track may end before the track does.
	constexpr float Margin = 300;
	TArray<UQPRailroadTrackConnectionComponent*> ends;
	for (const AQPBuildable* const building : FindBuildingsAround(world, location, radius + Margin))
	{
		building->ForEachComponent<UQPRailroadTrackConnectionComponent>(
			false, [&](UQPRailroadTrackConnectionComponent* end) { ends.Add(end); });
	}
	return ends;
}

UQPRailroadTrackConnectionComponent* UQPRailroadTrackConnectionComponent::FindOverlappingConnections(
	const USceneComponent* worldContext, const FVector& location, float radius, bool allowPlatformTracks,
	TArray<UQPRailroadTrackConnectionComponent*>* out_connections)
{
	constexpr double Outwards = 5;
	constexpr double SameDistance = 1;
	const auto isOfPlatform = [](const UQPRailroadTrackConnectionComponent* end)
	{ return end && end->GetTrack() && end->GetTrack()->GetIsOwnedByPlatform(); };

	if (out_connections)
	{
		out_connections->Reset();
	}
	UQPRailroadTrackConnectionComponent* best = nullptr;
	double bestDistance = FMath::Square(double(radius));
	for (UQPRailroadTrackConnectionComponent* const end : worldContext
															  ? FindEndsAround(worldContext->GetWorld(), location, radius)
															  : TArray<UQPRailroadTrackConnectionComponent*>())
	{
		if (!allowPlatformTracks && ((isOfPlatform(end) && end->IsConnected()) || isOfPlatform(end->GetConnection())))
		{
			continue;
		}
		const double distance = FVector::DistSquared(end->GetComponentLocation() + end->GetForwardVector() * Outwards, location);
		if (FMath::Abs(distance - bestDistance) <= SameDistance)
		{
			if (out_connections)
			{
				out_connections->Add(end);
			}
		}
		else if (distance < bestDistance)
		{
			best = end;
			bestDistance = distance;
			if (out_connections)
			{
				out_connections->Reset();
			}
		}
	}
	return best;
}

UQPRailroadTrackConnectionComponent* UQPRailroadTrackConnectionComponent::FindProbableClientConnection(
	const UQPRailroadTrackConnectionComponent* component)
{
	constexpr float Radius = 25.f;
	UQPRailroadTrackConnectionComponent* best = nullptr;
	double bestDistance = 1;
	const FVector location = component->GetComponentLocation();
	for (UQPRailroadTrackConnectionComponent* const end : FindEndsAround(component->GetWorld(), location, Radius))
	{
		const double distance = FVector::DistSquared(end->GetComponentLocation(), location);
		if (end != component && distance < bestDistance)
		{
			best = end;
			bestDistance = distance;
		}
	}
	return best;
}
