#include "Holograms/Logistics/QPTrainPlatformHologram.h"

#include "Engine/HitResult.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

/** Distance within which a platform snaps to the end of another one, in cm */
static constexpr float SnapDistance = 700;
static const TCHAR* const TrackName = TEXT("Track");

void AQPTrainPlatformHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTrainPlatformHologram, mRailroadTrackHologram);
}

void AQPTrainPlatformHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableTrainPlatform::StaticClass());
	TArray<UQPTrainPlatformConnection*> components;
	GetComponents(components);
	check(components.Num() == 2);
	// The components are copies of those of the platform, but may be in another order. So they are sorted by name.
	components.Sort(
		[](const UQPTrainPlatformConnection& a, const UQPTrainPlatformConnection& b) { return a.GetName() < b.GetName(); });
	mPlatformConnectionComponents[0] = components[0];
	mPlatformConnectionComponents[1] = components[1];
}

USceneComponent* AQPTrainPlatformHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	if (!componentTemplate->IsA<UQPTrainPlatformConnection>())
	{
		return Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
	}
	UQPTrainPlatformConnection* const connection =
		DuplicateComponent<UQPTrainPlatformConnection>(attachParent, componentTemplate, componentName, attachSocketName);
	connection->RegisterComponent();
	return connection;
}

void AQPTrainPlatformHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	Super::SpawnChildren(hologramOwner, spawnLocation, hologramInstigator);
	if (mRailroadTrackRecipe)
	{
		mRailroadTrackHologram = CastChecked<AQPRailroadTrackHologram>(
			SpawnChildHologramFromRecipe(this, TrackName, mRailroadTrackRecipe, hologramOwner, spawnLocation));
	}
}

// Placement in each frame

int32 AQPTrainPlatformHologram::GetRotationStep() const
{
	const bool isInRow = mSnappedBuilding && mSnappedBuilding->IsA<AQPBuildableTrainPlatform>();
	return isInRow ? 180 : Super::GetRotationStep();
}

void AQPTrainPlatformHologram::OnHologramTransformUpdated()
{
	Super::OnHologramTransformUpdated();
	if (IsValid(mRailroadTrackHologram.Get()))
	{
		mRailroadTrackHologram->SetLocationAndRotationFromPlatformConnections(
			mPlatformConnectionComponents[0], mPlatformConnectionComponents[1]);
	}
}

UQPTrainPlatformConnection* AQPTrainPlatformHologram::FindOverlappingConnectionComponent(
	const FVector& location, float maxDistance) const
{
	UQPTrainPlatformConnection* nearest = nullptr;
	double best = FMath::Square(double(maxDistance));
	for (const AQPBuildable* const building : FindBuildingsAround(GetWorld(), location, SnapDistance))
	{
		building->ForEachComponent<UQPTrainPlatformConnection>(false,
			[&](UQPTrainPlatformConnection* connection)
			{
				const double distance = FVector::DistSquared(connection->GetComponentLocation(), location);
				if (distance < best && !connection->IsConnected() && connection->GetPlatformOwner())
				{
					nearest = connection;
					best = distance;
				}
			});
	}
	return nearest;
}

void AQPTrainPlatformHologram::SnapToConnection(UQPTrainPlatformConnection* connection)
{
	AQPBuildable* const neighbour = CastChecked<AQPBuildable>(connection->GetOwner());
	mSnappedBuilding = neighbour;
	const FQuat turn = neighbour->GetActorQuat() * FRotator(0, ApplyScrollRotationTo(0), 0).Quaternion();
	FRotator rotation = turn.Rotator();
	// The connection is halfway between the centers, because both platforms have the same length.
	FVector location = neighbour->GetActorTransform().TransformPosition(connection->GetRelativeLocation() * 2);
	AdjustForGround(location, rotation);
	SetActorLocationAndRotation(location, rotation);
	OnHologramTransformUpdated();
}

bool AQPTrainPlatformHologram::TrySnapToActor(const FHitResult& hitResult)
{
	const AQPBuildableTrainPlatform* const platform = Cast<AQPBuildableTrainPlatform>(hitResult.GetActor());
	UQPTrainPlatformConnection* nearest = nullptr;
	double best = TNumericLimits<double>::Max();
	for (UQPTrainPlatformConnection* const connection :
		platform ? platform->GetPlatformConnections() : TArray<TObjectPtr<UQPTrainPlatformConnection>>())
	{
		const double distance = FVector::DistSquared(connection->GetComponentLocation(), hitResult.Location);
		if (distance <= best && !connection->IsConnected())
		{
			nearest = connection;
			best = distance;
		}
	}
	if (nearest)
	{
		SnapToConnection(nearest);
	}
	return nearest != nullptr;
}

void AQPTrainPlatformHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	Super::SetHologramLocationAndRotation(hitResult);
	UQPTrainPlatformConnection* nearest = nullptr;
	double best = TNumericLimits<double>::Max();
	for (const UQPTrainPlatformConnection* const own : mPlatformConnectionComponents)
	{
		UQPTrainPlatformConnection* const found = FindOverlappingConnectionComponent(own->GetComponentLocation(), SnapDistance);
		const double distance =
			found ? FVector::DistSquared(found->GetComponentLocation(), hitResult.Location) : TNumericLimits<double>::Max();
		if (found && distance <= best)
		{
			nearest = found;
			best = distance;
		}
	}
	if (nearest)
	{
		SnapToConnection(nearest);
	}
}

void AQPTrainPlatformHologram::FindConnectedPlatforms()
{
	constexpr float SamePlace = 1;
	mIsOrientationReversed = false;
	for (const int32 end : {0, 1})
	{
		UQPTrainPlatformConnection* connection =
			FindOverlappingConnectionComponent(mPlatformConnectionComponents[end]->GetComponentLocation(), SamePlace);
		if (connection && connection->GetOwner()->GetActorLocation().Equals(GetActorLocation(), SamePlace))
		{
			// This is not a neighbor, but an existing platform that the preview covers completely.
			connection = nullptr;
		}
		mConnectedPlatformComponents[end] = connection;
		if (connection)
		{
			constexpr double SameDirection = 0.7;
			const AQPBuildableTrainPlatform* const neighbour = connection->GetPlatformOwner();
			const bool isTurned = (neighbour->GetActorForwardVector() | GetActorForwardVector()) < SameDirection;
			mIsOrientationReversed = neighbour->IsOrientationReversed() != isTurned;
		}
	}
}

void AQPTrainPlatformHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	Super::PostHologramPlacement(hitResult);
	FindConnectedPlatforms();
	OnHologramTransformUpdated();
}

void AQPTrainPlatformHologram::PostConstructMessageDeserialization()
{
	// Looks up the track again, because reading the message may have replaced it.
	mRailroadTrackHologram = Cast<AQPRailroadTrackHologram>(FindChildHologramByName(TrackName));
	Super::PostConstructMessageDeserialization();
	FindConnectedPlatforms();
	OnHologramTransformUpdated();
}

// Placement checks

void AQPTrainPlatformHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	for (const UQPTrainPlatformConnection* const neighbour : mConnectedPlatformComponents)
	{
		if (IsValid(neighbour))
		{
			ignoredActors.AddUnique(neighbour->GetOwner());
		}
	}
	if (IsValid(mRailroadTrackHologram.Get()))
	{
		for (const UQPRailroadTrackConnectionComponent* const connection :
			mRailroadTrackHologram->GetSnappedConnectionComponents())
		{
			ignoredActors.AddUnique(connection->GetOwner());
		}
	}
}

void AQPTrainPlatformHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (mRequireSnapToPlatform && !mConnectedPlatformComponents[0] && !mConnectedPlatformComponents[1])
	{
		AddConstructDisqualifier(UQPCDMustAttachToTrainPlatform::StaticClass());
	}
	// Tracks do not branch at platforms. Another player may have built a track there since this player clicked.
	if (IsValid(mRailroadTrackHologram.Get()) &&
		mRailroadTrackHologram->GetSnappedConnectionComponents().ContainsByPredicate(
			[](const UQPRailroadTrackConnectionComponent* end) { return end->IsConnected(); }))
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

// Construction

AActor* AQPTrainPlatformHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	const int32 numBuilt = out_children.Num();
	AQPBuildableTrainPlatform* const platform =
		CastChecked<AQPBuildableTrainPlatform>(Super::Construct(out_children, constructionID));
	for (int32 index = numBuilt; index < out_children.Num(); ++index)
	{
		AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(out_children[index]);
		// Altered clients may send several tracks.
		if (track && !platform->GetRailroadTrack())
		{
			platform->AssignRailroadTrack(track);
		}
	}
	return platform;
}

void AQPTrainPlatformHologram::PreConfigureActor(AQPBuildable* inBuildable)
{
	Super::PreConfigureActor(inBuildable);
	// Called again just before construction, because other platforms may have been built in the meantime.
	FindConnectedPlatforms();
}

void AQPTrainPlatformHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableTrainPlatform>(inBuildable)->SetOrientationReversed(mIsOrientationReversed);
}

void AQPTrainPlatformHologram::ReverseRow(UQPTrainPlatformConnection* freeEnd)
{
	UE_LOG(LogRailroad, Log, TEXT("INVALID CONNECTION ESTABLISHED: Rebuilding the platform connection directions."));
	const uint8 awayFromEnd = freeEnd->GetComponentDirection() ^ 1;
	TArray<AQPBuildableTrainPlatform*> row;
	AQPBuildableTrainPlatform* next = freeEnd->GetPlatformOwner();
	check(next);
	while (next && !row.Contains(next))
	{
		row.Add(next);
		next = next->GetConnectedPlatformInDirectionOf(awayFromEnd);
	}
	for (AQPBuildableTrainPlatform* const platform : row)
	{
		platform->ReverseConnectionDirections();
	}
}

void AQPTrainPlatformHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	Super::ConfigureComponents(inBuildable);
	const TArray<TObjectPtr<UQPTrainPlatformConnection>>& ends =
		CastChecked<AQPBuildableTrainPlatform>(inBuildable)->GetPlatformConnections();
	check(ends.Num() == 2);
	UQPTrainPlatformConnection* const neighbours[] = {mConnectedPlatformComponents[0], mConnectedPlatformComponents[1]};
	ends[0]->SetComponentDirection(0);
	ends[1]->SetComponentDirection(1);
	if (neighbours[0] && neighbours[1] && neighbours[0]->GetComponentDirection() == neighbours[1]->GetComponentDirection())
	{
		ReverseRow(neighbours[0]);
	}
	for (const int32 end : {0, 1})
	{
		if (neighbours[end])
		{
			// Ends that meet have different directions. So this platform's far end has the direction of the neighbor's near end.
			ends[end ^ 1]->SetComponentDirection(neighbours[end]->GetComponentDirection());
			ends[end]->AttachToConnection(neighbours[end]);
			neighbours[end]->SetConnectedTo(ends[end]);
		}
	}
}
