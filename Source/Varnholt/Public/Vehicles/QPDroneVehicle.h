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
 * A drone that carries items between its home station and the paired station.
 *
 * The drone plans the whole trip as a list of actions, which the server runs in order. UQPDroneMovementComponent does the flying. Before
 * leaving a station, the drone takes the fuel items that it needs, and stores only their energy.
 */
UCLASS()
class VARNHOLT_API AQPDroneVehicle : public AQPVehicle, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	// Lifecycle (QPDroneVehicle.cpp)

	AQPDroneVehicle();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostNetReceiveLocationAndRotation() override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void Dismantle_Implementation() override;
	/** Always false, because drones have no seat. */
	bool IsUseable_Implementation() const override { return false; }
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetStorageInventory() const { return mStorageInventory; }
	UFUNCTION(BlueprintPure)
	int32 GetDroneInventorySize() const { return mInventorySize; }
	UFUNCTION(BlueprintPure)
	UQPDroneMovementComponent* GetDroneMovementComponent() const { return mMovementComponent; }

	UFUNCTION(BlueprintPure)
	AQPBuildableDroneStation* GetHomeStation() const { return mHomeStation; }
	/** Station whose pad the drone occupies. Null while the drone is flying between stations. */
	UFUNCTION(BlueprintPure)
	AQPBuildableDroneStation* GetDockedStation() const { return mDockedStation; }
	UFUNCTION(BlueprintPure)
	AQPBuildableDroneStation* GetCurrentDestinationStation() const { return mCurrentDestinationStation; }
	UFUNCTION(BlueprintPure)
	EDroneDockingState GetCurrentDockingState() const { return mCurrentDockingState.State; }
	UFUNCTION(BlueprintPure)
	float GetTimeSinceDockingStateChanged() const;
	/** Also docks the drone there. Server only. */
	void SetHomeStation(AQPBuildableDroneStation* station);

	// Called by stations on the server, also on factory worker threads

	/** Called when the pad is free for this drone. */
	void BeginDocking(AQPBuildableDroneStation* station);
	void UpdateDockingQueuePosition(int32 position);
	/** Called when the drone may leave the pad. Begins the takeoff. */
	void OnUndocked();
	// Game thread only, unlike the other functions of this section.
	void OnDockedStationDestroyed();
	/** Called when the drone's home station is paired with `station`. */
	void NotifyPairedStationUpdated(AQPBuildableDroneStation* station);

	// Travel (QPDroneTravel.cpp), server only

	/** Returns false and changes nothing if there is no path to the destination. */
	bool TravelToStation(AQPBuildableDroneStation* station, bool shouldTransferItems);
	bool TravelToLocation(const FVector& location);
	/** Starts a trip from the home station. Only such trips count for the trip statistics. */
	void BeginNewTrip(AQPBuildableDroneStation* station);
	/** Cancels the current trip. */
	void ReturnHome();
	void ClearTrip();
	UFUNCTION(BlueprintPure)
	bool IsDroneIdle() const { return mActions.IsEmpty(); }
	/** Returns a path above all obstacles, from above `start` to above `end`. Empty if there is none. */
	static TArray<FVector> GeneratePathToDestination(const FVector& start, const FVector& end, const UWorld* world);

	// Used by drone actions

	template <typename T>
	void AddAction(const T& action)
	{
		mActions.Emplace(StaticStruct<T>(), &action);
	}
	void ClearAllActions();
	/** Called when the drone has reached the destination of its current movement, on the worker thread that moves the drone. */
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

	// Fuel (QPDroneFuel.cpp). Energies are in MJ.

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
	/** Refuels at the docked station, and consumes the flight's fuel. Returns false and consumes nothing without enough fuel or a path. */
	bool PrepareTripFromDockedStation(AQPBuildableDroneStation* destination);

	UPROPERTY(BlueprintAssignable)
	FDroneFuelTypeChanged DroneFuelTypeChangedDelegate;

	// Called by the movement component, to notify the Blueprint class

	void ReceiveFlyingModeChanged(EDroneFlyingMode flyingMode) { OnFlyingModeChanged(flyingMode); }
	void ReceiveBrakingStateChanged(bool isBraking) { OnBrakingStateChanged(isBraking); }

	// Map and compass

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
	void OnRep_DockingState() { TellDockingState(); }
	UFUNCTION()
	void OnRep_DockedStation(AQPBuildableDroneStation* previous);

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	/** Determines speeds and colors while the drone burns none of mFuelTypes. */
	UPROPERTY(EditDefaultsOnly)
	FQPDroneFuelType mDefaultFuelType;
	/** Accepted fuels. The drone burns the fastest one that is sufficient for the trip. Of equally fast fuels, it burns the first. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPDroneFuelType> mFuelTypes;
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySize = 20;
	// Durations of the timed actions, in seconds
	UPROPERTY(EditDefaultsOnly)
	float mDockingSequenceDuration = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mTakeoffSequenceDuration = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mTravelStartSequenceDuration = 0.f;

private:
	FDroneAction& GetAction(int32 index) const;
	void TickActions(float deltaSeconds);
	/** Called after loading if the save contains no actions for the drone. Adds new actions: finishes the landing, or flies home. */
	void MakeNewPlan();
	void FinishAction();
	/** Replaces all actions by new ones: the drone takes off if it is docked, climbs, and follows the path. */
	void StartJourney(TArray<FVector> path);
	void SetDockingState(EDroneDockingState state);
	void TellDockingState();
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

	/** Each element holds an FDroneAction. The first one is running if mHasBegunAction is set. */
	UPROPERTY(SaveGame)
	TArray<FQPDynamicStruct> mActions;
	bool mHasBegunAction = false;
	/** True if the drone was loaded from a save that contains no actions for it, although it was flying. */
	bool mHasLostPlan = false;

	/** Name of the entry in mFuelTypes that the drone burns (FQPDroneFuelType::GetName). */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ActiveFuel)
	FName mActiveFuelName;
	UPROPERTY(SaveGame)
	TArray<FQPDroneFuelRuntimeData> mFuelData;

	/** Current trip. Valid only while mHasBegunTrip is set. */
	UPROPERTY(SaveGame)
	FDroneTripInformation mCurrentTripInformation;
	UPROPERTY(SaveGame)
	bool mHasBegunTrip = false;
};

/** A drone that has its own kind of map marker, and reveals the parts of the map over which it flies. */
UCLASS()
class VARNHOLT_API AQPDroneTransport : public AQPDroneVehicle
{
	GENERATED_BODY()
public:
	FRotator GetRealActorRotation() override { return GetActorRotation(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Drone; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override { return EFogOfWarRevealType::FOWRT_Dynamic; }
};
