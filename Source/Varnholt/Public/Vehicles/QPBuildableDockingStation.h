#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableDockingStation.generated.h"

class AQPDockingStationInfo;
class AQPTargetPoint;
class AQPWheeledVehicle;
class UBoxComponent;
class UMaterialInterface;
class UTexture2D;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FDockingStationRateChanged);

/** Docking statistics of one vehicle at one station. The latest visit counts as much as all earlier visits together. */
USTRUCT()
struct VARNHOLT_API FDockingVehicleStatistics
{
	GENERATED_BODY()

	/** Seconds since the vehicle last docked here. */
	UPROPERTY(SaveGame)
	float mTimeSinceLastDocking = 0.f;
	UPROPERTY(SaveGame)
	float mWeightedAverageTimeBetweenDocks = 0.f;
	UPROPERTY(SaveGame)
	float mWeightedAverageItemsTransferred = 0.f;
};

/**
 * Loads or unloads trucks, and refuels them.
 *
 * A self-driving truck docks when its route leads through the docking area, and decides itself when to leave. A truck that a player parks
 * there is refueled, and docks if the player chooses to.
 *
 * Only one station may serve a truck at a time, because stations change the truck's inventories on several threads.
 */
UCLASS()
class VARNHOLT_API AQPBuildableDockingStation : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	/** Belt inputs with this tag feed the fuel inventory. */
	static const FName sFuelTag;

	AQPBuildableDockingStation(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;
	void PreSerializedToBlueprint() override;
	void PostSerializedToBlueprint() override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetFuelInventory() const { return mFuelInventory; }
	UFUNCTION(BlueprintPure)
	AQPDockingStationInfo* GetInfo() const { return mInfo; }
	UFUNCTION(BlueprintPure)
	bool IsValidFuel(TSubclassOf<UQPItemDescriptor> fuel) const;
	UTexture2D* GetMapTexture() const { return mActorRepresentationTexture; }

	// Docking (server only)

	/** Docks the actor and replaces the docked one. If the actor cannot dock, returns false and changes nothing. */
	UFUNCTION(BlueprintCallable)
	virtual bool DockActor(AActor* actor);
	UFUNCTION(BlueprintCallable)
	virtual void Undock(bool notify = true);
	UFUNCTION(BlueprintPure)
	AActor* GetDockedActor() const { return mDockedActor; }
	/** Minimum time that a self-driving vehicle stays docked, in seconds. */
	float GetMinimumDockingTime() const { return mMinimumDockingTime; }
	/** Returns true if the station refuels no other vehicle, and `vehicle` is not docked at another station. */
	bool CanBeRefuelingVehicle(const AQPWheeledVehicle* vehicle) const;
	/** Called only by AQPWheeledVehicle::SetRefuelingStation. */
	void SetRefuelingVehicle(AQPWheeledVehicle* vehicle);

	/** True if the station loads vehicles, false if it unloads them. */
	UFUNCTION(BlueprintPure)
	virtual bool GetIsInLoadMode() const { return mIsInLoadMode; }
	UFUNCTION(BlueprintCallable)
	virtual void SetIsInLoadMode(bool isInLoadMode);
	UFUNCTION(BlueprintPure)
	virtual bool IsLoadUnloading() const { return mIsLoadUnloading; }

	// The dock, and routes through this station (QPDockingStationRoutes.cpp), server only

	FVector GetWorldDockPosition() const;
	/** World Z of the highest route point in the docking area, in cm. Vehicles dock at this height. */
	float GetDockingHeight() const { return mDockingHeight; }
	bool IsInDockArea(const FVector& location) const;
	/** Makes this station the host station of a route point, which has to be in the docking area. */
	void AttachTarget(AQPTargetPoint* target);
	/** Appends all route points in the docking area to out_targets. */
	void FindStationTargets(TArray<AQPTargetPoint*>& out_targets) const;
	void AddDockingVehicle(AQPWheeledVehicle* vehicle);
	void RemoveDockingVehicle(AQPWheeledVehicle* vehicle);
	/** Returns true if all vehicles that dock here can finish a lap with a full tank of the station's fuel. */
	bool HasSufficientFuelType() const;

	// Values that the station's window shows

	UFUNCTION(BlueprintPure)
	int32 GetDockingVehicleCount() const { return mDockingVehicles.Num(); }
	/** Items per second that vehicles bring or take. */
	UFUNCTION(BlueprintPure)
	float GetItemTransferRate() const { return mItemTransferRate; }
	/** Stacks per second that the vehicles would carry if they were always full. */
	UFUNCTION(BlueprintPure)
	float GetMaximumStackTransferRate() const { return mMaximumStackTransferRate; }
	/** Fuel items per second that the vehicles burn. */
	UFUNCTION(BlueprintPure)
	float GetVehicleFuelConsumptionRate() const { return mVehicleFuelConsumptionRate; }

	// Factory tick

	void Factory_CollectInput_Implementation() override;
	void Factory_Tick(float dt) override;
	bool CanProduce_Implementation() const override;
	EProductionStatus GetProductionIndicatorStatus() const override;
	float GetSignificanceRange() override;

	// Implemented in Blueprint

	UFUNCTION(BlueprintImplementableEvent, BlueprintPure)
	UBoxComponent* FindDockArea() const;
	UFUNCTION(BlueprintImplementableEvent, BlueprintPure)
	UMaterialInterface* GetDefaultCompassMaterial() const;
	UFUNCTION(BlueprintImplementableEvent, BlueprintPure)
	FLinearColor GetDefaultRepresentationColor() const;

	UPROPERTY(BlueprintAssignable)
	FDockingStationRateChanged VehicleFuelConsumptionRateChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FDockingStationRateChanged ItemTransferRateChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FDockingStationRateChanged MaximumStackTransferRateChangedDelegate;

protected:
	void Factory_TickProducing(float dt) override;

	UFUNCTION()
	void OnRep_VehicleFuelConsumptionRate() { VehicleFuelConsumptionRateChangedDelegate.Broadcast(); }
	UFUNCTION()
	void OnRep_ItemTransferRate() { ItemTransferRateChangedDelegate.Broadcast(); }
	UFUNCTION()
	void OnRep_MaximumStackTransferRate() { MaximumStackTransferRateChangedDelegate.Broadcast(); }

	/** Offset of the dock from the station, in cm. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mDockPosition = FVector2D(0, 0);
	UPROPERTY(EditDefaultsOnly)
	float mMinimumDockingTime = 10.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	int8 mStorageSizeX = 4;
	UPROPERTY(EditDefaultsOnly)
	int8 mStorageSizeY = 4;
	UPROPERTY(EditDefaultsOnly)
	int8 mFuelInventorySizeX = 1;
	UPROPERTY(EditDefaultsOnly)
	int8 mFuelInventorySizeY = 1;
	/** Despite its name, the number of seconds between two item transfers. */
	UPROPERTY(EditDefaultsOnly)
	float mTransferSpeed = 1.f;
	/** Fraction of a stack that each transfer moves. */
	UPROPERTY(EditDefaultsOnly)
	float mStackTransferSize = 0.25f;
	/** Despite its name, the number of seconds in which one stack of fuel is transferred. */
	UPROPERTY(EditDefaultsOnly)
	float mFuelTransferSpeed = 1.f;

private:
	void EnsureInfoCreated();
	/** Calls the function on the game thread: immediately if the caller is on the game thread, otherwise in a task. */
	void RunOnGameThread(void (AQPBuildableDockingStation::*function)());
	bool FilterFuelClasses(TSubclassOf<UObject> itemClass, int32 index) const;

	void Factory_TransferItems();
	void Factory_LoadFuel(AQPWheeledVehicle* vehicle, float fraction);
	void LoadUnloadVehicleComplete();

	void ForgetTargets();
	void CleanUpStationVehicleTargets();
	/** Removes vehicles from the list of docking vehicles if their routes no longer lead through this station. */
	void ForgetVehiclesThatPassBy();
	/** Updates the routes that contain these points. Called after the points were assigned to another station, or to none. */
	void UpdateRoutes(const TArray<AQPTargetPoint*>& targets) const;
	/** Returns the duration of one lap of the vehicle's route, in seconds. 0 if the vehicle has no complete route. */
	static float GetLapTime(AQPWheeledVehicle* vehicle);
	void UpdateItemTransferRate();
	void UpdateMaximumStackTransferRate();
	void UpdateVehicleFuelConsumptionRate();

	UPROPERTY(Transient)
	TObjectPtr<UBoxComponent> mDockArea;
	float mDockingHeight = TNumericLimits<float>::Lowest();

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventory;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mFuelInventory;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPDockingStationInfo> mInfo;
	/** Holds mInfo while a player saves the station to a blueprint, which must not contain it. mInfo is null meanwhile. */
	UPROPERTY(Transient)
	TObjectPtr<AQPDockingStationInfo> mTempInfo;

	UPROPERTY(SaveGame)
	TObjectPtr<AActor> mDockedActor;
	UPROPERTY(SaveGame)
	bool mHasDockedActor = false;
	UPROPERTY(SaveGame, Replicated)
	bool mIsInLoadMode = true;
	UPROPERTY(SaveGame, Replicated)
	bool mIsLoadUnloading = false;
	/** True if the station was significant (near a player) when its vehicle docked. It then stays significant until the vehicle undocks. */
	UPROPERTY(Replicated)
	bool mForceSignificance = false;
	/** Seconds since the last transfer of items. */
	UPROPERTY()
	float mTransferProgress = 0.f;
	/** Items transferred since the current vehicle docked. */
	float mItemsTransferred = 0.f;
	TWeakObjectPtr<AQPWheeledVehicle> mRefuelingVehicle;
	/** Class of the fuel item that the station last gave to a vehicle. */
	TSubclassOf<UQPItemDescriptor> mFuelClass;

	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPWheeledVehicle>, FDockingVehicleStatistics> mDockingVehicleStatistics;
	/** Vehicles whose routes lead through this station. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPWheeledVehicle>> mDockingVehicles;
	UPROPERTY(ReplicatedUsing = OnRep_VehicleFuelConsumptionRate)
	float mVehicleFuelConsumptionRate = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_ItemTransferRate)
	float mItemTransferRate = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_MaximumStackTransferRate)
	float mMaximumStackTransferRate = 0.f;
};
