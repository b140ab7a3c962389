#include "Railways/QPRailroadVehicleMovementComponent.h"

#include "Components/SkeletalMeshComponent.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/World.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadVehicle.h"
#include "VarnholtLog.h"

UQPRailroadVehicleMovementComponent::UQPRailroadVehicleMovementComponent()
{
	// The railroad subsystem moves the vehicle.
	PrimaryComponentTick.bCanEverTick = false;
}

AQPRailroadVehicle* UQPRailroadVehicleMovementComponent::GetOwningRailroadVehicle() const
{
	return Cast<AQPRailroadVehicle>(GetOwner());
}

UQPRailroadVehicleMovementComponent* UQPRailroadVehicleMovementComponent::GetCoupledMovementAt(
	ERailroadVehicleCoupler coupler) const
{
	const AQPRailroadVehicle* const vehicle = GetOwningRailroadVehicle();
	const AQPRailroadVehicle* const neighbour = vehicle ? vehicle->GetCoupledVehicleAt(coupler) : nullptr;
	return neighbour ? neighbour->GetRailroadVehicleMovementComponent() : nullptr;
}

// Physics state and constants

bool UQPRailroadVehicleMovementComponent::ShouldCreatePhysicsState() const
{
	return IsRegistered() && IsValid(this) && GetWorld() && GetWorld()->IsGameWorld();
}

void UQPRailroadVehicleMovementComponent::OnCreatePhysicsState()
{
	Super::OnCreatePhysicsState();
	mHasPhysicsState = true;
	FixupSkeletalMesh();
	ComputeConstants();
}

void UQPRailroadVehicleMovementComponent::OnDestroyPhysicsState()
{
	mHasPhysicsState = false;
	Super::OnDestroyPhysicsState();
}

void UQPRailroadVehicleMovementComponent::FixupSkeletalMesh()
{
	USkeletalMeshComponent* const mesh = Cast<USkeletalMeshComponent>(UpdatedComponent.Get());
	for (const FWheelsetSetup& setup : mWheelsetSetups)
	{
		FBodyInstance* const body = mesh && !setup.BoneName.IsNone() ? mesh->GetBodyInstance(setup.BoneName) : nullptr;
		if (body && body != &mesh->BodyInstance)
		{
			body->SetResponseToAllChannels(ECR_Ignore);
			body->SetInstanceSimulatePhysics(false);
		}
	}
}

void UQPRailroadVehicleMovementComponent::ComputeConstants()
{
	constexpr float Nothing = 0.0001f;
	const USkinnedMeshComponent* const mesh = Cast<USkinnedMeshComponent>(UpdatedComponent.Get());
	const USkeletalMesh* const asset = mesh ? mesh->GetSkinnedAsset() : nullptr;
	if (!asset)
	{
		return;
	}
	const auto updateOffset = [&](auto& setup)
	{
		const int32 bone = asset->GetRefSkeleton().FindBoneIndex(setup.BoneName);
		if (bone != INDEX_NONE)
		{
			setup.Offset =
				float(asset->GetRefSkeleton().GetRefBonePose()[bone].GetTranslation().X * mesh->GetRelativeScale3D().X);
		}
	};
	for (FWheelsetSetup& setup : mWheelsetSetups)
	{
		updateOffset(setup);
	}
	if (mWheelsetSetups.Num() > 1 && mWheelsetSetups[0].Offset < Nothing && mWheelsetSetups[1].Offset > Nothing)
	{
		UE_LOG(LogRailroad, Warning, TEXT("Boogies on '%s' is setup backwards."), *GetNameSafe(GetOwner()));
		mWheelsetSetups[0].Offset *= -1;
		mWheelsetSetups[1].Offset *= -1;
	}
	for (FCouplerSetup& setup : mCouplerSetups)
	{
		updateOffset(setup);
	}
	mWheelsetRotations.Init(FVector::ForwardVector, mWheelsetSetups.Num());
	mCouplerRotations.Init(FVector::ZeroVector, mCouplerSetups.Num());
	mCouplerExtensions.Init(0.f, mCouplerSetups.Num());
}

// Orientation and forces

void UQPRailroadVehicleMovementComponent::UpdateOrientation()
{
	const AQPRailroadVehicle* const vehicle = GetOwningRailroadVehicle();
	mOrientation = vehicle && vehicle->IsOrientationReversed() ? -1.f : 1.f;
}

void UQPRailroadVehicleMovementComponent::TickSlaveInput(float dt, const UQPLocomotiveMovementComponent* master)
{
	mSlaveAirBrakeInput = master ? master->GetAirBrake() : 1.f;
}

void UQPRailroadVehicleMovementComponent::TickTractionAndFriction(float dt)
{
	constexpr float Nothing = 0.0001f;
	constexpr float AirAtFront = 3.125e-7f;
	constexpr float AirAtSides = 2.1875e-7f;
	constexpr float AirAtBack = 9.375e-8f;
	if (UpdatedComponent)
	{
		const FVector forward = UpdatedComponent->GetForwardVector();
		mTrackGrade = FMath::Asin(float(FMath::Clamp(forward.Z, -1., 1.)));
		// Change of direction over 30 m of track, in radians. Calculated from the angle between the vehicle and its front bogie.
		mTrackCurvature = HasTwoBogies() && FMath::Abs(mWheelsetSetups[0].Offset) > Nothing
							  ? FMath::Acos(float(FMath::Clamp(mWheelsetRotations[0].X, -1., 1.))) /
									FMath::Abs(mWheelsetSetups[0].Offset) * 3000
							  : 0.f;
	}
	const float weight = GetGravitationalForce();
	mTractiveForce = 0;
	mDynamicBrakingForce = 0;
	mAirBrakingForce = GetMaxAirBrakingEffort() * mSlaveAirBrakeInput;

	// Coupled vehicles shield each other from the air.
	const bool isFrontAhead = mOrientation * mForwardSpeed >= 0;
	const float area = GetDragArea();
	const auto getExposedArea = [&](ERailroadVehicleCoupler coupler)
	{
		const UQPRailroadVehicleMovementComponent* const neighbour = GetCoupledMovementAt(coupler);
		return neighbour ? FMath::Max(area - neighbour->GetDragArea(), 0.f) : area;
	};
	const float front = getExposedArea(isFrontAhead ? ERailroadVehicleCoupler::RVC_FRONT : ERailroadVehicleCoupler::RVC_BACK);
	const float back = getExposedArea(isFrontAhead ? ERailroadVehicleCoupler::RVC_BACK : ERailroadVehicleCoupler::RVC_FRONT);
	mAirResistance =
		mDragCoefficient * FMath::Square(mForwardSpeed) * (AirAtFront * front + AirAtSides * area + AirAtBack * back);
	mRollingResistance = weight * mRollingResistanceCoefficient;
	mCurvatureResistance = mTrackCurvature * mCurvatureResistanceCoefficient * weight * FMath::Abs(mForwardSpeed);
	mGradientForce = -FMath::Sin(mTrackGrade) * weight * mOrientation;
}

void UQPRailroadVehicleMovementComponent::MoveVehicle(float dt, const FRailroadTrackPosition& newTrackPosition)
{
	constexpr float ShortestWheelbase = 100.f;
	constexpr double Jump = 1000;
	constexpr double Degrees = 57.2957763671875;
	check(newTrackPosition.IsValid());
	if (!UpdatedComponent)
	{
		return;
	}
	const bool hasBogies = HasTwoBogies();
	const float offsets[] = {FMath::Max(hasBogies ? mWheelsetSetups[0].Offset : 0.f, ShortestWheelbase),
		FMath::Min(hasBogies ? mWheelsetSetups[1].Offset : 0.f, -ShortestWheelbase)};
	FVector locations[2];
	FVector directions[2];
	for (int32 index = 0; index < 2; ++index)
	{
		FRailroadTrackPosition bogie = newTrackPosition;
		float moved = 0;
		AQPRailroadSubsystem::MoveTrackPosition(bogie, offsets[index], moved);
		bogie.GetWorldLocationAndDirection(locations[index], directions[index]);
	}
	const FTransform former = UpdatedComponent->GetComponentTransform();
	for (int32 index = 0; index < 2 && hasBogies; ++index)
	{
		mWheelsetRotations[index] = former.InverseTransformVector(directions[index]);
	}
	const FVector center = (locations[0] + locations[1]) / 2;
	const FVector delta = center - former.GetLocation();
	const FVector direction = (locations[0] - locations[1]).GetSafeNormal(1e-8);
	MoveUpdatedComponent(delta, direction.ToOrientationQuat(), false);
	Velocity = dt > 0 ? delta / dt : FVector::ZeroVector;
	UpdateComponentVelocity();

	if (mWheelRadius > 0.0001f && delta.SizeSquared() < FMath::Square(Jump))
	{
		const double rolled = FMath::Sign(delta | former.GetUnitAxis(EAxis::X)) * delta.Size();
		mWheelRotation = float(FRotator::NormalizeAxis(mWheelRotation + rolled / mWheelRadius * Degrees));
	}
}

// Pose of bogies and couplers

float UQPRailroadVehicleMovementComponent::GetWheelsetOffset(int32 index) const
{
	return mWheelsetSetups.Num() == 2 && mWheelsetSetups.IsValidIndex(index) ? mWheelsetSetups[index].Offset : 0.f;
}

FVector UQPRailroadVehicleMovementComponent::GetWheelsetRotation(int32 index) const
{
	return HasTwoBogies() && mWheelsetRotations.IsValidIndex(index) ? mWheelsetRotations[index] : FVector::ForwardVector;
}

float UQPRailroadVehicleMovementComponent::GetWheelsetAngle() const
{
	return FMath::Acos(float(FMath::Clamp(GetWheelsetRotation(0).Y, -1., 1.))) - UE_HALF_PI;
}

FVector UQPRailroadVehicleMovementComponent::GetCouplerRotationAndExtention(int32 index, float& out_extension) const
{
	const bool isThere = HasTwoCouplers() && mCouplerRotations.IsValidIndex(index);
	out_extension = isThere ? mCouplerExtensions[index] : 0.f;
	return isThere ? mCouplerRotations[index] : FVector::ForwardVector;
}

FVector UQPRailroadVehicleMovementComponent::CalcCouplerDistance(int32 index) const
{
	const UQPRailroadVehicleMovementComponent* const neighbour = GetCoupledMovementAt(ERailroadVehicleCoupler(index));
	if (!neighbour || !neighbour->HasTwoCouplers() || !neighbour->UpdatedComponent || !UpdatedComponent)
	{
		return FVector::ZeroVector;
	}
	const bool isItsFront = neighbour->GetCoupledMovementAt(ERailroadVehicleCoupler::RVC_FRONT) == this;
	const FTransform& space = UpdatedComponent->GetComponentTransform();
	const FVector theirs = neighbour->UpdatedComponent->GetComponentLocation() +
						   neighbour->UpdatedComponent->GetForwardVector() * neighbour->mCouplerSetups[isItsFront ? 0 : 1].Offset;
	const FVector ours = space.GetLocation() + UpdatedComponent->GetForwardVector() * mCouplerSetups[index].Offset;
	return space.InverseTransformVector(theirs - ours);
}

void UQPRailroadVehicleMovementComponent::UpdateCouplerRotationAndLength()
{
	for (int32 index = 0; index < 2 && HasTwoCouplers(); ++index)
	{
		const FVector half = CalcCouplerDistance(index) / 2;
		mCouplerRotations[index] = half.GetSafeNormal();
		mCouplerExtensions[index] = float(half.Size()) - mCouplerSetups[index].Length;
	}
}
