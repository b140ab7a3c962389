#pragma once

#include "Buildables/QPBuildable.h"
#include "Conveyors/QPConveyorItems.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Templates/Atomic.h"
#include "QPBuildableConveyorBase.generated.h"

class AQPRadioactivitySubsystem;
class UQPFactoryConnectionComponent;

/** Where a conveyor stands in its line. */
enum EConveyorChainFlags : uint8
{
	CCF_Head = 1,
	CCF_Middle = 2,
	CCF_Tail = 4,
};

/**
 * A belt or lift: moves items from its input end to its output end.
 *
 * Items keep their distance, and wait for each other when the first cannot leave. A conveyor pulls them: from the building before it or,
 * within a line of conveyors, from the one that its worker ticks next. While a chain has taken over the line, it holds the items of
 * all its conveyors, and they pass every question on.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableConveyorBase : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	/** Between neighbouring items, and the room that one needs to come in. */
	static constexpr float ITEM_SPACING = 120.f;
	static constexpr float DEFAULT_CONVEYOR_HEIGHT = 100.f;

	AQPBuildableConveyorBase();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Serialize(FArchive& archive) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** A line through the wilderness is no base. */
	bool ShouldBeConsideredForBase_Implementation() override { return false; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;

	// Its shape.

	UQPFactoryConnectionComponent* GetConnection0() const { return mConnection0; }
	UQPFactoryConnectionComponent* GetConnection1() const { return mConnection1; }
	/** Units a second. */
	float GetSpeed() const { return mSpeed; }
	/** Of the way that items take. */
	float GetLength() const { return mLength; }
	bool GetIsConveyorLift() const { return mIsConveyorLift; }
	/** How far an end is from its partner's; 0 without one. */
	virtual float GetDistanceBetweenFirstConnection() const;
	virtual float GetDistanceBetweenLastConnection() const;
	virtual float FindOffsetClosestToLocation(const FVector& location) const { return 0.f; }
	/** In the world. */
	virtual void GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const {}

	// Its items. From the front, which leaves first, to the rear.

	const TArray<FConveyorBeltItem>& GetItems() const { return mItems; }
	/** Puts one behind all others, as near to the offset as they leave room for. */
	void Factory_EnqueueItem(const FInventoryItem& item, float offset);
	/** Server: takes one out, wherever it lies. */
	void Factory_RemoveItemAt(int32 index);
	/** Game thread: gives all its items away, or takes over those of another, which fit its length. */
	TArray<FConveyorBeltItem> TakeItems();
	void SetItems(TArray<FConveyorBeltItem> items);
	/** Up to the last item. */
	float GetAvailableSpace() const { return mItems.IsEmpty() ? mLength : mItems.Last().Offset; }
	bool HasRoomOnBelt(float& out_space) const;
	/** The nearest within reach of somebody who points there; null when there is none. */
	const FConveyorBeltItem* FindItemClosestToLocation(const FVector& location) const;

	// The factory.

	void Factory_Tick(float dt) override;
	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;
	uint8 MaxNumGrab(float delta) const override;
	uint8 EstimatedMaxNumGrab_Threadsafe(float delta) const override;
	/** As it was at the end of its last step, for whoever ticks beside it. */
	float GetCachedAvailableSpace_Threadsafe() const { return mCachedAvailableSpace.Load(EMemoryOrder::Relaxed); }

	/** Nothing on it can move, so its ticks are saved up. Neighbours wake it. */
	virtual bool IsStalled() const;
	void SetStalled(bool isStalled) { mIsStalled.Store(isStalled, EMemoryOrder::Relaxed); }
	/** Factory time that passed while nothing moved. */
	void IncrementMovementStalledCounter(float seconds) { mMovementStalledTime += seconds; }
	void FlushMovementStalledCounter() { mMovementStalledTime = 0.f; }

	// Its place in a line: see QPConveyorTickGroups.cpp.

	/** The line that this conveyor is ticked with; INDEX_NONE while it belongs to none. */
	int32 GetConveyorBucketID() const { return mConveyorBucketID; }
	void SetConveyorBucketID(int32 id) { mConveyorBucketID = id; }
	/** The next one upstream, which is ticked after this. */
	AQPBuildableConveyorBase* GetNextTickConveyor() const { return mNextConveyor; }
	void SetNextTickConveyor(AQPBuildableConveyorBase* conveyor) { mNextConveyor = conveyor; }
	uint8 GetConveyorChainFlags() const { return mConveyorChainFlags; }
	void SetConveyorChainFlags(uint8 flags) { mConveyorChainFlags = flags; }

	// Players near it.

	void GainedSignificance_Implementation() override { mIsSignificant = true; }
	void LostSignificance_Implementation() override { mIsSignificant = false; }
	bool GetIsSignificant() const { return mIsSignificant; }

protected:
	void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const override;
	/** Subclasses say so before they begin to play. */
	void SetLength(float length) { mLength = length; }
	/** The room that a conveyor of its shape needs. Asked once, maybe before it begins to play. */
	virtual void GenerateCachedClearanceData(TArray<FQPClearanceData>& out_data) const {}
	/** Where an item at that offset is, as the root sees it. For any thread. */
	virtual FVector GetLocalLocationAtOffset(float offset) const { return FVector::ZeroVector; }

	/** Units a second, of items and of whoever stands on it. */
	UPROPERTY(EditDefaultsOnly)
	float mSpeed = 0.f;
	/** The input end. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPFactoryConnectionComponent> mConnection0;
	/** The output end. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPFactoryConnectionComponent> mConnection1;
	bool mIsConveyorLift = false;
	float mMovementStalledTime = 0.f;

private:
	/** Answers whether anything moved at the rear: if not, nothing moved at all. */
	bool MoveItems(float distance);
	bool TakeItemsIn(float dt);
	bool QuickPull(FConveyorBeltItem& out_item, float space, float dt);
	void WakeNextConveyor();
	/** Items of classes that are gone have no use at the end. */
	void DropInvalidItemsAtEnd();
	void UpdateRadioactivity(AQPRadioactivitySubsystem* radioactivity);

	UPROPERTY()
	TArray<FConveyorBeltItem> mItems;
	float mLength = 0.f;
	TAtomic<float> mCachedAvailableSpace{0.f};
	/** Neighbours clear it from their own threads. */
	TAtomic<bool> mIsStalled{false};
	bool mIsSignificant = false;

	uint8 mConveyorChainFlags = 0;
	int32 mConveyorBucketID = INDEX_NONE;
	AQPBuildableConveyorBase* mNextConveyor = nullptr;
	mutable TArray<FQPClearanceData> mCachedClearanceData;
};
