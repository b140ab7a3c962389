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
	/** No direction yet. Has to be replaced before SetConnection is called. In searches, stands for any direction. */
	FCD_ANY,
	/** Conveyors can end at the connection, but no items pass through it. */
	FCD_SNAP_ONLY
};

/**
 * Connector through which a building passes items to the next one.
 *
 * The server joins connections in pairs. Each is the other's partner. Clients only know whether there is a partner.
 *
 * Items are pulled: a building requests items through its input, and the connected output provides them. This happens on the worker threads
 * of the factory tick.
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
	void Serialize(FArchive& archive) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Connected component (the partner)

	/** Connects two unconnected components. Server only. Call CanConnectTo first, because it checks the directions. */
	UFUNCTION(BlueprintCallable)
	void SetConnection(UQPFactoryConnectionComponent* toComponent);
	/** Disconnects this component and the connected component from each other. Does nothing if none is connected. */
	UFUNCTION(BlueprintCallable)
	void ClearConnection();
	UFUNCTION(BlueprintPure)
	bool IsConnected() const { return mHasConnectedComponent; }
	/** Connected component, or null. Always null on clients. */
	UFUNCTION(BlueprintPure)
	UQPFactoryConnectionComponent* GetConnection() const { return mConnectedComponent; }
	/** Returns true if one component is an input and the other one is an output. */
	bool CanConnectTo(const UQPFactoryConnectionComponent* other) const;
	AQPBuildable* GetOuterBuildable() const { return mOuterBuildable; }

	// Properties

	EFactoryConnectionDirection GetDirection() const { return mDirection; }
	void SetDirection(EFactoryConnectionDirection direction) { mDirection = direction; }
	bool IsSnapOnly() const { return mDirection == EFactoryConnectionDirection::FCD_SNAP_ONLY; }
	UFUNCTION(BlueprintPure)
	EFactoryConnectionConnector GetConnector() const { return mConnector; }
	/** Free space that a conveyor needs in front of the connector, in cm. */
	UFUNCTION(BlueprintPure)
	float GetConnectorClearance() const { return mConnectorClearance; }
	void SetConnectorClearance(float clearance) { mConnectorClearance = clearance; }
	/** World location of the connector. If withClearance is true, the location in front of the connector where its clearance ends. */
	FVector GetConnectorLocation(bool withClearance = false) const;
	/** Direction in which the connector faces, in world space. */
	FVector GetConnectorNormal() const { return GetForwardVector(); }
	/** Sorts by the number at the end of the names. Names without a number come first. */
	static void SortComponentList(TArray<UQPFactoryConnectionComponent*>& connections);

	// Search for connections that previews can snap to (QPFactoryConnectionSnapping.cpp). Distances are measured from
	// GetConnectorLocation(true), in front of the connection.

	/** Returns true if this connection can snap to `other`. This includes snap-only connections, through which no items pass. */
	bool CanSnapTo(const UQPFactoryConnectionComponent* other) const;
	/** Direction that another connection must have so that it can snap to this connection. */
	EFactoryConnectionDirection GetCompatibleSnapDirection() const;
	/**
	 * Returns the nearest free connection with the given direction within the radius, or null. Connections of the actor `anyDistance` are
	 * found at any distance.
	 *
	 * Snap-only connections match any direction, but are ignored if another connection lies at the same location. If `classes` is empty,
	 * buildings of all classes are searched.
	 */
	static UQPFactoryConnectionComponent* FindOverlappingConnections(const UWorld* world, const FVector& location,
		const AActor* anyDistance, float radius, EFactoryConnectionConnector connector, EFactoryConnectionDirection direction,
		const TArray<TSubclassOf<AQPBuildable>>& classes = {});
	static UQPFactoryConnectionComponent* FindCompatibleOverlappingConnections(
		const UQPFactoryConnectionComponent* component, const FVector& location, const AActor* anyDistance, float radius);
	/** Appends all matching connections, including those that are already connected. Returns the new size of the list. */
	static int32 FindAllOverlappingConnections(TArray<UQPFactoryConnectionComponent*>& out_connections, const UWorld* world,
		const FVector& location, float radius, EFactoryConnectionConnector connector, EFactoryConnectionDirection direction);

	// Inventory from which an output gives items

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mConnectionInventory; }
	void SetInventory(UQPInventoryComponent* inventory) { mConnectionInventory = inventory; }
	/** Index of the only inventory slot from which the output gives items. -1 if it uses all slots. */
	int32 GetInventoryAccessIndex() const { return mInventoryAccessIndex; }
	void SetInventoryAccessIndex(int32 index) { mInventoryAccessIndex = index; }
	/** If true, the output forwards requests for items to its building instead of using an inventory. */
	void SetForwardPeekAndGrabToBuildable(bool forward) { mForwardPeekAndGrabToBuildable = forward; }

	// Items. Called on the worker threads of the factory tick

	/** Appends the items that the output can give now. With `type`, only items of exactly this class. Returns false if there are none. */
	UFUNCTION(BlueprintPure)
	bool Factory_PeekOutput(TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type = nullptr) const;
	/** Takes one item. If a belt has moved the item past the output, out_OffsetBeyond receives the distance in cm. */
	UFUNCTION(BlueprintCallable)
	bool Factory_GrabOutput(FInventoryItem& out_item, float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type = nullptr);
	/** Like Factory_PeekOutput and Factory_GrabOutput, but always use the inventory of this component. */
	UFUNCTION(BlueprintPure)
	bool Factory_Internal_PeekOutputInventory(
		TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type = nullptr) const;
	UFUNCTION(BlueprintCallable)
	bool Factory_Internal_GrabOutputInventory(FInventoryItem& out_item, TSubclassOf<UQPItemDescriptor> type = nullptr);
	/** Passes items from the connected output to `put`, until `hasRoom` rejects one. Returns false if nothing is offered. */
	bool Factory_TakeOffered(TFunctionRef<bool(const FInventoryItem&)> hasRoom, TFunctionRef<void(const FInventoryItem&)> put,
		TSubclassOf<UQPItemDescriptor> type = nullptr);
	/** Returns the number of items that the connected building would take from this output within `delta` seconds. */
	virtual uint8 MaxNumGrab(float delta) const;

	UPROPERTY(EditDefaultsOnly)
	EFactoryConnectionConnector mConnector = EFactoryConnectionConnector::FCC_CONVEYOR;
	UPROPERTY(EditDefaultsOnly, SaveGame)
	EFactoryConnectionDirection mDirection = EFactoryConnectionDirection::FCD_INPUT;

protected:
	/** Returns whichever of the two connected components is the output. Null if neither is. */
	UQPFactoryConnectionComponent* FindOutput() const;
	void TellOfChange();
	/** Returns the slot that contains the next item to give, or -1. `onlyPeeks` only changes the wording of warnings. */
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
	/** Buffer for Factory_TakeOffered. Kept as a member, so that not every call has to allocate memory. */
	TArray<FInventoryItem> mOfferedItems;

	/** Sets mConnectedComponent. Clients receive only whether there is a partner. The partner's own connection does not change. */
	void SetPartner(UQPFactoryConnectionComponent* partner);
};
