#include "Holograms/Logistics/QPRailroadVehicleHologram.h"

#include "CollisionShape.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPTrain.h"

/** Distance from the ends of the preview within which it snaps to other vehicles, in cm */
constexpr double Reach = 200;

void AQPRailroadVehicleHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRailroadVehicleHologram, mTrackPosition);
}

void AQPRailroadVehicleHologram::BeginPlay()
{
	Super::BeginPlay();
	mLength = CastChecked<AQPRailroadVehicle>(mBuildClass.GetDefaultObject())->GetLength();
}

USceneComponent* AQPRailroadVehicleHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	// Skips the cargo mesh, because new wagons are empty.
	return componentName == AQPFreightWagon::CargoMeshComponentName
			   ? nullptr
			   : Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
}

void AQPRailroadVehicleHologram::ScrollRotate(int32 delta, int32 step)
{
	Super::ScrollRotate(delta, step);
	mFacesRight = mFacesRight != (delta % 2 != 0);
}

void AQPRailroadVehicleHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	const FVector view = (hitResult.Location - hitResult.TraceStart).GetSafeNormal2D();
	const FVector right = FVector::UpVector ^ view;
	const FVector facing = mFacesRight ? right : -right;
	AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(hitResult.GetActor());
	mSnappedVehicle = nullptr;
	if (!IQPDismantleInterface::IsStillThere(track))
	{
		mTrackPosition = FRailroadTrackPosition::InvalidTrackPosition;
		SetActorLocationAndRotation(hitResult.Location, facing.Rotation());
		return;
	}
	mTrackPosition = track->FindTrackPositionClosestToWorldLocation(hitResult.Location);
	MoveToTrackPosition(facing);
	AQPRailroadVehicle* const neighbour = OverlapRailroadVehicle(Reach);
	if (neighbour && LineUpWith(neighbour, facing))
	{
		mSnappedVehicle = neighbour;
	}
}

void AQPRailroadVehicleHologram::MoveToTrackPosition(const FVector& facing)
{
	FVector location;
	FVector direction;
	mTrackPosition.GetWorldLocationAndDirection(location, direction);
	if ((direction | facing) < 0)
	{
		mTrackPosition.Forward *= -1;
		direction = -direction;
	}
	SetActorLocationAndRotation(location, direction.Rotation());
}

AQPRailroadVehicle* AQPRailroadVehicleHologram::OverlapRailroadVehicle(
	double margin, const TArray<const AQPRailroadVehicle*>& ignored) const
{
	constexpr double HalfWidth = 200;
	const FVector center = GetActorLocation() + FVector(0, 0, HalfWidth);
	FCollisionResponseParams response(ECR_Ignore);
	response.CollisionResponse.SetResponse(RailroadVehicleChannel, ECR_Overlap);
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByChannel(overlaps, center, GetActorQuat(), RailroadVehicleChannel,
		FCollisionShape::MakeBox(FVector(mLength / 2 + margin, HalfWidth, HalfWidth)), FCollisionQueryParams::DefaultQueryParam,
		response);
	AQPRailroadVehicle* nearest = nullptr;
	double best = TNumericLimits<double>::Max();
	for (const FOverlapResult& overlap : overlaps)
	{
		AQPRailroadVehicle* const vehicle = Cast<AQPRailroadVehicle>(overlap.GetActor());
		// Skips the new vehicle itself, for which BeginPlay has not been called yet.
		const bool counts = IsValid(vehicle) && vehicle->HasActorBegunPlay() && !ignored.Contains(vehicle);
		const double distance = counts ? FVector::DistSquared(vehicle->GetActorLocation(), center) : best;
		if (distance < best)
		{
			nearest = vehicle;
			best = distance;
		}
	}
	return nearest;
}

bool AQPRailroadVehicleHologram::LineUpWith(AQPRailroadVehicle* vehicle, const FVector& facing)
{
	const bool isFrontTaken = vehicle->IsCoupledAt(ERailroadVehicleCoupler::RVC_FRONT);
	const bool isBackTaken = vehicle->IsCoupledAt(ERailroadVehicleCoupler::RVC_BACK);
	const bool isAheadOfIt = ((GetActorLocation() - vehicle->GetActorLocation()) | vehicle->GetActorForwardVector()) > 0;
	const bool atFront = isFrontTaken != isBackTaken ? isBackTaken : isAheadOfIt;
	FRailroadTrackPosition position = vehicle->GetTrackPosition();
	if ((atFront ? isFrontTaken : isBackTaken) || !position.IsValid() || vehicle->IsDerailed())
	{
		return false;
	}
	const float distance = AQPRailroadSubsystem::GetCouplingDistance(mLength, vehicle->GetLength());
	float moved = 0;
	AQPRailroadSubsystem::MoveTrackPosition(position, atFront ? distance : -distance, moved);
	mTrackPosition = position;
	MoveToTrackPosition(facing);
	return true;
}

AQPRailroadVehicle* AQPRailroadVehicleHologram::FindBeyondGap() const
{
	constexpr double Touch = 50;
	AQPRailroadVehicle* const vehicle = mSnappedVehicle ? OverlapRailroadVehicle(Reach, {mSnappedVehicle}) : nullptr;
	if (!vehicle || vehicle->IsDerailed() || !vehicle->GetTrackPosition().IsValid())
	{
		return nullptr;
	}
	// Compares positions on the track, because in bends the center of a vehicle is beside the track.
	const auto getPlace = [](const FRailroadTrackPosition& position)
	{
		FVector location;
		FVector direction;
		position.GetWorldLocationAndDirection(location, direction);
		return location;
	};
	const float distance = AQPRailroadSubsystem::GetCouplingDistance(mLength, vehicle->GetLength());
	for (const float way : {distance, -distance})
	{
		FRailroadTrackPosition position = mTrackPosition;
		float moved = 0;
		AQPRailroadSubsystem::MoveTrackPosition(position, way, moved);
		if (FVector::Dist(getPlace(position), getPlace(vehicle->GetTrackPosition())) < Touch)
		{
			return vehicle;
		}
	}
	return nullptr;
}

void AQPRailroadVehicleHologram::PostConstructMessageDeserialization()
{
	constexpr double Tolerance = 50;
	Super::PostConstructMessageDeserialization();
	const AQPBuildableRailroadTrack* const track = mTrackPosition.Track.Get();
	if (!IQPDismantleInterface::IsStillThere(track) || mTrackPosition.Offset < 0 || mTrackPosition.Offset > track->GetLength() ||
		FMath::Abs(mTrackPosition.Forward) != 1)
	{
		mTrackPosition = FRailroadTrackPosition::InvalidTrackPosition;
		mSnappedVehicle = nullptr;
		return;
	}
	MoveToTrackPosition(GetActorForwardVector());
	// The other vehicle may have moved or been coupled since the preview snapped to it.
	AQPRailroadVehicle* const neighbour = mSnappedVehicle;
	const FRailroadTrackPosition position = mTrackPosition;
	const FTransform place = GetActorTransform();
	if (IsValid(neighbour) &&
		(!LineUpWith(neighbour, GetActorForwardVector()) || FVector::Dist(place.GetLocation(), GetActorLocation()) > Tolerance))
	{
		// Restores the place that the player has seen, because LineUpWith has moved the preview.
		mSnappedVehicle = nullptr;
		mTrackPosition = position;
		SetActorTransform(place);
	}
}

bool AQPRailroadVehicleHologram::IsEndOfTrackWithin(float distance) const
{
	for (const float way : {distance, -distance})
	{
		FRailroadTrackPosition position = mTrackPosition;
		float moved = 0;
		if (!AQPRailroadSubsystem::MoveTrackPosition(position, way, moved))
		{
			return true;
		}
	}
	return false;
}

void AQPRailroadVehicleHologram::CheckValidPlacement()
{
	constexpr float Tolerance = 1;
	if (!mTrackPosition.IsValid())
	{
		AddConstructDisqualifier(UQPCDMustHaveRailRoadTrack::StaticClass());
	}
	// Ignores the vehicles that will be coupled, because in bends their corners are inside the preview's box.
	if (OverlapRailroadVehicle(-Tolerance, {mSnappedVehicle, FindBeyondGap()}))
	{
		AddConstructDisqualifier(UQPCDEncroachingVehicle::StaticClass());
	}
	if (IsEndOfTrackWithin(mLength / 2 - Tolerance))
	{
		AddConstructDisqualifier(UQPCDNotEnoughSpaceOnTrack::StaticClass());
	}
}

AQPVehicle* AQPRailroadVehicleHologram::ConstructVehicle(FNetConstructionID constructionID)
{
	const bool hasPlace = mTrackPosition.IsValid() && AQPRailroadSubsystem::Get(GetWorld());
	return hasPlace ? Super::ConstructVehicle(constructionID) : nullptr;
}

void AQPRailroadVehicleHologram::ConfigureVehicle(AQPVehicle* vehicle) const
{
	Super::ConfigureVehicle(vehicle);
	AQPRailroadVehicle* const newVehicle = CastChecked<AQPRailroadVehicle>(vehicle);
	newVehicle->SetTrackPosition(mTrackPosition);
	if (IsValid(mSnappedVehicle.Get()))
	{
		AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld());
		railways->CoupleTrains(mSnappedVehicle, newVehicle);
		if (AQPRailroadVehicle* const other = FindBeyondGap())
		{
			// The first argument decides which train remains. If only the other train has a timetable, that train remains.
			const bool isOthersTrain = !newVehicle->GetTrain()->GetTimeTable() && other->GetTrain()->GetTimeTable();
			isOthersTrain ? railways->CoupleTrains(other, newVehicle) : railways->CoupleTrains(newVehicle, other);
		}
	}
}
