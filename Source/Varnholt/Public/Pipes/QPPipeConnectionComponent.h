#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Pipes/QPFluidBox.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "QPPipeConnectionComponent.generated.h"

class UQPInventoryComponent;

/**
 * Connects two fluid integrants, for example a pipe and a tank. Through it, machines take fluid from the network or add fluid to it, on
 * factory workers.
 */
UCLASS()
class VARNHOLT_API UQPPipeConnectionComponent : public UQPPipeConnectionComponentBase
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void ClearConnection() override;
	/** Returns false if the two connections carry different fluids. */
	bool CheckCompatibility(UQPPipeConnectionComponentBase* other, AQPHologram* hologram) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Returns the connected component, or null if it does not carry fluid. */
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponent* GetPipeConnection() const;
	/** Pipe, tank or port to which the connection belongs. */
	IQPFluidIntegrantInterface* GetFluidIntegrant() const { return mFluidIntegrant; }
	bool HasFluidIntegrant() const { return mFluidIntegrant != nullptr; }
	/** -1 while the connection belongs to no network. */
	int32 GetPipeNetworkID() const { return mPipeNetworkID; }
	TSubclassOf<UQPItemDescriptor> GetFluidDescriptor() const { return mFluidDescriptor; }
	/** Inventory and slot from which an output port takes its fluid, or to which an input port delivers it. */
	void SetInventory(UQPInventoryComponent* inventory) { mConnectionInventory = inventory; }
	UQPInventoryComponent* GetInventory() const { return mConnectionInventory; }
	void SetInventoryAccessIndex(int32 index) { mInventoryAccessIndex = index; }
	int32 GetInventoryAccessIndex() const { return mInventoryAccessIndex; }

	/** Takes up to maxNumItems liters out of the network, or 1 liter for -1. Returns false if nothing was taken. */
	UFUNCTION(BlueprintCallable)
	bool Factory_PullPipeInput(float dt, FInventoryStack& out_stack, TSubclassOf<UQPItemDescriptor> type, int32 maxNumItems = -1);
	/** Returns how many liters went into the network. If the network has no fluid yet, requests the fluid of `stack` and returns 0. */
	UFUNCTION(BlueprintCallable)
	int32 Factory_PushPipeOutput(float dt, const FInventoryStack& stack);

	/** Resets the network ID, because buildings from a blueprint belong to no network yet. */
	void PostSerializedFromBlueprint() { mPipeNetworkID = INDEX_NONE; }

protected:
	bool Factory_Internal_PullPipeInput(
		float dt, FInventoryStack& out_stack, TSubclassOf<UQPItemDescriptor> type, int32 maxNumItems);
	int32 Factory_Internal_PushPipeOutput(float dt, const FInventoryStack& stack);
	/** Returns the connection with the fluid box. If this connection has the type `own`, returns the one connected to it, or null. */
	virtual UQPPipeConnectionComponent* FindSource(EPipeConnectionType own);

	IQPFluidIntegrantInterface* mFluidIntegrant = nullptr;

private:
	friend class AQPPipeNetwork;

	void SetPipeNetworkID(int32 networkID);
	void SetFluidDescriptor(TSubclassOf<UQPItemDescriptor> descriptor);
	/** Returns how many whole liters may flow within `dt` seconds, at most `limit`. The next call corrects the rounding error. */
	int32 TakeTime(float dt, int32 rate, int32 limit);
	UFUNCTION()
	void OnRep_FluidDescriptor();

	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mConnectionInventory;
	UPROPERTY(SaveGame)
	int32 mInventoryAccessIndex = INDEX_NONE;
	UPROPERTY(VisibleInstanceOnly, SaveGame, Replicated)
	int32 mPipeNetworkID = INDEX_NONE;
	UPROPERTY(ReplicatedUsing = OnRep_FluidDescriptor)
	TSubclassOf<UQPItemDescriptor> mFluidDescriptor;
	float mTransferTime = 0;
	/** Transfer rates between pipes and inventories, in liters per second. Copied from the factory settings. */
	int32 mFluidToInventoryRate = 0;
	int32 mInventoryToFluidRate = 0;
};
