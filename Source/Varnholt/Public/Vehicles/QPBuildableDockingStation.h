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

/** How often a vehicle comes to a station, and with how much. Averages, in which the last time counts for half. */
USTRUCT()
struct VARNHOLT_API FDockingVehicleStatistics
{
	GENERATED_BODY()

	/** Seconds. */
	UPROPERTY(SaveGame)
	float mTimeSinceLastDocking = 0.f;
	UPROPERTY(SaveGame)
	float mWeightedAverageTimeBetweenDocks = 0.f;
	UPROPERTY(SaveGame)
	float mWeightedAverageItemsTransferred = 0.f;
};

/**
 * Where trucks are loaded or unloaded, and refuelled.
 *
 * A truck that drives itself docks when its route leads through the docking area, and decides itself when it goes on. One that a
 * player parks there is refuelled, and docks if the player wants it. The station works in the factory pass, and reaches into the trunk
 * and the tank of its truck there: so only one station serves a truck at a time.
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

	// Docking. Server.

	/** False if it cannot dock. Another vehicle that is docked has to go. */
	UFUNCTION(BlueprintCallable)
	virtual bool DockActor(AActor* actor);
	UFUNCTION(BlueprintCallable)
	virtual void Undock(bool notify = true);
	UFUNCTION(BlueprintPure)
	AActor* GetDockedActor() const { return mDockedActor; }
	/** Seconds that a vehicle stays at least when it drives itself. */
	float GetMinimumDockingTime() const { return mMinimumDockingTime; }
	/** No other vehicle is parked here, and no other station serves this one. */
	bool CanBeRefuelingVehicle(const AQPWheeledVehicle* vehicle) const;
	/** For AQPWheeledVehicle::SetRefuelingStation. */
	void SetRefuelingVehicle(AQPWheeledVehicle* vehicle);

	/** It loads vehicles, or else unloads them. */
	UFUNCTION(BlueprintPure)
	virtual bool GetIsInLoadMode() const { return mIsInLoadMode; }
	UFUNCTION(BlueprintCallable)
	virtual void SetIsInLoadMode(bool isInLoadMode);
	UFUNCTION(BlueprintPure)
	virtual bool IsLoadUnloading() const { return mIsLoadUnloading; }

	// Routes that lead here (QPDockingStationRoutes.cpp). Server.

	FVector GetWorldDockPosition() const;
	/** Of the highest point of a route in the docking area: there the vehicle stands. */
	float GetDockingHeight() const { return mDockingHeight; }
	bool IsInDockArea(const FVector& location) const;
	/** The point stands in the docking area. */
	void AttachTarget(AQPTargetPoint* target);
	/** Appends. */
	void FindStationTargets(TArray<AQPTargetPoint*>& out_targets) const;
	void AddDockingVehicle(AQPWheeledVehicle* vehicle);
	void RemoveDockingVehicle(AQPWheeledVehicle* vehicle);
	/** For the routes of all that come here. */
	bool HasSufficientFuelType() const;

	// What to expect, for its window.

	UFUNCTION(BlueprintPure)
	int32 GetDockingVehicleCount() const { return mDockingVehicles.Num(); }
	/** Items a second that vehicles bring or take. */
	UFUNCTION(BlueprintPure)
	float GetItemTransferRate() const { return mItemTransferRate; }
	/** Stacks a second that they could carry. */
	UFUNCTION(BlueprintPure)
	float GetMaximumStackTransferRate() const { return mMaximumStackTransferRate; }
	/** Fuel items a second that they burn. */
	UFUNCTION(BlueprintPure)
	float GetVehicleFuelConsumptionRate() const { return mVehicleFuelConsumptionRate; }

	// The factory pass.

	void Factory_CollectInput_Implementation() override;
	void Factory_Tick(float dt) override;
	bool CanProduce_Implementation() const override;
	EProductionStatus GetProductionIndicatorStatus() const override;
	float GetSignificanceRange() override;

	// For content.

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

	/** As the station sees it. */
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
	/** Seconds between two steps, and the share of a stack that each moves. */
	UPROPERTY(EditDefaultsOnly)
	float mTransferSpeed = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mStackTransferSize = 0.25f;
	/** Seconds for a stack of fuel. */
	UPROPERTY(EditDefaultsOnly)
	float mFuelTransferSpeed = 1.f;

private:
	void EnsureInfoCreated();
	/** At once, or a moment later for a factory worker. */
	void RunOnGameThread(void (AQPBuildableDockingStation::*function)());
	bool FilterFuelClasses(TSubclassOf<UObject> itemClass, int32 index) const;

	void Factory_TransferItems();
	void Factory_LoadFuel(AQPWheeledVehicle* vehicle, float fraction);
	void LoadUnloadVehicleComplete();

	void ForgetTargets();
	void CleanUpStationVehicleTargets();
	/** Another station has taken over a dock of theirs. */
	void ForgetVehiclesThatPassBy();
	/** Their routes dock here, or do so no more. */
	void UpdateRoutes(const TArray<AQPTargetPoint*>& targets) const;
	/** Seconds between two visits; by the length of its route as long as nobody knows. */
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
	/** While a copy of the station goes into a blueprint, which has no room for it. */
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
	/** Somebody watches it, so it stays near for as long as a vehicle is docked. */
	UPROPERTY(Replicated)
	bool mForceSignificance = false;
	/** Seconds towards the next step. */
	UPROPERTY()
	float mTransferProgress = 0.f;
	/** While the present vehicle is docked. */
	float mItemsTransferred = 0.f;
	TWeakObjectPtr<AQPWheeledVehicle> mRefuelingVehicle;
	/** What vehicles got last. */
	TSubclassOf<UQPItemDescriptor> mFuelClass;

	UPROPERTY(SaveGame)
	TMap<TObjectPtr<AQPWheeledVehicle>, FDockingVehicleStatistics> mDockingVehicleStatistics;
	/** Those whose routes lead here. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPWheeledVehicle>> mDockingVehicles;
	UPROPERTY(ReplicatedUsing = OnRep_VehicleFuelConsumptionRate)
	float mVehicleFuelConsumptionRate = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_ItemTransferRate)
	float mItemTransferRate = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_MaximumStackTransferRate)
	float mMaximumStackTransferRate = 0.f;
};
