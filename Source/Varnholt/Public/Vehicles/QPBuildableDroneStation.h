#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Vehicles/QPDroneTypes.h"
#include "QPBuildableDroneStation.generated.h"

class AQPDroneStationInfo;
class AQPDroneVehicle;

UENUM(BlueprintType)
enum class EItemTransferringStage : uint8
{
	ITS_NONE = 0,
	ITS_UNLOAD = 1,
	ITS_LOAD = 2
};

/**
 * A station for drones, with a landing pad for one drone at a time. Other drones wait in a queue.
 *
 * During the factory tick, only the worker thread that ticks the station may access the drone on its pad.
 */
UCLASS()
class VARNHOLT_API AQPBuildableDroneStation : public AQPBuildableFactory, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	/** Belt inputs with this tag feed the fuel inventory. */
	static const FName sFuelTag;

	// Lifecycle (QPBuildableDroneStation.cpp)

	AQPBuildableDroneStation(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;
	void Dismantle_Implementation() override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	/** Creates the AQPDroneStationInfo of this station if it is missing. Server only. */
	void EnsureInfoCreated();

	UFUNCTION(BlueprintPure)
	AQPDroneStationInfo* GetInfo() const { return mInfo; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInputInventory() const { return mInputInventory; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetOutputInventory() const { return mOutputInventory; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetFuelInventory() const { return mFuelInventory; }
	TSubclassOf<AQPDroneVehicle> GetDroneClass() const { return mDroneClass; }
	float GetTripPowerCost() const { return mTripPowerCost; }
	float GetTripPowerPerMeterCost() const { return mTripPowerPerMeterCost; }
	UFUNCTION(BlueprintPure)
	int32 GetTripInformationSampleCount() const { return mTripInformationSampleCount; }

	UFUNCTION(BlueprintPure)
	AQPDroneVehicle* GetStationDrone() const { return mStationDrone; }
	/** Sets the station's own drone and places it on the pad. Null means that the station has no drone. Server only. */
	void SetStationDrone(AQPDroneVehicle* drone);

	// Landing pad (QPDroneStationPad.cpp)

	/** Point above the pad where drones hover before they land. */
	UFUNCTION(BlueprintPure)
	FVector GetDroneDockingStartLocation() const;
	UFUNCTION(BlueprintPure)
	FVector GetDroneDockingLocation() const;
	/** Drone for which the pad is reserved. The reservation lasts from the drone's approach to the end of its takeoff. */
	UFUNCTION(BlueprintPure)
	AQPDroneVehicle* GetDockedDrone() const { return mDockedDrone; }
	/** Returns the position in the queue, or -1 if the drone was not added. Server only. */
	int32 RequestDocking(AQPDroneVehicle* drone);
	void LeaveQueue(AQPDroneVehicle* drone);
	UFUNCTION(BlueprintPure)
	bool IsDroneInQueue(const AQPDroneVehicle* drone) const;
	UFUNCTION(BlueprintPure)
	bool HasDronesInQueue() const { return mStationHasDronesInQueue; }
	/** Releases the pad: immediately with `immediate`, otherwise after the drone has taken off. Server only. */
	void Undock(bool immediate);
	UFUNCTION(BlueprintNativeEvent)
	void StartDockingSequence(AQPDroneVehicle* drone);
	virtual void StartDockingSequence_Implementation(AQPDroneVehicle* drone) {}
	UFUNCTION(BlueprintNativeEvent)
	void EndDockingSequence(AQPDroneVehicle* drone, bool shouldTransferItems);
	UFUNCTION(BlueprintNativeEvent)
	void StartTakeoffSequence(AQPDroneVehicle* drone);
	virtual void StartTakeoffSequence_Implementation(AQPDroneVehicle* drone) {}
	UFUNCTION(BlueprintNativeEvent)
	void EndTakeoffSequence(AQPDroneVehicle* drone);
	UFUNCTION(BlueprintImplementableEvent)
	void OnDockingStateChanged(EDroneDockingState newState, float timeSinceChanged);

	// Queued drones wait on circles above the station. The separations are the differences between two circles, in cm.

	UFUNCTION(BlueprintPure)
	float GetDroneQueueRadius() const { return mDroneQueueRadius; }
	UFUNCTION(BlueprintPure)
	float GetDroneQueueSeparationRadius() const { return mDroneQueueSeparationRadius; }
	UFUNCTION(BlueprintPure)
	float GetDroneQueueVerticalSeparation() const { return mDroneQueueVerticalSeparation; }

	// Item transfer, and factory tick

	UFUNCTION(BlueprintPure)
	EItemTransferringStage GetItemTransferringStage() const { return mItemTransferringStage; }
	UFUNCTION(BlueprintPure)
	bool IsTransferringItems() const { return mItemTransferringStage != EItemTransferringStage::ITS_NONE; }
	void Factory_CollectInput_Implementation() override;
	void Factory_Tick(float dt) override;

	// Display of the station: icon on the map and compass, outline for players who are building a drone

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mActorRepresentationCompassMaterial; }
	FText GetActorRepresentationText() override { return GetRepresentationText(); }
	void SetActorRepresentationText(const FText& newText) override;
	FLinearColor GetActorRepresentationColor() override { return GetDefaultRepresentationColor(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_DronePort; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override { return EFogOfWarRevealType::FOWRT_Static; }
	void StartIsLookedAtForSnapping(AQPCharacterPlayer* byCharacter, bool isValid);
	void StopIsLookedAtForSnapping(AQPCharacterPlayer* byCharacter);
	UFUNCTION(BlueprintImplementableEvent, BlueprintPure)
	FLinearColor GetDefaultRepresentationColor() const;
	UFUNCTION(BlueprintImplementableEvent, BlueprintPure)
	FText GetRepresentationText() const;

protected:
	void Factory_TickProducing(float dt) override;
	UFUNCTION(BlueprintImplementableEvent)
	void OnStationHasDroneQueueUpdated(bool stationHasDroneQueue);

	UFUNCTION()
	void OnRep_StationHasDronesInQueue() { OnStationHasDroneQueueUpdated(mStationHasDronesInQueue); }
	UFUNCTION()
	void OnRep_ItemTransferringStage() { TellTransferStage(mItemTransferringStage); }
	UFUNCTION()
	void OnFuelItemAdded(TSubclassOf<UQPItemDescriptor> itemClass, int32 numAdded, UQPInventoryComponent* sourceInventory);
	UFUNCTION()
	void OnDroneFuelTypeChanged(FQPDroneFuelType newFuelType);

	UPROPERTY(EditDefaultsOnly)
	FVector mDroneDockingStartLocationLocal = FVector::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	FVector mDroneDockingLocationLocal = FVector::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPDroneVehicle> mDroneClass;
	/** Seconds between two item transfers. */
	UPROPERTY(EditDefaultsOnly)
	float mTransferSpeed = 0.5f;
	/** Fraction of a stack that each transfer moves. */
	UPROPERTY(EditDefaultsOnly)
	float mStackTransferSize = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mDroneQueueRadius = 2000.f;
	UPROPERTY(EditDefaultsOnly)
	float mDroneQueueSeparationRadius = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mDroneQueueVerticalSeparation = 1000.f;
	/** Fixed amount of energy for a round trip, in MJ. */
	UPROPERTY(EditDefaultsOnly)
	float mTripPowerCost = 0.f;
	/** Additional energy for each meter of a round trip, in MJ. */
	UPROPERTY(EditDefaultsOnly)
	float mTripPowerPerMeterCost = 0.f;
	/** Number of trips that the statistics keep. */
	UPROPERTY(EditDefaultsOnly)
	int32 mTripInformationSampleCount = 3;
	UPROPERTY(EditDefaultsOnly)
	int8 mStorageSizeX = 1;
	UPROPERTY(EditDefaultsOnly)
	int8 mStorageSizeY = 1;
	UPROPERTY(EditDefaultsOnly)
	int8 mFuelStorageSizeX = 1;
	UPROPERTY(EditDefaultsOnly)
	int8 mFuelStorageSizeY = 1;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mActorRepresentationCompassMaterial;
	UPROPERTY(Replicated)
	FText mMapText;

private:
	bool FilterFuelClasses(TSubclassOf<UObject> itemClass, int32 index) const;
	void ListenToDrone(bool listen);

	void SetHasDronesInQueue(bool hasDrones);
	void TellQueuePositions() const;
	void SetItemTransferringStage(EItemTransferringStage stage);
	/** Calls the docked drone's event for the stage. */
	void TellTransferStage(EItemTransferringStage stage) const;
	void Factory_TransferItems(float dt);
	/** Moves at most one stack. Returns false if nothing could be moved. */
	bool Factory_MoveStack(UQPInventoryComponent& from, UQPInventoryComponent& to) const;
	void Factory_CallNextDrone();
	void Factory_SendDrone(float dt);

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mInputInventory;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mOutputInventory;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mFuelInventory;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPDroneStationInfo> mInfo;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPDroneVehicle> mStationDrone;

	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPDroneVehicle> mDockedDrone;
	/** Drone that has taken off, but is still above the pad. Null otherwise. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPDroneVehicle> mRecentlyDockedDrone;
	/** Drones that wait for the pad, the next one first. */
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AQPDroneVehicle>> mDroneDockingQueue;
	UPROPERTY(ReplicatedUsing = OnRep_StationHasDronesInQueue)
	bool mStationHasDronesInQueue = false;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ItemTransferringStage)
	EItemTransferringStage mItemTransferringStage = EItemTransferringStage::ITS_NONE;
	float mTransferProgress = 0.f;
	/** Seconds until the station tries again to send the docked drone. */
	float mSendCooldown = 0.f;
};
