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
	FCD_ANY,
	FCD_SNAP_ONLY
};

/**
 * Where a building hands items to the next one. Joined in pairs.
 *
 * Items are pulled: the building behind asks its input, and the output at the other side answers. That happens on factory workers.
 */
UCLASS()
class VARNHOLT_API UQPFactoryConnectionComponent : public UQPConnectionComponent
{
	GENERATED_BODY()
public:
	bool IsConnected() const { return mHasConnectedComponent; }
	/** The other half of the pair, or null. */
	UQPFactoryConnectionComponent* GetConnection() const { return mConnectedComponent; }
	AQPBuildable* GetOuterBuildable() const { return mOuterBuildable; }
	EFactoryConnectionDirection GetDirection() const { return mDirection; }
	EFactoryConnectionConnector GetConnector() const { return mConnector; }

	/** What an output gives from. */
	UQPInventoryComponent* GetInventory() const { return mConnectionInventory; }
	void SetInventory(UQPInventoryComponent* inventory) { mConnectionInventory = inventory; }
	/** The one slot that it uses; -1 for any. */
	int32 GetInventoryAccessIndex() const { return mInventoryAccessIndex; }
	void SetInventoryAccessIndex(int32 index) { mInventoryAccessIndex = index; }

	/** Appends what could be had, of that very class if one is given. False when there is nothing. */
	bool Factory_PeekOutput(TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type = nullptr) const;
	/** Takes one item. `out_OffsetBeyond` is how far it has already gone on; only conveyors say so. */
	bool Factory_GrabOutput(FInventoryItem& out_item, float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type = nullptr);
	/** How many items the building at the other side would take in that time. */
	virtual uint8 MaxNumGrab(float delta) const;
	/** An output then asks its building for items, not an inventory. */
	void SetForwardPeekAndGrabToBuildable(bool forward) { mForwardPeekAndGrabToBuildable = forward; }

	/** Joins both halves. Each must be free. */
	void SetConnection(UQPFactoryConnectionComponent* other);
	/** Parts both halves; harmless without a partner. */
	void ClearConnection();

	void OnRegister() override;

	UPROPERTY(EditDefaultsOnly)
	EFactoryConnectionConnector mConnector = EFactoryConnectionConnector::FCC_CONVEYOR;
	UPROPERTY(EditDefaultsOnly)
	EFactoryConnectionDirection mDirection = EFactoryConnectionDirection::FCD_INPUT;

protected:
	/** The half of the pair that gives: this one or the other. Null without a partner that gives. */
	UQPFactoryConnectionComponent* FindOutput() const;
	void TellOfChange();
	/** The slot from which the next item comes; -1 for none. */
	int32 FindSlotToGive(TSubclassOf<UQPItemDescriptor> type) const;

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
	UPROPERTY()
	bool mHasConnectedComponent = false;
};
