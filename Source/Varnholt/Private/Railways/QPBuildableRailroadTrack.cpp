#include "Railways/QPBuildableRailroadTrack.h"

#include "Components/BoxComponent.h"
#include "Engine/World.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadSwitchControl.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPRailwayDismantleDisqualifiers.h"
#include "Saving/SaveCustomVersion.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineBuildings.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

using namespace ESplineCoordinateSpace;

const FVector AQPBuildableRailroadTrack::COLLISION_EXTENT(200, 300, 30);
const FVector AQPBuildableRailroadTrack::COLLISION_OFFSET(0, 0, 31);

AQPBuildableRailroadTrack::AQPBuildableRailroadTrack()
{
	mHologramClass = AQPRailroadTrackHologram::StaticClass();
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("SplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
	mSplineComponent->ClearSplinePoints();
	const TCHAR* const names[] = {TEXT("TrackConnection0"), TEXT("TrackConnection1")};
	for (int32 index = 0; index < 2; ++index)
	{
		mConnections[index] = CreateDefaultSubobject<UQPRailroadTrackConnectionComponent>(names[index]);
		mConnections[index]->SetupAttachment(RootComponent);
	}
}

void AQPBuildableRailroadTrack::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableRailroadTrack, mSplineData, COND_InitialOnly);
	DOREPLIFETIME(AQPBuildableRailroadTrack, mSignalBlockID);
}

// Lifecycle

void AQPBuildableRailroadTrack::BeginPlay()
{
	FSplineBuildings::RemoveEndlessLineOfServer(*this, mSplineData);
	if (mSplineData.Num() < 2)
	{
		UE_LOG(
			LogRailroad, Error, TEXT("%s has %d points, but a track needs two. It is removed."), *GetName(), mSplineData.Num());
		mSplineData.SetNum(2);
		Super::BeginPlay();
		if (HasAuthority())
		{
			SetLifeSpan(0.001f);
		}
		return;
	}
	SetupConnections();
	TArray<UBoxComponent*> boxes;
	UQPSplineMeshGenerationLibrary::BuildSplineCollisionBoxes(
		boxes, mSplineComponent, COLLISION_EXTENT, float(COLLISION_EXTENT.Y), COLLISION_OFFSET, TEXT("RailroadTrack"));
	Super::BeginPlay();

	if (HasAuthority())
	{
		for (UQPRailroadTrackConnectionComponent* const connection : mConnections)
		{
			if (connection->IsFacingSwitch())
			{
				GetWorldTimerManager().SetTimerForNextTick(connection, &UQPRailroadTrackConnectionComponent::SortConnections);
			}
		}
	}
	if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railways->AddTrack(this);
	}
}

void AQPBuildableRailroadTrack::Destroyed()
{
	if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railways->RemoveTrack(this);
	}
	Super::Destroyed();
}

void AQPBuildableRailroadTrack::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	FSplineBuildings::RemoveEndlessLine(mSplineData);
	if (saveVersion < FSaveCustomVersion::UnrotatedTubes)
	{
		UnrotateForBlueprintPlaced();
	}
}

void AQPBuildableRailroadTrack::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	UnrotateForBlueprintPlaced();
	if (isBlueprintWorld && mSplineData.Num() >= 2)
	{
		SetupConnections();
	}
}

void AQPBuildableRailroadTrack::UnrotateForBlueprintPlaced()
{
	FSplineBuildings::Unrotate(*this, mSplineData);
}

void AQPBuildableRailroadTrack::SetupConnections()
{
	FSplineBuildings::FillSpline(mSplineComponent, mSplineData);
	mLength = mSplineComponent->GetSplineLength();
	mBegin = mSplineComponent->GetLocationAtSplineInputKey(0, World);
	mStraightWay = FindStraightWay();
	const auto place = [this](int32 index, const FVector& location, const FVector& facing, const FRailroadTrackPosition& position)
	{
		UQPRailroadTrackConnectionComponent* const connection = mConnections[index];
		check(connection);
		if (connection->IsRegistered())
		{
			connection->UnregisterComponent();
		}
		connection->SetRelativeLocationAndRotation(location, facing.ToOrientationQuat());
		connection->SetTrackPosition(position);
		connection->RegisterComponent();
	};
	place(0, mSplineData[0].Location, -mSplineData[0].LeaveTangent, FRailroadTrackPosition(this, 0, 1));
	place(1, mSplineData.Last().Location, mSplineData.Last().ArriveTangent, FRailroadTrackPosition(this, mLength, -1));
}

FVector AQPBuildableRailroadTrack::FindStraightWay() const
{
	constexpr double Tolerance = 0.01;
	const FVector way = (mSplineData.Last().Location - mSplineData[0].Location).GetSafeNormal();
	const auto isAlong = [&way](const FVector& step) { return (step ^ way).Size() < Tolerance && (step | way) >= 0; };
	for (int32 index = 1; index < mSplineData.Num(); ++index)
	{
		const FSplinePointData& before = mSplineData[index - 1];
		const FSplinePointData& point = mSplineData[index];
		if (!isAlong(before.LeaveTangent) || !isAlong(point.ArriveTangent) || !isAlong(point.Location - before.Location))
		{
			return FVector::ZeroVector;
		}
	}
	// With tangents that are too long, the spline runs back and forth, and the track does not count as straight.
	const double length = FVector::Dist(mSplineData[0].Location, mSplineData.Last().Location);
	return FMath::Abs(length - mLength) < 0.1 ? way : FVector::ZeroVector;
}

// Shape of the track

UQPRailroadTrackConnectionComponent* AQPBuildableRailroadTrack::GetConnection(int32 index) const
{
	check(index == 0 || index == 1);
	return mConnections[index];
}

UQPConnectionComponent* AQPBuildableRailroadTrack::GetSplineConnection0() const
{
	return mConnections[0];
}

UQPConnectionComponent* AQPBuildableRailroadTrack::GetSplineConnection1() const
{
	return mConnections[1];
}

FRailroadTrackPosition AQPBuildableRailroadTrack::FindTrackPositionClosestToWorldLocation(const FVector& location)
{
	return FRailroadTrackPosition(this, mSplineComponent->FindDistanceClosestToWorldLocation(location), 1);
}

void AQPBuildableRailroadTrack::GetWorldLocationAndDirectionAtDistance(
	float distance, FVector& out_location, FVector& out_direction) const
{
	if (!mStraightWay.IsZero())
	{
		out_location = mBegin + mStraightWay * FMath::Clamp(distance, 0.f, mLength);
		out_direction = mStraightWay;
		return;
	}
	const float key = mSplineComponent->GetInputKeyAtDistanceAlongSpline(distance);
	out_location = mSplineComponent->GetLocationAtSplineInputKey(key, World);
	out_direction = mSplineComponent->GetDirectionAtSplineInputKey(key, World);
}

void AQPBuildableRailroadTrack::GetWorldLocationAndDirectionAtPosition(
	const FRailroadTrackPosition& position, FVector& out_location, FVector& out_direction) const
{
	out_location = out_direction = FVector::ZeroVector;
	if (position.IsValid())
	{
		GetWorldLocationAndDirectionAtDistance(position.Offset, out_location, out_direction);
		out_direction *= position.Forward;
	}
}

void AQPBuildableRailroadTrack::CreateClearanceData(const USplineComponent* spline, const TArray<FSplinePointData>& points,
	const FTransform& actorTransform, TArray<FQPClearanceData>& out_data, float maxDistance)
{
	FSplineBuildings::CreateClearance(spline, points, actorTransform, FVector2D(120, 50), 50, 20, out_data, maxDistance, 50);
}

void AQPBuildableRailroadTrack::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	Super::GetClearanceData_Implementation(out_data);
	if (mCachedClearanceData.IsEmpty())
	{
		if (!HasActorBegunPlay() && !mSplineData.IsEmpty())
		{
			FSplineBuildings::FillSpline(mSplineComponent, mSplineData);
		}
		CreateClearanceData(mSplineComponent, mSplineData, GetActorTransform(), mCachedClearanceData);
	}
	out_data.Append(mCachedClearanceData);
}

TArray<FInstanceData> AQPBuildableRailroadTrack::GetActorLightweightInstanceData_Implementation()
{
	return FSplineBuildings::CreateInstances(mSplineComponent, mMesh, mMeshLength, nullptr, 1, 15, 33);
}

// Dismantling

bool AQPBuildableRailroadTrack::CanDismantle_Implementation() const
{
	return Super::CanDismantle_Implementation() && !IsOccupied();
}

void AQPBuildableRailroadTrack::GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const
{
	Super::GetDismantleDependencies_Implementation(out_dismantleDependencies);
	out_dismantleDependencies.Append(GetVehicles());
}

void AQPBuildableRailroadTrack::GetDismantleDisqualifiers_Implementation(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
{
	if (GetVehicles().ContainsByPredicate(
			[&](AQPRailroadVehicle* vehicle) { return IsStillThere(vehicle) && !allSelectedActors.Contains(vehicle); }))
	{
		out_dismantleDisqualifiers.AddUnique(
			mIsOwnedByPlatform ? UQPDDRailroadPlatformHasVehicles::StaticClass() : UQPDDRailwayHasVehicles::StaticClass());
	}
}

int32 AQPBuildableRailroadTrack::GetDismantleRefundReturnsMultiplier() const
{
	return mCostMultiplier != INDEX_NONE ? mCostMultiplier : GetCostMultiplierForLength(mLength, mMeshLength);
}

TArray<AQPBuildableRailroadSwitchControl*> AQPBuildableRailroadTrack::FindLeversThatGoAlong() const
{
	TArray<AQPBuildableRailroadSwitchControl*> levers;
	const auto add = [&levers](const UQPRailroadTrackConnectionComponent* connection)
	{
		if (AQPBuildableRailroadSwitchControl* const lever = connection->GetSwitchControl(); IsValid(lever))
		{
			levers.AddUnique(lever);
		}
	};
	for (const UQPRailroadTrackConnectionComponent* const connection : mConnections)
	{
		add(connection);
		for (const UQPRailroadTrackConnectionComponent* const neighbour : connection->GetConnections())
		{
			const auto leadsElsewhere = [this](const UQPRailroadTrackConnectionComponent* way)
			{ return way && way->GetOwner() != this; };
			if (IsValid(neighbour) && neighbour->GetConnections().FilterByPredicate(leadsElsewhere).Num() < 2)
			{
				add(neighbour);
			}
		}
	}
	return levers;
}

void AQPBuildableRailroadTrack::GetDismantleRefund_Implementation(
	TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const
{
	Super::GetDismantleRefund_Implementation(out_refund, noBuildCostEnabled);
	for (const AQPBuildableRailroadSwitchControl* const lever : FindLeversThatGoAlong())
	{
		Execute_GetDismantleRefund(lever, out_refund, noBuildCostEnabled);
	}
}

void AQPBuildableRailroadTrack::Dismantle_Implementation()
{
	const TArray<AQPBuildableRailroadSwitchControl*> levers = FindLeversThatGoAlong();
	// The actor exists for a moment longer, but trains must not find the track any more.
	for (UQPRailroadTrackConnectionComponent* const connection : mConnections)
	{
		connection->ClearConnections();
	}
	for (AQPBuildableRailroadSwitchControl* const lever : levers)
	{
		Execute_Dismantle(lever);
	}
	Super::Dismantle_Implementation();
	if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railways->RemoveTrack(this);
	}
}

// Track graph and crossing tracks

UQPPowerConnectionComponent* AQPBuildableRailroadTrack::GetThirdRail() const
{
	const AQPRailroadSubsystem* const railways = HasAuthority() ? AQPRailroadSubsystem::Get(GetWorld()) : nullptr;
	return railways ? railways->GetThirdRailForTrack(this) : nullptr;
}

const TArray<TObjectPtr<AQPBuildableRailroadTrack>>& AQPBuildableRailroadTrack::GetOverlappingTracks()
{
	mOverlappingTracks.RemoveAll([](const AQPBuildableRailroadTrack* track) { return !IsStillThere(track); });
	return mOverlappingTracks;
}

void AQPBuildableRailroadTrack::AddOverlappingTrack(AQPBuildableRailroadTrack* track)
{
	GetOverlappingTracks();
	mOverlappingTracks.AddUnique(track);
}

bool AQPBuildableRailroadTrack::UpdateOverlappingTracks()
{
	mOverlappingTracks.Reset();
	FComponentQueryParams parameters;
	parameters.AddIgnoredActor(this);
	for (const UQPRailroadTrackConnectionComponent* const connection : mConnections)
	{
		for (const UQPRailroadTrackConnectionComponent* const neighbour : connection->GetConnections())
		{
			if (neighbour && neighbour->GetOwner())
			{
				parameters.AddIgnoredActor(neighbour->GetOwner());
			}
		}
	}
	const FCollisionObjectQueryParams types(FCollisionObjectQueryParams::AllStaticObjects);
	TArray<FOverlapResult> overlaps;
	for (const USceneComponent* const child : mSplineComponent->GetAttachChildren())
	{
		const UPrimitiveComponent* const box = Cast<UPrimitiveComponent>(child);
		if (!box)
		{
			continue;
		}
		overlaps.Reset();
		GetWorld()->ComponentOverlapMulti(overlaps, box, box->GetComponentLocation(), box->GetComponentQuat(), parameters, types);
		for (const FOverlapResult& overlap : overlaps)
		{
			AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(overlap.GetActor());
			if (IsStillThere(track))
			{
				mOverlappingTracks.AddUnique(track);
				track->AddOverlappingTrack(this);
			}
		}
	}
	return !mOverlappingTracks.IsEmpty();
}

TArray<AQPBuildableRailroadTrack*> AQPBuildableRailroadTrack::Split(
	AQPBuildableRailroadTrack* track, float distance, bool connectNewTracks)
{
	constexpr float ShortestPart = 10.f;
	check(track && track->mSplineComponent);
	check(track->mSplineData.Num() >= 2 && track->mSplineData.Num() == track->mSplineComponent->GetNumberOfSplinePoints());
	if (!(distance >= ShortestPart && distance <= track->mLength - ShortestPart))
	{
		UE_LOG(LogGame, Warning, TEXT("AQPBuildableRailroadTrack::Split, failed to split '%s'."), *track->GetName());
		return {};
	}

	TArray<FSplinePointData> points[2];
	FSplineBuildings::Cut(track->mSplineComponent, track->mSplineData, distance, points[0], points[1]);
	const FVector origins[] = {track->GetActorLocation(), track->GetActorLocation() + points[0].Last().Location};
	TArray<AQPBuildableRailroadTrack*> parts;
	for (int32 index = 0; index < 2; ++index)
	{
		AQPBuildableRailroadTrack* const part =
			CastChecked<AQPBuildableRailroadTrack>(FSplineBuildings::BeginReplacement(track, origins[index]));
		part->mSplineData = MoveTemp(points[index]);
		part->mConnections[index]->TakeOver(track->mConnections[index]);
		track->mParts[index] = part;
		parts.Add(part);
	}
	if (connectNewTracks)
	{
		parts[0]->mConnections[1]->AddConnection(parts[1]->mConnections[0]);
	}
	else if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(track->GetWorld()))
	{
		railways->OnTrackEndChanged(parts[0]->mConnections[1]);
		railways->OnTrackEndChanged(parts[1]->mConnections[0]);
	}
	for (AQPRailroadVehicle* const vehicle : track->GetVehicles())
	{
		FRailroadTrackPosition position = vehicle->GetTrackPosition();
		const bool isBehind = position.Offset >= distance;
		position.Track = parts[isBehind ? 1 : 0];
		position.Offset -= isBehind ? distance : 0;
		vehicle->SetTrackPosition(position);
	}
	// DeferredBeginPlay is called while the old track still exists, so that the parts join its track graph.
	for (AQPBuildableRailroadTrack* const part : parts)
	{
		part->DeferredBeginPlay();
	}
	FSplineBuildings::HandOnPrice<AQPBuildableRailroadTrack>({track}, parts);
	Execute_Dismantle(track);
	return parts;
}

// Vehicles on the track

void AQPBuildableRailroadTrack::OnVehicleEntered(AQPRailroadVehicle* vehicle)
{
	check(vehicle);
	UE_LOG(LogRailroad, VeryVerbose, TEXT("OnVehicleEntered, '%s' entered into '%s'"), *vehicle->GetName(), *GetName());
	mVehicles.RemoveAll([](const TWeakObjectPtr<AQPRailroadVehicle>& other) { return !other.IsValid(); });
	mVehicles.AddUnique(vehicle);
	if (const TSharedPtr<FQPRailroadSignalBlock> block = mSignalBlock.Pin())
	{
		block->BlockEntered(vehicle);
	}
}

void AQPBuildableRailroadTrack::OnVehicleExited(AQPRailroadVehicle* vehicle)
{
	check(vehicle);
	UE_LOG(LogRailroad, VeryVerbose, TEXT("OnVehicleExited, '%s' exited from '%s'"), *vehicle->GetName(), *GetName());
	mVehicles.RemoveAll(
		[vehicle](const TWeakObjectPtr<AQPRailroadVehicle>& other) { return !other.IsValid() || other == vehicle; });
	if (const TSharedPtr<FQPRailroadSignalBlock> block = mSignalBlock.Pin())
	{
		block->BlockExited(vehicle);
	}
}

TArray<AQPRailroadVehicle*> AQPBuildableRailroadTrack::GetVehicles() const
{
	TArray<AQPRailroadVehicle*> vehicles;
	for (const TWeakObjectPtr<AQPRailroadVehicle>& vehicle : mVehicles)
	{
		if (vehicle.IsValid())
		{
			vehicles.Add(vehicle.Get());
		}
	}
	return vehicles;
}

bool AQPBuildableRailroadTrack::IsOccupied() const
{
	return mVehicles.ContainsByPredicate(
		[](const TWeakObjectPtr<AQPRailroadVehicle>& vehicle) { return IsStillThere(vehicle.Get()); });
}

bool AQPBuildableRailroadTrack::IsConnectionOccupied(const UQPRailroadTrackConnectionComponent* connection, float distance) const
{
	checkf(connection == mConnections[0] || connection == mConnections[1], TEXT("Target connection must belong to this track."));
	const float place = connection == mConnections[0] ? 0.f : mLength;
	return mVehicles.ContainsByPredicate([&](const TWeakObjectPtr<AQPRailroadVehicle>& vehicle)
		{ return vehicle.IsValid() && FMath::Abs(vehicle->GetTrackPosition().Offset - place) < distance; });
}

void AQPBuildableRailroadTrack::SetSignalBlock(const TWeakPtr<FQPRailroadSignalBlock>& block)
{
	UE_LOG(LogRailroad, Verbose, TEXT("SetSignalBlock, '%s' got a new block. Block is valid: %d"), *GetName(), block.IsValid());
	const TSharedPtr<FQPRailroadSignalBlock> oldBlock = mSignalBlock.Pin();
	const TSharedPtr<FQPRailroadSignalBlock> newBlock = block.Pin();
	for (AQPRailroadVehicle* const vehicle : GetVehicles())
	{
		if (oldBlock)
		{
			oldBlock->BlockExited(vehicle);
		}
		if (newBlock)
		{
			newBlock->BlockEntered(vehicle);
		}
	}
	mSignalBlock = block;
	const int32 id = newBlock ? newBlock->GetID() : INDEX_NONE;
	if (id != mSignalBlockID)
	{
		mSignalBlockID = id;
		MarkChanged(mSignalBlockID);
		OnRep_SignalBlockID();
	}
}
