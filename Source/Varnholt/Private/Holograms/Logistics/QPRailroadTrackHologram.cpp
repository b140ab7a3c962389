#include "Holograms/Logistics/QPRailroadTrackHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Components/SplineMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"
#include "Holograms/Logistics/QPRailroadSwitchControlHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadBridge.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "Recipes/QPRecipe.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineUtils.h"

AQPRailroadTrackHologram::AQPRailroadTrackHologram()
{
	mNeedsValidFloor = false;
	mUseBuildClearanceOverlapSnapp = false;
	mUseSimplifiedHologramMaterial = true;
}

void AQPRailroadTrackHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRailroadTrackHologram, mSwitchControls);
}

void AQPRailroadTrackHologram::BeginPlay()
{
	if (const AQPBuildableRailroadTrack* const track = GetDefaultBuildable<AQPBuildableRailroadTrack>())
	{
		mMesh = track->GetSplineMesh();
		mMeshLength = mMinLength = track->GetMeshLength();
	}
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableRailroadBridge::StaticClass());
	// Uses slightly stricter limits than the configured ones. Level tracks always remain possible.
	constexpr float Level = 0.1f;
	mMinBendRadius += 100;
	mMaxGrade = FMath::Max(mMaxGrade - 1, Level);
	check(mSplineComponent);
	TArray<UQPRailroadTrackConnectionComponent*> components;
	GetComponents(components);
	check(components.Num() == 2);
	mConnectionComponents[0] = components[0];
	mConnectionComponents[1] = components[1];
	UpdateSplineComponent();
}

USceneComponent* AQPRailroadTrackHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	if (!componentTemplate->IsA<UQPRailroadTrackConnectionComponent>())
	{
		return Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
	}
	UQPRailroadTrackConnectionComponent* const connection =
		DuplicateComponent<UQPRailroadTrackConnectionComponent>(attachParent, componentTemplate, componentName, attachSocketName);
	connection->RegisterComponent();
	return connection;
}

void AQPRailroadTrackHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	Super::SpawnChildren(hologramOwner, spawnLocation, hologramInstigator);
	for (const int32 end : {0, 1})
	{
		if (mDefaultSwitchControlRecipe)
		{
			mSwitchControls[end] = CastChecked<AQPRailroadSwitchControlHologram>(SpawnChildHologramFromRecipe(
				this, *FString::Printf(TEXT("Switch%d"), end), mDefaultSwitchControlRecipe, hologramOwner, spawnLocation));
			mSwitchControls[end]->SetDisabled(true);
		}
	}
}

// Ends of the track

TArray<UQPRailroadTrackConnectionComponent*> AQPRailroadTrackHologram::GetSnappedConnectionComponents() const
{
	TArray<UQPRailroadTrackConnectionComponent*> connections;
	for (UQPRailroadTrackConnectionComponent* const connection : mSnappedConnectionComponents)
	{
		if (IsValid(connection))
		{
			connections.Add(connection);
		}
	}
	return connections;
}

bool AQPRailroadTrackHologram::IsConnectionSnapped(bool lastConnection) const
{
	return IsValid(mSnappedConnectionComponents[lastConnection ? 1 : 0].Get());
}

bool AQPRailroadTrackHologram::TryFindAndSnapToOverlappingConnection(int32 end, FVector& inout_location, FVector& inout_direction)
{
	TArray<UQPRailroadTrackConnectionComponent*> others;
	UQPRailroadTrackConnectionComponent* const found = UQPRailroadTrackConnectionComponent::FindOverlappingConnections(
		RootComponent, inout_location, mSnapDistance, false, &others);
	const bool isNew = found != mSnappedConnectionComponents[end];
	mSnappedConnectionComponents[end] = found;
	mSnappedAdditionalConnectionComponents[end].Connections.Reset();
	if (!found)
	{
		return false;
	}
	for (UQPRailroadTrackConnectionComponent* const other : others)
	{
		// If the player aims exactly beside a joint, for example on a floor's grid, both of its sides are equally near.
		if ((other->GetForwardVector() | found->GetForwardVector()) > 0)
		{
			mSnappedAdditionalConnectionComponents[end].Connections.Add(other);
		}
	}
	if (isNew)
	{
		OnSnap();
	}
	inout_location = found->GetComponentLocation();
	inout_direction = found->GetForwardVector();
	return true;
}

UQPRailroadTrackConnectionComponent* AQPRailroadTrackHologram::FindTrackThere(
	int32 end, bool allowPlatformTracks, TArray<UQPRailroadTrackConnectionComponent*>* out_others) const
{
	// FindOverlappingConnections measures distances from points that are `Outwards` cm beyond each track's end.
	constexpr double Outwards = 5;
	constexpr double Tolerance = 3;
	constexpr float Reach = 25;
	const UQPRailroadTrackConnectionComponent* const own = mConnectionComponents[end];
	const FVector place = own->GetComponentLocation() - own->GetForwardVector() * Outwards;
	UQPRailroadTrackConnectionComponent* const found = UQPRailroadTrackConnectionComponent::FindOverlappingConnections(
		RootComponent, place, Reach, allowPlatformTracks, out_others);
	const bool isThere =
		found && FVector::Dist(found->GetComponentLocation() + found->GetForwardVector() * Outwards, place) <= Tolerance;
	return isThere ? found : nullptr;
}

void AQPRailroadTrackHologram::JoinTracksThere(int32 end)
{
	TArray<UQPRailroadTrackConnectionComponent*> others;
	mSnappedConnectionComponents[end] = FindTrackThere(end, false, &others);
	mSnappedAdditionalConnectionComponents[end].Connections =
		mSnappedConnectionComponents[end] ? TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>>(others)
										  : TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>>();
}

void AQPRailroadTrackHologram::TryPlaceSwitchControl(int32 end)
{
	AQPRailroadSwitchControlHologram* const control = mSwitchControls[end];
	if (!IsValid(control))
	{
		return;
	}
	UQPRailroadTrackConnectionComponent* const snapped =
		IsConnectionSnapped(end == 1) ? mSnappedConnectionComponents[end].Get() : nullptr;
	const bool isBranching = snapped && snapped->IsConnected();
	const bool isCrowded = !mSnappedAdditionalConnectionComponents[end].Connections.IsEmpty();
	const bool isNeeded = (isBranching || isCrowded) && !(snapped && snapped->GetSwitchControl());
	control->SetDisabled(!isNeeded);
	if (isNeeded)
	{
		control->SetHologramLocationAndRotationFromConnection(isBranching ? snapped : mConnectionComponents[end].Get());
	}
}

void AQPRailroadTrackHologram::CheckJunction(int32 end)
{
	constexpr int32 MostWays = 3;
	const bool isStartPlaced = mBuildStep != ESplineHologramBuildStep::SHBS_FindStart;
	if (isStartPlaced && FindTrackThere(end, true) && !FindTrackThere(end, false))
	{
		// Tracks do not branch at platforms. Another player may have taken this end of the platform since this player clicked there.
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
	if (!IsConnectionSnapped(end == 1))
	{
		return;
	}
	if (mSnappedConnectionComponents[end]->IsTrailingSwitch())
	{
		AddConstructDisqualifier(UQPCDInvalidDoubleSwitch::StaticClass());
	}
	if (mSnappedConnectionComponents[end]->GetConnections().Num() >= MostWays)
	{
		AddConstructDisqualifier(UQPCDTooManySwitchPositions::StaticClass());
	}
}

// Placement in each frame

void AQPRailroadTrackHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	FVector location = hitResult.Location;
	FRotator rotation(0, ApplyScrollRotationTo(0), 0);
	mSnappedFloor = nullptr;
	AActor* const actor = hitResult.GetActor();
	if (actor && (actor->IsA<AQPBuildableFoundation>() || actor->IsA<AQPBuildableBlueprintDesigner>()))
	{
		SnapToFloor(CastChecked<AQPBuildable>(actor), location, rotation);
	}
	FVector direction = -rotation.Vector();
	// If the player aims at a steep face, the track is placed as on level ground.
	const FVector normal = hitResult.Normal.Z >= GetMinPlacementFloorZ() ? hitResult.Normal : FVector::UpVector;
	const bool isStart = mBuildStep == ESplineHologramBuildStep::SHBS_FindStart;
	if (!isStart)
	{
		// Another player may have changed the tracks at the start since this player clicked there. A track that was cut was replaced.
		const UQPRailroadTrackConnectionComponent* const partner = mSnappedConnectionComponents[0];
		if (partner && !IQPDismantleInterface::IsStillThere(partner->GetOwner()))
		{
			JoinTracksThere(0);
		}
		TryPlaceSwitchControl(0);
	}
	TryFindAndSnapToOverlappingConnection(isStart ? 0 : 1, location, direction);
	if (isStart)
	{
		PlaceStart(location, direction, normal);
	}
	else
	{
		PlaceEnd(location, direction, normal);
	}
	UpdateSplineComponent();
	TryPlaceSwitchControl(isStart ? 0 : 1);
}

void AQPRailroadTrackHologram::PlaceStart(const FVector& location, const FVector& direction, const FVector& normal)
{
	SetActorLocation(location);
	const FTransform& space = GetActorTransform();
	const FVector way = space.InverseTransformVector(direction);
	const FVector tangent = way * (mMeshLength * 0.5);
	mSplineData = {{FVector::ZeroVector, tangent, tangent}, {way * mMeshLength, tangent, tangent}};
	mEndpointNormals[0] = mEndpointNormals[1] = space.InverseTransformVector(normal);
}

/** Returns the direction `way`, tilted along the slope of the ground. */
static FVector AlongGround(const FVector& way, const FVector& normal)
{
	return (FVector::UpVector ^ way) ^ normal;
}

void AQPRailroadTrackHologram::PlaceEnd(const FVector& location, const FVector& direction, const FVector& normal)
{
	const FTransform& space = GetActorTransform();
	const bool isEndSnapped = IsConnectionSnapped(true);
	FVector end = space.InverseTransformPosition(location);
	const FVector facing = space.InverseTransformVector(direction);
	mEndpointNormals[1] = space.InverseTransformVector(normal);
	FSplinePointData& first = mSplineData[0];
	FSplinePointData& last = mSplineData.Last();
	// At least 1 cm, so that the start keeps its direction while the player still aims there.
	const auto limit = [this](const FVector& tangent) { return FMath::Clamp(tangent.Size(), 1., double(mMaxLength)); };
	const auto setTangents = [](FSplinePointData& point, const FVector& tangent)
	{ point.ArriveTangent = point.LeaveTangent = tangent; };

	if (IsConnectionSnapped(false))
	{
		const FVector start = space.InverseTransformVector(mSnappedConnectionComponents[0]->GetForwardVector());
		if (!isEndSnapped && mSnapToGuideLines)
		{
			const FVector ahead = start * ((end - first.Location) | start);
			end = FVector(ahead.X, ahead.Y, end.Z);
		}
		setTangents(first, start);
		last.Location = end;
		FSplineUtils::CalcAutoCurveSpline(first, last);
		const FVector arrival = last.ArriveTangent;
		setTangents(first, start * limit(first.LeaveTangent));
		setTangents(last, (isEndSnapped ? -facing : AlongGround(arrival.GetSafeNormal(), mEndpointNormals[1])) * limit(arrival));
	}
	else if (isEndSnapped)
	{
		const double bend = (end - first.Location).Size2D() * 0.5;
		const FVector way = (end + facing * bend - first.Location).GetSafeNormal();
		setTangents(first, AlongGround(way, mEndpointNormals[0]));
		last.Location = end;
		FSplineUtils::CalcAutoCurveSpline(first, last);
		setTangents(last, -facing * limit(last.ArriveTangent));
	}
	else
	{
		const FVector way = (end - first.Location).GetSafeNormal();
		const double length = FVector::Dist(first.Location, last.Location);
		setTangents(first, AlongGround(way, mEndpointNormals[0]) * length);
		last.Location = end;
		setTangents(last, AlongGround(way, mEndpointNormals[1]) * length);
	}
}

bool AQPRailroadTrackHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (isInputFromARelease)
	{
		return false;
	}
	SetIsChanged(true);
	const bool isFinished = mBuildStep != ESplineHologramBuildStep::SHBS_FindStart;
	mBuildStep = ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding;
	return isFinished;
}

void AQPRailroadTrackHologram::SetLocationAndRotationFromPlatformConnections(
	UQPTrainPlatformConnection* first, UQPTrainPlatformConnection* second)
{
	constexpr float Reach = 25;
	SetActorLocationAndRotation(first->GetComponentLocation(), FRotator::ZeroRotator);
	FVector locations[2];
	FVector directions[2];
	UQPTrainPlatformConnection* const platformEnds[] = {first, second};
	for (const int32 end : {0, 1})
	{
		UQPRailroadTrackConnectionComponent* const neighbour = UQPRailroadTrackConnectionComponent::FindOverlappingConnections(
			RootComponent, platformEnds[end]->GetComponentLocation(), Reach, true);
		mSnappedConnectionComponents[end] = neighbour;
		const USceneComponent* const place = neighbour ? static_cast<USceneComponent*>(neighbour) : platformEnds[end];
		locations[end] = GetActorTransform().InverseTransformPosition(place->GetComponentLocation());
		directions[end] = GetActorTransform().InverseTransformVector(place->GetForwardVector());
		mEndpointNormals[end] = GetActorTransform().InverseTransformVector(platformEnds[end]->GetUpVector());
		platformEnds[end]->SetRailroadTrackConnection(mConnectionComponents[end]);
	}
	const FVector leave = directions[0] * mMeshLength;
	const FVector arrive = -directions[1] * mMeshLength;
	mSplineData = {{locations[0], leave, leave}, {locations[1], arrive, arrive}};
	UpdateSplineComponent();
}

void AQPRailroadTrackHologram::UpdateSplineComponent()
{
	Super::UpdateSplineComponent();
	UpdateEnds(mConnectionComponents[0], mConnectionComponents[1]);
	UpdateSplineMeshes(mMesh, mMeshLength, mMaxLength);
}

void AQPRailroadTrackHologram::UpdateClearanceData()
{
	mClearanceData.Reset();
	AQPBuildableRailroadTrack::CreateClearanceData(
		mSplineComponent, mSplineData, GetActorTransform(), mClearanceData, mMaxLength);
}

void AQPRailroadTrackHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	if (GetParentHologram())
	{
		return;
	}
	// Sets the last build step, because only finished previews are sent. All checks for finished previews then apply.
	mBuildStep = ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding;
	SetActorRotation(FRotator::ZeroRotator);
	UpdateSplineComponent();
	for (const int32 end : {0, 1})
	{
		JoinTracksThere(end);
		TryPlaceSwitchControl(end);
		if (IsValid(mSwitchControls[end].Get()))
		{
			mSwitchControls[end]->SetHidden(mSwitchControls[end]->IsDisabled());
		}
	}
}

// Placement checks

bool AQPRailroadTrackHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	constexpr double Tolerance = 10;
	const AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(actor);
	if (!track || mBuildStep == ESplineHologramBuildStep::SHBS_FindStart)
	{
		return false;
	}
	const auto isAt = [track](int32 end, const FVector& place)
	{ return track->GetConnection(end)->GetComponentLocation().Equals(place, Tolerance); };
	const FVector begin = mConnectionComponents[0]->GetComponentLocation();
	const FVector end = mConnectionComponents[1]->GetComponentLocation();
	FVector middle;
	FVector direction;
	track->GetWorldLocationAndDirectionAtDistance(track->GetLength() / 2, middle, direction);
	return ((isAt(0, begin) && isAt(1, end)) || (isAt(1, begin) && isAt(0, end))) &&
		   middle.Equals(mSplineComponent->GetLocationAtDistanceAlongSpline(
							 mSplineComponent->GetSplineLength() / 2, ESplineCoordinateSpace::World),
			   Tolerance);
}

void AQPRailroadTrackHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	for (const UQPRailroadTrackConnectionComponent* const connection : GetSnappedConnectionComponents())
	{
		ignoredActors.AddUnique(connection->GetOwner());
	}
}

void AQPRailroadTrackHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	CheckJunction(0);
	if (mBuildStep == ESplineHologramBuildStep::SHBS_FindStart)
	{
		return;
	}
	CheckJunction(1);
	const float length = mSplineComponent->GetSplineLength();
	if (length < mMinLength)
	{
		AddConstructDisqualifier(UQPCDTrackTooShort::StaticClass());
	}
	if (length > mMaxLength)
	{
		AddConstructDisqualifier(UQPCDTrackTooLong::StaticClass());
	}
	if (GetTightestBendRadius() < mMinBendRadius)
	{
		AddConstructDisqualifier(UQPCDTrackTrunToSharp::StaticClass());
	}
	if (!ValidateGrade())
	{
		AddConstructDisqualifier(UQPCDTrackTooSteep::StaticClass());
	}
}

void AQPRailroadTrackHologram::CheckBlueprintCommingling()
{
	Super::CheckBlueprintCommingling();
	CheckEndsInSameDesigner(mConnectionComponents[0], mConnectionComponents[1]);
}

double AQPRailroadTrackHologram::GetTightestBendRadius() const
{
	const float length = mSplineComponent->GetSplineLength();
	const int32 numParts = mMeshLength > 0 ? FMath::FloorToInt(2 * FMath::Min(length, mMaxLength) / mMeshLength + 0.5f) : 0;
	const float step = length / float(FMath::Max(numParts, 1));
	const auto getHeading = [this](float distance)
	{ return mSplineComponent->GetTangentAtDistanceAlongSpline(distance, ESplineCoordinateSpace::Local).GetSafeNormal2D(); };
	double tightest = TNumericLimits<double>::Max();
	FVector heading = getHeading(0);
	for (int32 part = 1; part <= numParts; ++part)
	{
		const FVector next = getHeading(float(part) * step);
		const double angle = FMath::Acos(FMath::Clamp(heading | next, -1., 1.));
		tightest = angle > 0 ? FMath::Min(tightest, step / angle) : tightest;
		heading = next;
	}
	return tightest;
}

bool AQPRailroadTrackHologram::ValidateGrade() const
{
	const double steepest = FMath::Sin(FMath::DegreesToRadians(mMaxGrade));
	const float length = mSplineComponent->GetSplineLength();
	for (const float distance : {0.f, length / 2, length})
	{
		const FVector tangent = mSplineComponent->GetTangentAtDistanceAlongSpline(distance, ESplineCoordinateSpace::Local);
		if (FMath::Abs(tangent.GetSafeNormal().Z) > steepest)
		{
			return false;
		}
	}
	return true;
}

// Construction

int32 AQPRailroadTrackHologram::GetBaseCostMultiplier() const
{
	return AQPBuildable::GetCostMultiplierForLength(mSplineComponent->GetSplineLength(), mMeshLength);
}

void AQPRailroadTrackHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	TArray<FSplinePointData>& points = *CastChecked<AQPBuildableRailroadTrack>(inBuildable)->GetMutableSplinePointData();
	points.Append(mSplineData);
}

void AQPRailroadTrackHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	Super::ConfigureComponents(inBuildable);
	const AQPBuildableRailroadTrack* const track = CastChecked<AQPBuildableRailroadTrack>(inBuildable);
	for (const int32 end : {0, 1})
	{
		UQPRailroadTrackConnectionComponent* const connection = track->GetConnection(end);
		const UQPRailroadTrackConnectionComponent* const own = mConnectionComponents[end];
		connection->SetRelativeLocationAndRotation(own->GetRelativeLocation(), own->GetRelativeRotation());
		if (IsConnectionSnapped(end == 1))
		{
			connection->AddConnection(mSnappedConnectionComponents[end]);
			for (UQPRailroadTrackConnectionComponent* const other : mSnappedAdditionalConnectionComponents[end].Connections)
			{
				connection->AddConnection(other);
			}
		}
		AQPRailroadSwitchControlHologram* const control = mSwitchControls[end];
		if (IsValid(control) && control->GetControlledConnection() == own)
		{
			control->SetHologramLocationAndRotationFromConnection(connection);
		}
	}
}
