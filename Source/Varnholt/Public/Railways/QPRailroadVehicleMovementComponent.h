#pragma once

#include "GameFramework/PawnMovementComponent.h"
#include "Railways/TrainConstants.h"
#include "QPRailroadVehicleMovementComponent.generated.h"

class AQPRailroadVehicle;
class UQPLocomotiveMovementComponent;
enum class ERailroadVehicleCoupler : uint8;
struct FRailroadTrackPosition;

/** A bogie. */
USTRUCT()
struct VARNHOLT_API FWheelsetSetup
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FName BoneName;
	UPROPERTY(EditAnywhere)
	bool CanSwivel = false;
	/** Along the vehicle, as its mesh says. */
	float Offset = 0;
};

USTRUCT()
struct VARNHOLT_API FCouplerSetup
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FName BoneName;
	/** At rest. */
	UPROPERTY(EditAnywhere)
	float Length = 0;
	/** Along the vehicle, as its mesh says. */
	float Offset = 0;
};

/**
 * What a railway vehicle weighs, what pulls and holds it, and where it stands between its bogies.
 *
 * The forces are worked out in each step for the train, which has one speed for all its vehicles. Forces are in kg cm/s²: 100,000 are 1 kN.
 */
UCLASS()
class VARNHOLT_API UQPRailroadVehicleMovementComponent : public UPawnMovementComponent
{
	GENERATED_BODY()
public:
	UQPRailroadVehicleMovementComponent();
	/** Where the owner's mesh has bogies and couplers, once it has a mesh. */
	virtual void ComputeConstants();
	/** Once the mesh has bodies: bones of bogies follow the rails, and nothing pushes them. */
	void FixupSkeletalMesh();
	void OnCreatePhysicsState() override;
	bool ShouldCreatePhysicsState() const override;
	bool HasValidPhysicsState() const override { return mHasPhysicsState; }
	void OnDestroyPhysicsState() override;

	AQPRailroadVehicle* GetOwningRailroadVehicle() const;
	UQPRailroadVehicleMovementComponent* GetCoupledMovementAt(ERailroadVehicleCoupler coupler) const;

	// What it is like.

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

	// How it moves.

	/** 1, or -1 for a vehicle that looks against its train's direction. */
	float GetOrientation() const { return mOrientation; }
	/** After its vehicle was turned round in its train. */
	virtual void UpdateOrientation();
	/** Of the train. */
	float GetForwardSpeed() const { return mForwardSpeed; }
	void SetForwardSpeed(float speed) { mForwardSpeed = speed; }
	/** In the direction that the vehicle itself looks in. */
	float GetRelativeForwardSpeed() const { return mForwardSpeed * mOrientation; }
	bool IsMoving() const { return FMath::Abs(mForwardSpeed) > 1; }
	float GetTrackGrade() const { return mTrackGrade; }
	float GetTrackCurvature() const { return mTrackCurvature; }
	/** Follows the levers of the train's master; without one it brakes. */
	virtual void TickSlaveInput(float dt, const UQPLocomotiveMovementComponent* master);
	/** Works out the forces of the next step. */
	virtual void TickTractionAndFriction(float dt);
	/** Puts the vehicle there, and its bogies on the rails. */
	void MoveVehicle(float dt, const FRailroadTrackPosition& newTrackPosition);

	// How it looks, seen from the mesh. Straight ahead for vehicles without two bogies or couplers.

	float GetWheelRotation() const { return mWheelRotation; }
	int32 GetNumWheelsets() const { return mWheelsetSetups.Num(); }
	float GetWheelsetOffset(int32 index) const;
	FVector GetWheelsetRotation(int32 index) const;
	/** How far the front bogie is turned, in radians. */
	float GetWheelsetAngle() const;
	FVector GetCouplerRotationAndExtention(int32 index, float& out_extension) const;
	/** Coupled vehicles meet halfway. */
	void UpdateCouplerRotationAndLength();

	// The forces of the last step.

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
	/** From the coupler to that of the neighbour; zero without one. */
	FVector CalcCouplerDistance(int32 index) const;
	/** The first is in front. Poses need two of each. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FWheelsetSetup> mWheelsetSetups;
	UPROPERTY(EditDefaultsOnly)
	float mWheelRadius = 70;
	UPROPERTY(EditDefaultsOnly)
	TArray<FCouplerSetup> mCouplerSetups;
	/** Kilograms. */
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

	/** As the mesh sees them. */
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
