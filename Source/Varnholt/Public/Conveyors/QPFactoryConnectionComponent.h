#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "Templates/SubclassOf.h"
#include "QPFactoryConnectionComponent.generated.h"

class AQPBuildable;
class UQPInventoryComponent;
class UQPItemDescriptor;
struct FInventoryItem;

UENUM(BlueprintType)
enum class EFactoryConnectionConnector : uint8
{
	FCC_CONVEYOR,
	FCC_PIPE
};

UENUM(BlueprintType)
enum class EFactoryConnectionDirection : uint8
{
	FCD_INPUT,
	FCD_OUTPUT,
	/** Takes the direction that the conveyor at its other side brings. */
	FCD_ANY,
	/** Conveyors end here, but nothing passes. */
	FCD_SNAP_ONLY
};

/**
 * Where a building hands items to the next one. Joined in pairs, at the server; clients only know whether there is a partner.
 *
 * Items are pulled: the building behind asks its input, and the output at the other side answers. That happens on factory workers.
 */
UCLASS()
class VARNHOLT_API UQPFactoryConnectionComponent : public UQPConnectionComponent
{
	GENERATED_BODY()
public:
	UQPFactoryConnectionComponent();

	void OnRegister() override;
	void OnUnregister() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Its partner.

	/** Joins both halves. Each must be free, and be an input or an output. */
	UFUNCTION(BlueprintCallable)
	void SetConnection(UQPFactoryConnectionComponent* toComponent);
	/** Parts both halves; harmless without a partner. */
	UFUNCTION(BlueprintCallable)
	void ClearConnection();
	UFUNCTION(BlueprintPure)
	bool IsConnected() const { return mHasConnectedComponent; }
	/** The other half of the pair, or null. */
	UFUNCTION(BlueprintPure)
	UQPFactoryConnectionComponent* GetConnection() const { return mConnectedComponent; }
	/** Whether one gives and the other takes. */
	bool CanConnectTo(const UQPFactoryConnectionComponent* other) const;
	AQPBuildable* GetOuterBuildable() const { return mOuterBuildable; }

	// What it is.

	EFactoryConnectionDirection GetDirection() const { return mDirection; }
	void SetDirection(EFactoryConnectionDirection direction) { mDirection = direction; }
	bool IsSnapOnly() const { return mDirection == EFactoryConnectionDirection::FCD_SNAP_ONLY; }
	UFUNCTION(BlueprintPure)
	EFactoryConnectionConnector GetConnector() const { return mConnector; }
	/** How much room a conveyor needs in front of it. */
	UFUNCTION(BlueprintPure)
	float GetConnectorClearance() const { return mConnectorClearance; }
	void SetConnectorClearance(float clearance) { mConnectorClearance = clearance; }
	/** In the world: the connector, or the far end of its clearance. */
	FVector GetConnectorLocation(bool withClearance = false) const;
	/** Where it faces. */
	FVector GetConnectorNormal() const { return GetForwardVector(); }
	/** By the number at the end of their names; those without one come first. */
	static void SortComponentList(TArray<UQPFactoryConnectionComponent*>& connections);

	// Previews look for something to snap to (QPFactoryConnectionSnapping.cpp). Distances are to the far ends of the clearances.

	/** Whether a conveyor's end may be put there: also where no items ever go through. */
	bool CanSnapTo(const UQPFactoryConnectionComponent* other) const;
	/** What an end must be to snap here. */
	EFactoryConnectionDirection GetCompatibleSnapDirection() const;
	/**
	 * The nearest that is free and has that direction; null for none. Those of `anyDistance` count however far they are. Places that only
	 * conveyors rest on give way to real connections beside them. No classes mean any building.
	 */
	static UQPFactoryConnectionComponent* FindOverlappingConnections(const UWorld* world, const FVector& location,
		const AActor* anyDistance, float radius, EFactoryConnectionConnector connector, EFactoryConnectionDirection direction,
		const TArray<TSubclassOf<AQPBuildable>>& classes = {});
	static UQPFactoryConnectionComponent* FindCompatibleOverlappingConnections(
		const UQPFactoryConnectionComponent* component, const FVector& location, const AActor* anyDistance, float radius);
	/** Appends all of them, taken ones too. Answers how many are in the list then. */
	static int32 FindAllOverlappingConnections(TArray<UQPFactoryConnectionComponent*>& out_connections, const UWorld* world,
		const FVector& location, float radius, EFactoryConnectionConnector connector, EFactoryConnectionDirection direction);

	// What an output gives from.

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mConnectionInventory; }
	void SetInventory(UQPInventoryComponent* inventory) { mConnectionInventory = inventory; }
	/** The one slot that it uses; -1 for any. */
	int32 GetInventoryAccessIndex() const { return mInventoryAccessIndex; }
	void SetInventoryAccessIndex(int32 index) { mInventoryAccessIndex = index; }
	/** An output then asks its building for items, not an inventory. */
	void SetForwardPeekAndGrabToBuildable(bool forward) { mForwardPeekAndGrabToBuildable = forward; }

	// Items, on factory workers.

	/** Appends what could be had, of that very class if one is given. False when there is nothing. */
	UFUNCTION(BlueprintPure)
	bool Factory_PeekOutput(TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type = nullptr) const;
	/** Takes one item. `out_OffsetBeyond` is how far it has already gone on, which only buildings of other modules ever say. */
	UFUNCTION(BlueprintCallable)
	bool Factory_GrabOutput(FInventoryItem& out_item, float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type = nullptr);
	/** The same of an output's own inventory, whoever is joined to it. */
	UFUNCTION(BlueprintPure)
	bool Factory_Internal_PeekOutputInventory(
		TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type = nullptr) const;
	UFUNCTION(BlueprintCallable)
	bool Factory_Internal_GrabOutputInventory(FInventoryItem& out_item, TSubclassOf<UQPItemDescriptor> type = nullptr);
	/** Takes what the other side offers, up to the first item that there is no room for. False when it offers nothing. */
	bool Factory_TakeOffered(TFunctionRef<bool(const FInventoryItem&)> hasRoom, TFunctionRef<void(const FInventoryItem&)> put,
		TSubclassOf<UQPItemDescriptor> type = nullptr);
	/** How many items the building at the other side would take in that time. */
	virtual uint8 MaxNumGrab(float delta) const;

	UPROPERTY(EditDefaultsOnly)
	EFactoryConnectionConnector mConnector = EFactoryConnectionConnector::FCC_CONVEYOR;
	UPROPERTY(EditDefaultsOnly, SaveGame)
	EFactoryConnectionDirection mDirection = EFactoryConnectionDirection::FCD_INPUT;

protected:
	/** The half of the pair that gives: this one or the other. Null without a partner that gives. */
	UQPFactoryConnectionComponent* FindOutput() const;
	void TellOfChange();
	/** The slot from which the next item comes; -1 for none. */
	int32 FindSlotToGive(TSubclassOf<UQPItemDescriptor> type, bool onlyPeeks) const;

	UPROPERTY(EditDefaultsOnly)
	float mConnectorClearance = 100.f;
	UPROPERTY(EditDefaultsOnly)
	bool mForwardPeekAndGrabToBuildable = false;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mConnectionInventory;
	UPROPERTY(SaveGame)
	int32 mInventoryAccessIndex = INDEX_NONE;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPFactoryConnectionComponent> mConnectedComponent;
	UPROPERTY()
	TObjectPtr<AQPBuildable> mOuterBuildable;
	UPROPERTY(Replicated)
	bool mHasConnectedComponent = false;

private:
	/** Empty but for the moment of taking them. Kept so that a step allocates nothing. */
	TArray<FInventoryItem> mOfferedItems;

	/** Both halves hear of it, and so do clients. */
	void SetPartner(UQPFactoryConnectionComponent* partner);
};
