#pragma once

#include "GameFramework/PawnMovementComponent.h"
#include "Railways/TrainConstants.h"
#include "QPRailroadVehicleMovementComponent.generated.h"

class AQPRailroadVehicle;
class UQPLocomotiveMovementComponent;
enum class ERailroadVehicleCoupler : uint8;
struct FRailroadTrackPosition;

/** A wheelset (bogie) of a railway vehicle. */
USTRUCT()
struct VARNHOLT_API FWheelsetSetup
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FName BoneName;
	UPROPERTY(EditAnywhere)
	bool CanSwivel = false;
	/** Position along the vehicle, read from the mesh. */
	float Offset = 0;
};

USTRUCT()
struct VARNHOLT_API FCouplerSetup
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FName BoneName;
	/** Length of the coupler when it is not extended. */
	UPROPERTY(EditAnywhere)
	float Length = 0;
	/** Position along the vehicle, read from the mesh. */
	float Offset = 0;
};

/** Mass, forces and pose of a railway vehicle. Forces are in kg cm/s²: 100,000 are 1 kN. */
UCLASS()
class VARNHOLT_API UQPRailroadVehicleMovementComponent : public UPawnMovementComponent
{
	GENERATED_BODY()
public:
	UQPRailroadVehicleMovementComponent();
	/** Reads the positions of bogies and couplers from the owner's mesh, if it has one. */
	virtual void ComputeConstants();
	/** Disables collision and physics of the bogies, because they follow the rails. The mesh must already have its physics bodies. */
	void FixupSkeletalMesh();
	void OnCreatePhysicsState() override;
	bool ShouldCreatePhysicsState() const override;
	bool HasValidPhysicsState() const override { return mHasPhysicsState; }
	void OnDestroyPhysicsState() override;

	AQPRailroadVehicle* GetOwningRailroadVehicle() const;
	UQPRailroadVehicleMovementComponent* GetCoupledMovementAt(ERailroadVehicleCoupler coupler) const;

	// Properties

	float GetTareMass() const { return mMass; }
	float GetPayloadMass() const { return mPayloadMass; }
	void SetPayloadMass(float mass) { mPayloadMass = mass; }
	float GetMass() const { return mMass + mPayloadMass; }
	float GetMaxPayloadMass() const { return mMaxPayloadMass; }
	float GetMaxSpeed() const override { return GetMaxForwardSpeed(); }
	float GetMaxForwardSpeed() const { return mMaxVelocity * TrainConstants::KMH; }
	float GetMaxAirBrakingEffort() const { return mMaxAirBrakingEffort * 100000; }
	float GetMaxTractiveEffort() const { return mMaxTractiveEffort; }
	float GetMaxDynamicBrakingEffort() const { return mMaxDynamicBrakingEffort; }
	float GetDragArea() const { return mChassisWidth * mChassisHeight; }

	// Movement

	/** -1 for a vehicle that faces against the direction of its train, otherwise 1. */
	float GetOrientation() const { return mOrientation; }
	/** Has to be called after the vehicle was reversed in its train. */
	virtual void UpdateOrientation();
	/** Speed of the train, in cm/s. */
	float GetForwardSpeed() const { return mForwardSpeed; }
	void SetForwardSpeed(float speed) { mForwardSpeed = speed; }
	/** Speed in the direction that the vehicle faces. */
	float GetRelativeForwardSpeed() const { return mForwardSpeed * mOrientation; }
	bool IsMoving() const { return FMath::Abs(mForwardSpeed) > 1; }
	float GetTrackGrade() const { return mTrackGrade; }
	float GetTrackCurvature() const { return mTrackCurvature; }
	/** Copies the controls of `master`, the locomotive that controls the train. If `master` is null, the vehicle brakes. */
	virtual void TickSlaveInput(float dt, const UQPLocomotiveMovementComponent* master);
	/** Calculates the forces for the next step. */
	virtual void TickTractionAndFriction(float dt);
	/** Moves the vehicle to the position, with its bogies on the rails. */
	void MoveVehicle(float dt, const FRailroadTrackPosition& newTrackPosition);

	// Wheels and couplers. Locations and rotations are relative to the mesh.

	float GetWheelRotation() const { return mWheelRotation; }
	int32 GetNumWheelsets() const { return mWheelsetSetups.Num(); }
	float GetWheelsetOffset(int32 index) const;
	FVector GetWheelsetRotation(int32 index) const;
	/** Angle between the vehicle and its front wheelset, in radians. */
	float GetWheelsetAngle() const;
	FVector GetCouplerRotationAndExtention(int32 index, float& out_extension) const;
	/** Turns and extends each coupler so that it meets the coupler of the next vehicle in the middle. */
	void UpdateCouplerRotationAndLength();

	// Forces of the last step

	float GetTractiveForce() const { return mTractiveForce; }
	float GetDynamicBrakingForce() const { return mDynamicBrakingForce; }
	float GetAirBrakingForce() const { return mAirBrakingForce; }
	float GetBrakingForce() const { return mDynamicBrakingForce + mAirBrakingForce; }
	float GetAirResistance() const { return mAirResistance; }
	float GetRollingResistance() const { return mRollingResistance; }
	float GetCurvatureResistance() const { return mCurvatureResistance; }
	float GetResistiveForce() const { return mRollingResistance + mAirResistance + mCurvatureResistance; }
	float GetGradientForce() const { return mGradientForce; }
	float GetGravitationalForce() const { return -GetGravityZ() * GetMass(); }

protected:
	bool HasTwoBogies() const { return mWheelsetSetups.Num() == 2 && mWheelsetRotations.Num() == 2; }
	bool HasTwoCouplers() const { return mCouplerSetups.Num() == 2 && mCouplerRotations.Num() == 2; }
	/** Vector from this coupler to the coupler of the neighbor. Zero without a neighbor. */
	FVector CalcCouplerDistance(int32 index) const;
	/** Bogies, beginning with the front one. If there are not exactly two, they do not turn in curves. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FWheelsetSetup> mWheelsetSetups;
	UPROPERTY(EditDefaultsOnly)
	float mWheelRadius = 70;
	UPROPERTY(EditDefaultsOnly)
	TArray<FCouplerSetup> mCouplerSetups;
	/** In kg. */
	UPROPERTY(EditDefaultsOnly)
	float mMass = 100000;
	/** km/h. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxVelocity = 200;
	UPROPERTY(EditDefaultsOnly)
	float mMaxPayloadMass = 0;
	UPROPERTY(EditDefaultsOnly)
	float mDragCoefficient = 0.7f;
	UPROPERTY(EditDefaultsOnly)
	float mChassisWidth = 300;
	UPROPERTY(EditDefaultsOnly)
	float mChassisHeight = 500;
	UPROPERTY(EditDefaultsOnly)
	float mRollingResistanceCoefficient = 0.0015f;
	UPROPERTY(EditDefaultsOnly)
	float mCurvatureResistanceCoefficient = 0.0003f;
	/** kN. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxAirBrakingEffort = 100;

	/** Directions of the wheelsets and couplers relative to the mesh, and the length by which each coupler is extended. */
	TArray<FVector> mWheelsetRotations;
	TArray<FVector> mCouplerRotations;
	TArray<float> mCouplerExtensions;
	/** Degrees. */
	float mWheelRotation = 0;
	float mPayloadMass = 0;
	float mMaxTractiveEffort = 0;
	float mMaxDynamicBrakingEffort = 0;
	float mOrientation = 1;
	float mForwardSpeed = 0;
	/** Radians. */
	float mTrackGrade = 0;
	float mTrackCurvature = 0;
	float mSlaveAirBrakeInput = 0;

	float mTractiveForce = 0;
	float mDynamicBrakingForce = 0;
	float mAirBrakingForce = 0;
	float mAirResistance = 0;
	float mRollingResistance = 0;
	float mCurvatureResistance = 0;
	float mGradientForce = 0;

private:
	bool mHasPhysicsState = false;
};
