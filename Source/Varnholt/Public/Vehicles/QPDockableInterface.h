#pragma once

#include "UObject/Interface.h"
#include "QPDockableInterface.generated.h"

class AQPBuildableDockingStation;
class UQPInventoryComponent;

/** Kind of station that asks whether an actor can dock. */
UENUM(BlueprintType)
enum class EDockStationType : uint8
{
	DST_INVALID = 0,
	DST_TRUCK = 1,
	DST_TRAIN = 2,
	DST_DRONE = 3,
	DST_LAST_ENUM = 4
};

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPDockableInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by actors that dock at truck or drone stations. Call the `Execute_` functions, because Blueprints may implement it. */
class VARNHOLT_API IQPDockableInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	bool CanDock(EDockStationType atStation) const;
	virtual bool CanDock_Implementation(EDockStationType atStation) const { return false; }
	/** Cargo inventory. Null if there is none. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	UQPInventoryComponent* GetDockInventory() const;
	virtual UQPInventoryComponent* GetDockInventory_Implementation() const { return nullptr; }
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	UQPInventoryComponent* GetDockFuelInventory() const;
	virtual UQPInventoryComponent* GetDockFuelInventory_Implementation() const { return nullptr; }

	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void WasDocked(AQPBuildableDockingStation* atStation);
	virtual void WasDocked_Implementation(AQPBuildableDockingStation* atStation) {}
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void WasUndocked();
	virtual void WasUndocked_Implementation() {}
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void OnBeginLoadVehicle();
	virtual void OnBeginLoadVehicle_Implementation() {}
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void OnBeginUnloadVehicle();
	virtual void OnBeginUnloadVehicle_Implementation() {}
	/** Called when the station has finished loading or unloading. The vehicle may already have undocked. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void OnTransferComplete();
	virtual void OnTransferComplete_Implementation() {}
};
