#pragma once

#include "Railways/RailroadTrackPosition.h"
#include "Vehicles/QPVehicle.h"
#include "QPRailroadVehicle.generated.h"

class AQPRailroadVehicleRerailHologram;
class AQPTrain;
class UQPPowerConnectionComponent;
class UQPRailroadVehicleMovementComponent;
class UStaticMesh;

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
	AQPRailroadVehicle();
	void BeginPlay() override;
	void Destroyed() override;
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const override;
	/** With its couplings. */
	void Serialize(FArchive& archive) override;
	UPawnMovementComponent* GetMovementComponent() const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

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

	/** The first one of a train that moves: whatever stands on the rails must go. On every machine, for what that one moves. */
	void PushAside(const FVector& velocity, float dt);

	// Off the rails it is a body like any other, until somebody puts it back.

	UFUNCTION(BlueprintPure)
	bool IsDerailed() const { return mIsDerailed; }
	/** Every machine. The velocity is in the world. */
	virtual void OnDerail(const FVector& velocity);
	virtual void OnRerail();
	/** Where it can be put back. */
	void ShowDerailHologram();
	/** It met another one. For its looks and sounds. */
	UFUNCTION(NetMulticast, Unreliable)
	void OnCollided(AQPRailroadVehicle* withVehicle, float impactVelocity, bool isInstigator, bool isDerailing);
	virtual void OnCollided_Implementation(
		AQPRailroadVehicle* withVehicle, float impactVelocity, bool isInstigator, bool isDerailing);

	// Players look at it.

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	/** A derailed one asks to be put back on its rails. */
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	bool CanDismantle_Implementation() const override;
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

	// What it has: only the subclasses know.

	UFUNCTION(BlueprintPure)
	virtual UQPRailroadVehicleMovementComponent* GetRailroadVehicleMovementComponent() const { return nullptr; }
	/** Takes power from the third rail. */
	virtual UQPPowerConnectionComponent* GetSlidingShoe() const { return nullptr; }
	virtual void UpdatePower() {}

protected:
	void OnIsSimulatedChanged() override;
	/** Far from players it has nothing to do: the railroad subsystem moves it. */
	void UpdateTickEnabled() { SetActorTickEnabled(!IsSimulated() || GetIsSignificant()); }
	void FreezeDerailPhysics();

	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnCollided(AQPRailroadVehicle* withVehicle, float impactVelocity, bool isInstigator, bool isDerailing);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnDerail();
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveOnRerail();
	UFUNCTION(BlueprintImplementableEvent)
	UStaticMesh* GetDerailHologramMesh() const;

	/** The first one, whose track may have come after the vehicle. */
	UFUNCTION()
	void OnRep_TrackPosition();
	UFUNCTION()
	void OnRep_IsOrientationReversed();
	UFUNCTION()
	void OnRep_IsDerailed();

	UPROPERTY(EditInstanceOnly, Replicated)
	TObjectPtr<AQPTrain> mTrain;
	UPROPERTY(EditDefaultsOnly)
	float mLength = 500;
	UPROPERTY(Replicated)
	TObjectPtr<AQPRailroadVehicle> mCoupledVehicleFront;
	UPROPERTY(Replicated)
	TObjectPtr<AQPRailroadVehicle> mCoupledVehicleBack;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsOrientationReversed)
	bool mIsOrientationReversed = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TrackPosition)
	FRailroadTrackPosition mTrackPosition;
	UPROPERTY(EditInstanceOnly, ReplicatedUsing = OnRep_IsDerailed)
	bool mIsDerailed = false;
	/** It tumbled so far that it was frozen there. */
	UPROPERTY(EditInstanceOnly)
	bool mIsMaxDerailDistanceReached = false;

private:
	TWeakObjectPtr<AQPRailroadVehicleRerailHologram> mDerailHologram;
	bool mHasDerailPhysics = false;
	void EnableDerailPhysics(const FVector& velocity);
	void DisableDerailPhysics();
};
