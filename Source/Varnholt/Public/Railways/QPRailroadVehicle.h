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
 * A locomotive or a wagon. It stands on a track, is coupled to its neighbors and belongs to a train.
 *
 * The railroad subsystem moves all vehicles of a train together, on server and clients.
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
	/** If the archive is a saved game, also reads or writes the coupled vehicles. */
	void Serialize(FArchive& archive) override;
	UPawnMovementComponent* GetMovementComponent() const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	UFUNCTION(BlueprintPure)
	AQPTrain* GetTrain() const { return mTrain; }
	/** Called only by the railroad subsystem and by the train. */
	void SetTrain(AQPTrain* train) { mTrain = train; }
	UFUNCTION(BlueprintPure)
	float GetLength() const { return mLength; }
	/** True if the vehicle faces against the direction of its train. */
	UFUNCTION(BlueprintPure)
	bool IsOrientationReversed() const { return mIsOrientationReversed; }
	void SetOrientationReversed(bool isReversed) { mIsOrientationReversed = isReversed; }
	bool IsDocked() const;

	UFUNCTION(BlueprintPure)
	AQPRailroadVehicle* GetCoupledVehicleAt(ERailroadVehicleCoupler coupler) const
	{
		return coupler == ERailroadVehicleCoupler::RVC_FRONT ? mCoupledVehicleFront : mCoupledVehicleBack;
	}
	UFUNCTION(BlueprintPure)
	bool IsCoupledAt(ERailroadVehicleCoupler coupler) const { return ::IsValid(GetCoupledVehicleAt(coupler)); }
	/** Return the next vehicle towards the end of the train, or towards its front. Null if there is none. */
	AQPRailroadVehicle* GetVehicleBehind() const { return GetCoupledVehicleAt(GetCouplerTowards(false)); }
	AQPRailroadVehicle* GetVehicleAhead() const { return GetCoupledVehicleAt(GetCouplerTowards(true)); }
	ERailroadVehicleCoupler GetCouplerTowards(bool firstVehicle) const
	{
		return firstVehicle != mIsOrientationReversed ? ERailroadVehicleCoupler::RVC_FRONT : ERailroadVehicleCoupler::RVC_BACK;
	}
	/** Both functions change only this vehicle, not the vehicle at its coupler. */
	void CoupleVehicleAt(AQPRailroadVehicle* vehicle, ERailroadVehicleCoupler coupler);
	void DecoupleVehicleAt(ERailroadVehicleCoupler coupler);

	/** Returns the position on the track, and the direction in which the vehicle faces. */
	UFUNCTION(BlueprintPure)
	FRailroadTrackPosition GetTrackPosition() const { return mTrackPosition; }
	/** If the vehicle changes to another track, notifies both tracks. */
	void SetTrackPosition(const FRailroadTrackPosition& position);
	/** INDEX_NONE if the vehicle is not on a track. */
	UFUNCTION(BlueprintPure)
	int32 GetTrackGraphID() const;

	/** Called for the leading vehicle of a moving train. Pushes trucks and characters off the rails. Only the server pushes characters. */
	void PushAside(const FVector& velocity, float dt);

	// Derailing. A derailed vehicle has physics until a player puts it back.

	UFUNCTION(BlueprintPure)
	bool IsDerailed() const { return mIsDerailed; }
	/** Called on server and clients. The velocity is in world space. */
	virtual void OnDerail(const FVector& velocity);
	virtual void OnRerail();
	/** Shows a hologram where the vehicle can be put back. */
	void ShowDerailHologram();
	/** Blueprints play effects and sounds. */
	UFUNCTION(NetMulticast, Unreliable)
	void OnCollided(AQPRailroadVehicle* withVehicle, float impactVelocity, bool isInstigator, bool isDerailing);
	virtual void OnCollided_Implementation(
		AQPRailroadVehicle* withVehicle, float impactVelocity, bool isInstigator, bool isDerailing);

	// Use and dismantling

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	/** Puts a derailed train back onto its track. */
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	bool CanDismantle_Implementation() const override;
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

	// Components that only some subclasses have

	UFUNCTION(BlueprintPure)
	virtual UQPRailroadVehicleMovementComponent* GetRailroadVehicleMovementComponent() const { return nullptr; }
	/** Connection to the third rail. Null for vehicles that need no power. */
	virtual UQPPowerConnectionComponent* GetSlidingShoe() const { return nullptr; }
	virtual void UpdatePower() {}

protected:
	void OnIsSimulatedChanged() override;
	/** Disables the tick of an insignificant vehicle while the railroad subsystem moves it. */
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

	/** Called on clients when the initial position arrives, possibly after BeginPlay. */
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
	/** True if the derailed vehicle has fallen so far that its physics were stopped. */
	UPROPERTY(EditInstanceOnly)
	bool mIsMaxDerailDistanceReached = false;

private:
	TWeakObjectPtr<AQPRailroadVehicleRerailHologram> mDerailHologram;
	bool mHasDerailPhysics = false;
	/** Client: true if mIsDerailed has been replicated before the train called OnDerail. */
	bool mHasDerailedEarly = false;
	void EnableDerailPhysics(const FVector& velocity);
	void DisableDerailPhysics();
};
