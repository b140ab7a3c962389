#pragma once

#include "Items/QPDynamicStruct.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Vehicles/QPDroneAction.h"
#include "Vehicles/QPDroneTypes.h"
#include "Vehicles/QPVehicle.h"
#include "QPDroneVehicle.generated.h"

class AQPBuildableDroneStation;
class UQPDroneMovementComponent;
class UQPInventoryComponent;
enum class EDroneFlyingMode : uint8;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDroneFuelTypeChanged, FQPDroneFuelType, newFuelType);

/**
 * Belongs to a port, and carries items from there to another one and back.
 *
 * The port says when it goes. The drone then plans the whole way as a row of actions and does one after the other, on the server; its
 * UQPDroneMovementComponent does the flying. Fuel items stay at the ports: a drone takes as many as it needs just before it leaves, and
 * keeps their energy.
 */
UCLASS()
class VARNHOLT_API AQPDroneVehicle : public AQPVehicle, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	// Life (QPDroneVehicle.cpp).

	AQPDroneVehicle();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostNetReceiveLocationAndRotation() override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void Dismantle_Implementation() override;
	/** It has no seat. */
	bool IsUseable_Implementation() const override { return false; }
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetStorageInventory() const { return mStorageInventory; }
	UFUNCTION(BlueprintPure)
	int32 GetDroneInventorySize() const { return mInventorySize; }
	UFUNCTION(BlueprintPure)
	UQPDroneMovementComponent* GetDroneMovementComponent() const { return mMovementComponent; }

	// Its ports.

	UFUNCTION(BlueprintPure)
	AQPBuildableDroneStation* GetHomeStation() const { return mHomeStation; }
	/** The one whose pad it holds; null while it is under way. */
	UFUNCTION(BlueprintPure)
	AQPBuildableDroneStation* GetDockedStation() const { return mDockedStation; }
	UFUNCTION(BlueprintPure)
	AQPBuildableDroneStation* GetCurrentDestinationStation() const { return mCurrentDestinationStation; }
	UFUNCTION(BlueprintPure)
	EDroneDockingState GetCurrentDockingState() const { return mCurrentDockingState.State; }
	UFUNCTION(BlueprintPure)
	float GetTimeSinceDockingStateChanged() const;
	/** It stands there from now on. Server. */
	void SetHomeStation(AQPBuildableDroneStation* station);

	// What ports tell it. Server; factory workers, too.

	/** The pad is free for it. */
	void BeginDocking(AQPBuildableDroneStation* station);
	void UpdateDockingQueuePosition(int32 position);
	/** It has to leave the pad. */
	void OnUndocked();
	// Game thread.
	void OnDockedStationDestroyed();
	/** Its home sends it there from now on. */
	void NotifyPairedStationUpdated(AQPBuildableDroneStation* station);

	// Its way (QPDroneTravel.cpp). Server.

	/** False, and nothing has changed, if it cannot go there. */
	bool TravelToStation(AQPBuildableDroneStation* station, bool shouldTransferItems);
	bool TravelToLocation(const FVector& location);
	/** From its home. The trip is counted. */
	void BeginNewTrip(AQPBuildableDroneStation* station);
	/** Gives up its trip. */
	void ReturnHome();
	void ClearTrip();
	UFUNCTION(BlueprintPure)
	bool IsDroneIdle() const { return mActions.IsEmpty(); }
	/** Over the squares of the world grid, above what stands there. Both ends are at its height there. Empty if there is no way. */
	static TArray<FVector> GeneratePathToDestination(const FVector& start, const FVector& end, const UWorld* world);

	// For its actions.

	template <typename T>
	void AddAction(const T& action)
	{
		mActions.Emplace(StaticStruct<T>(), &action);
	}
	void ClearAllActions();
	/** Movement workers. */
	void OnDestinationReached();

	UFUNCTION(BlueprintNativeEvent)
	void StartDockingSequence(AQPBuildableDroneStation* station);
	UFUNCTION(BlueprintNativeEvent)
	void EndDockingSequence(AQPBuildableDroneStation* station, bool shouldTransferItems);
	UFUNCTION(BlueprintNativeEvent)
	void StartTakeoffSequence(AQPBuildableDroneStation* station);
	UFUNCTION(BlueprintNativeEvent)
	void EndTakeoffSequence(AQPBuildableDroneStation* station);
	UFUNCTION(BlueprintNativeEvent)
	void StartTravelStartSequence();
	virtual void StartTravelStartSequence_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void EndTravelStartSequence();
	virtual void EndTravelStartSequence_Implementation() {}
	UFUNCTION(BlueprintPure)
	float GetDockingSequenceDuration() const { return mDockingSequenceDuration; }
	UFUNCTION(BlueprintPure)
	float GetTakeoffSequenceDuration() const { return mTakeoffSequenceDuration; }
	UFUNCTION(BlueprintPure)
	float GetTravelStartSequenceDuration() const { return mTravelStartSequenceDuration; }

	// Fuel (QPDroneFuel.cpp). Energies are megajoules.

	UFUNCTION(BlueprintPure)
	FQPDroneFuelType GetActiveFuelType() const;
	UFUNCTION(BlueprintPure)
	float GetSpeedFlying() const { return FindActiveFuelType().FlightSpeed; }
	UFUNCTION(BlueprintPure)
	float GetSpeedTraveling() const { return FindActiveFuelType().TravelSpeed; }
	UFUNCTION(BlueprintPure)
	TArray<FQPDroneFuelType> GetDroneFuelTypes() const { return mFuelTypes; }
	UFUNCTION(BlueprintPure)
	bool IsValidFuelItem(TSubclassOf<UQPItemDescriptor> item) const;
	/** Takes fuel out of the port where it stands, and burns what the way takes. False, and nothing is burnt, if there is too little. */
	bool PrepareTripFromDockedStation(AQPBuildableDroneStation* destination);

	UPROPERTY(BlueprintAssignable)
	FDroneFuelTypeChanged DroneFuelTypeChangedDelegate;

	// For content that shows it.

	void ReceiveFlyingModeChanged(EDroneFlyingMode flyingMode) { OnFlyingModeChanged(flyingMode); }
	void ReceiveBrakingStateChanged(bool isBraking) { OnBrakingStateChanged(isBraking); }

	// Map and compass.

	bool AddAsRepresentation() override;
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override;
	void SetActorRepresentationText(const FText& newText) override { mMapText = newText; }
	FLinearColor GetActorRepresentationColor() override { return GetDefaultRepresentationColor(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Vehicle; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }

protected:
	void OnIsSimulatedChanged() override;

	UFUNCTION(BlueprintImplementableEvent)
	void OnDockingStateChanged(EDroneDockingState newState, float timeSinceChanged);
	UFUNCTION(BlueprintImplementableEvent)
	void OnFlyingModeChanged(EDroneFlyingMode flyingMode);
	UFUNCTION(BlueprintImplementableEvent)
	void OnBrakingStateChanged(bool isBraking);
	UFUNCTION(BlueprintImplementableEvent)
	void TickVFX();
	UFUNCTION(BlueprintNativeEvent)
	void OnActiveFuelTypeChanged(const FQPDroneFuelType& newFuelType);

	UFUNCTION()
	void OnRep_ActiveFuel();
	UFUNCTION()
	void OnRep_DockingState();
	UFUNCTION()
	void OnRep_DockedStation() { OnRep_DockingState(); }

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	/** When none of the others burns. */
	UPROPERTY(EditDefaultsOnly)
	FQPDroneFuelType mDefaultFuelType;
	/** Of two equally fast ones, the first burns first. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPDroneFuelType> mFuelTypes;
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySize = 20;
	// Seconds.
	UPROPERTY(EditDefaultsOnly)
	float mDockingSequenceDuration = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mTakeoffSequenceDuration = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mTravelStartSequenceDuration = 0.f;

private:
	FDroneAction& GetAction(int32 index) const;
	void TickActions(float deltaSeconds);
	/** It finishes its landing, or goes home. */
	void MakeNewPlan();
	void FinishAction();
	/** Off the pad, if it is on one, up and along the path. */
	void StartJourney(TArray<FVector> path);
	void SetDockingState(EDroneDockingState state);
	void UpdatePlace();

	const FQPDroneFuelType& FindActiveFuelType() const;
	void SetupFuelData();
	void RefuelFromDockedStation(float targetEnergy);
	bool SelectAndConsumeFastestFuel(float energy);
	void SwitchToFuelType(const FQPDroneFuelType& fuelType);

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPDroneMovementComponent> mMovementComponent;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mStorageInventory;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_DockingState)
	FDroneDockingStateInfo mCurrentDockingState;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_DockedStation)
	TObjectPtr<AQPBuildableDroneStation> mDockedStation;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPBuildableDroneStation> mHomeStation;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPBuildableDroneStation> mCurrentDestinationStation;

	/** FDroneAction each; the first is the present one, once it has begun. */
	UPROPERTY(SaveGame)
	TArray<FQPDynamicStruct> mActions;
	bool mHasBegunAction = false;
	/** It was loaded on its way, and nothing tells where it wanted to go. */
	bool mHasLostPlan = false;

	/** The object name of the fuel's item. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ActiveFuel)
	FName mActiveFuelName;
	UPROPERTY(SaveGame)
	TArray<FQPDroneFuelRuntimeData> mFuelData;

	/** The present trip, while one is counted. */
	UPROPERTY(SaveGame)
	FDroneTripInformation mCurrentTripInformation;
	UPROPERTY(SaveGame)
	bool mHasBegunTrip = false;
};

/** The same, but marked as a drone, and uncovering the map. */
UCLASS()
class VARNHOLT_API AQPDroneTransport : public AQPDroneVehicle
{
	GENERATED_BODY()
public:
	FRotator GetRealActorRotation() override { return GetActorRotation(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Drone; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override { return EFogOfWarRevealType::FOWRT_Dynamic; }
};
