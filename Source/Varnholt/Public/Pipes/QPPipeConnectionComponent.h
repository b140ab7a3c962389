#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Pipes/QPFluidBox.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "QPPipeConnectionComponent.generated.h"

class UQPInventoryComponent;

/**
 * Where fluid goes from one piece of a network to the next. Machines take fluid out of the network here and put it in, on factory
 * workers.
 */
UCLASS()
class VARNHOLT_API UQPPipeConnectionComponent : public UQPPipeConnectionComponentBase
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void ClearConnection() override;
	/** Two fluids do not mix. */
	bool CheckCompatibility(UQPPipeConnectionComponentBase* other, AQPHologram* hologram) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Null unless it carries fluid, too. */
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponent* GetPipeConnection() const;
	/** The piece that it belongs to. */
	IQPFluidIntegrantInterface* GetFluidIntegrant() const { return mFluidIntegrant; }
	bool HasFluidIntegrant() const { return mFluidIntegrant != nullptr; }
	/** -1 while that is in none. */
	int32 GetPipeNetworkID() const { return mPipeNetworkID; }
	TSubclassOf<UQPItemDescriptor> GetFluidDescriptor() const { return mFluidDescriptor; }
	/** Of the owner: which inventory and slot the port serves. */
	void SetInventory(UQPInventoryComponent* inventory) { mConnectionInventory = inventory; }
	UQPInventoryComponent* GetInventory() const { return mConnectionInventory; }
	void SetInventoryAccessIndex(int32 index) { mInventoryAccessIndex = index; }
	int32 GetInventoryAccessIndex() const { return mInventoryAccessIndex; }

	/** Takes at most so many litres; -1 stands for one. False when nothing came, since fluids flow at a limited rate. */
	UFUNCTION(BlueprintCallable)
	bool Factory_PullPipeInput(float dt, FInventoryStack& out_stack, TSubclassOf<UQPItemDescriptor> type, int32 maxNumItems = -1);
	/** Answers the litres that went in. The first push into a network without a fluid only names it. */
	UFUNCTION(BlueprintCallable)
	int32 Factory_PushPipeOutput(float dt, const FInventoryStack& stack);

	/** What stands in a blueprint belongs to no network. */
	void PostSerializedFromBlueprint() { mPipeNetworkID = INDEX_NONE; }

protected:
	bool Factory_Internal_PullPipeInput(
		float dt, FInventoryStack& out_stack, TSubclassOf<UQPItemDescriptor> type, int32 maxNumItems);
	int32 Factory_Internal_PushPipeOutput(float dt, const FInventoryStack& stack);
	/** A port with a box of its own gives from that, another one from the pipe that is joined to it. Null: nothing can flow. */
	virtual UQPPipeConnectionComponent* FindSource(EPipeConnectionType own);

	IQPFluidIntegrantInterface* mFluidIntegrant = nullptr;

private:
	friend class AQPPipeNetwork;

	void SetPipeNetworkID(int32 networkID);
	void SetFluidDescriptor(TSubclassOf<UQPItemDescriptor> descriptor);
	/** How many litres the time is good for, at most as many as there are. The rest of the time is kept. */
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
	/** Litres a second, from the factory settings. */
	int32 mFluidToInventoryRate = 0;
	int32 mInventoryToFluidRate = 0;
};
