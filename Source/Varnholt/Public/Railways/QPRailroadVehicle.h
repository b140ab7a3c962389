#pragma once

#include "Railways/RailroadTrackPosition.h"
#include "Vehicles/QPVehicle.h"
#include "QPRailroadVehicle.generated.h"

class AQPTrain;
class UQPPowerConnectionComponent;
class UQPRailroadVehicleMovementComponent;

/** The two ends by which vehicles are coupled. */
UENUM(BlueprintType)
enum class ERailroadVehicleCoupler : uint8
{
	RVC_FRONT,
	RVC_BACK
};

/**
 * A locomotive or a wagon. It stands on a track, is coupled to its neighbours and belongs to a train.
 *
 * It does not drive: the railroad subsystem moves all vehicles of a train together, on every machine.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPRailroadVehicle : public AQPVehicle
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// Its train.

	UFUNCTION(BlueprintPure)
	AQPTrain* GetTrain() const { return mTrain; }
	/** For the subsystem and for the train itself. */
	void SetTrain(AQPTrain* train) { mTrain = train; }
	UFUNCTION(BlueprintPure)
	float GetLength() const { return mLength; }
	/** It looks against its train's direction. */
	UFUNCTION(BlueprintPure)
	bool IsOrientationReversed() const { return mIsOrientationReversed; }
	void SetOrientationReversed(bool isReversed) { mIsOrientationReversed = isReversed; }
	bool IsDerailed() const { return mIsDerailed; }
	bool IsDocked() const;

	// Its neighbours.

	UFUNCTION(BlueprintPure)
	AQPRailroadVehicle* GetCoupledVehicleAt(ERailroadVehicleCoupler coupler) const
	{
		return coupler == ERailroadVehicleCoupler::RVC_FRONT ? mCoupledVehicleFront : mCoupledVehicleBack;
	}
	UFUNCTION(BlueprintPure)
	bool IsCoupledAt(ERailroadVehicleCoupler coupler) const { return ::IsValid(GetCoupledVehicleAt(coupler)); }
	/** The next one towards its train's last vehicle, or towards the first. */
	AQPRailroadVehicle* GetVehicleBehind() const { return GetCoupledVehicleAt(GetCouplerTowards(false)); }
	AQPRailroadVehicle* GetVehicleAhead() const { return GetCoupledVehicleAt(GetCouplerTowards(true)); }
	ERailroadVehicleCoupler GetCouplerTowards(bool firstVehicle) const
	{
		return firstVehicle != mIsOrientationReversed ? ERailroadVehicleCoupler::RVC_FRONT : ERailroadVehicleCoupler::RVC_BACK;
	}
	/** This side only. */
	void CoupleVehicleAt(AQPRailroadVehicle* vehicle, ERailroadVehicleCoupler coupler);
	void DecoupleVehicleAt(ERailroadVehicleCoupler coupler);

	// Its place.

	/** Looks where the vehicle looks. */
	UFUNCTION(BlueprintPure)
	FRailroadTrackPosition GetTrackPosition() const { return mTrackPosition; }
	/** Tells the tracks that it leaves and enters. */
	void SetTrackPosition(const FRailroadTrackPosition& position);
	/** INDEX_NONE off the tracks. */
	UFUNCTION(BlueprintPure)
	int32 GetTrackGraphID() const;

	// What it has: only the subclasses know.

	UFUNCTION(BlueprintPure)
	virtual UQPRailroadVehicleMovementComponent* GetRailroadVehicleMovementComponent() const { return nullptr; }
	/** Takes power from the third rail. */
	virtual UQPPowerConnectionComponent* GetSlidingShoe() const { return nullptr; }
	virtual void UpdatePower() {}

protected:
	/** The first one, whose track may have come after the vehicle. */
	UFUNCTION()
	void OnRep_TrackPosition();

	UPROPERTY(EditInstanceOnly, Replicated)
	TObjectPtr<AQPTrain> mTrain;
	UPROPERTY(EditDefaultsOnly)
	float mLength = 500;
	UPROPERTY(Replicated)
	TObjectPtr<AQPRailroadVehicle> mCoupledVehicleFront;
	UPROPERTY(Replicated)
	TObjectPtr<AQPRailroadVehicle> mCoupledVehicleBack;
	UPROPERTY(SaveGame, Replicated)
	bool mIsOrientationReversed = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TrackPosition)
	FRailroadTrackPosition mTrackPosition;
	UPROPERTY(EditInstanceOnly, Replicated)
	bool mIsDerailed = false;
	/** It tumbled so far that it was frozen there. */
	UPROPERTY(EditInstanceOnly)
	bool mIsMaxDerailDistanceReached = false;
};
