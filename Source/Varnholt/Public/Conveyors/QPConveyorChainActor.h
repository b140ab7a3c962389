#pragma once

#include "Conveyors/QPConveyorItemChanges.h"
#include "Conveyors/QPConveyorItems.h"
#include "GameFramework/Actor.h"
#include "Templates/Atomic.h"
#include "QPConveyorChainActor.generated.h"

class AQPBuildableConveyorBase;
class AQPConveyorChainSubsystem;
class UQPFactoryConnectionComponent;

/** One conveyor of a line. */
USTRUCT()
struct FConveyorChainSegment
{
	GENERATED_BODY()

	float GetEnd() const { return ItemsStartAt + Length; }

	/** Null on clients that do not have it. */
	UPROPERTY()
	TObjectPtr<AQPBuildableConveyorBase> Conveyor;
	/** What items jump when they come from the one before. */
	UPROPERTY()
	float GapBefore = 0.f;
	UPROPERTY()
	float Length = 0.f;
	UPROPERTY()
	float Speed = 0.f;
	/** From the start of the line. Each machine adds it up for itself. */
	float ItemsStartAt = 0.f;
};

/**
 * Moves the items of a whole line of conveyors.
 *
 * Takes them over from the conveyors and gives them back before the line changes; meanwhile those pass every question on. Offsets count
 * from the input end of the line, and lie in an array of their own: a step touches nothing else. Conveyors of one speed that join
 * without a gap are one stretch, so that a step costs the same however many there are. Once everything stands, it costs nothing.
 *
 * Clients have a copy that moves the same way. They hear only what comes and goes.
 *
 * Ticked by one factory worker; everything else is for the game thread unless it says so.
 */
UCLASS(NotPlaceable, Transient)
class VARNHOLT_API AQPConveyorChainActor : public AActor
{
	GENERATED_BODY()
public:
	AQPConveyorChainActor();

	/** The class for a line of that length: longer ones concern players further away. */
	static UClass* GetClassForLength(float length);
	/** The one at the output end comes first. Their items move here. */
	void BuildChain(const TArray<AQPBuildableConveyorBase*>& conveyors);
	/** Each conveyor gets those that lie on it. */
	void MoveItemsFromChainToBelts();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	int32 GetNumItems() const { return mOffsets.Num() - mLeadItemIndex; }
	/** Nothing can move until an item comes or goes. */
	bool IsAtRest() const { return mIsAtRest; }

	// One conveyor's items, from the front to the rear, with offsets as the conveyor has them.

	TArray<FConveyorBeltItem> GetItemsForSegment(int32 segment) const;
	/** Takes one out. */
	void Factory_RemoveItemAt(int32 segment, int32 index);

	// All items of the line, by their place from the front.

	/** One of that kind, at most so far from a place on a conveyor, also when it lies on another by now. INDEX_NONE = none. */
	int32 FindItemClosestToOffset(int32 segment, float offset, float reach, TSubclassOf<UQPItemDescriptor> type) const;
	const FInventoryItem& GetItem(int32 place) const { return mItems[mLeadItemIndex + place]; }
	void Factory_RemoveItemAt(int32 place);

	// The factory, on its workers.

	void Factory_Tick(float dt);
	bool Factory_GrabOutput(FInventoryItem& out_item, TSubclassOf<UQPItemDescriptor> type);
	bool Factory_PeekOutput(TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const;
	/** Up to the last item. */
	float GetAvailableSpace() const { return GetNumItems() > 0 ? mOffsets.Last() : mTotalLength; }
	/** As it was at the end of the last step, for whoever ticks beside it. */
	float GetCachedAvailableSpace_Threadsafe() const { return mCachedAvailableSpace.Load(EMemoryOrder::Relaxed); }
	/** Its radiation is told while a player is near. */
	void SetSignificant(AQPBuildableConveyorBase* conveyor, bool isSignificant);

private:
	friend FConveyorItemChanges;

	/** Conveyors that items pass as if they were one. */
	struct FStretch
	{
		float Speed = 0.f;
		float GapBefore = 0.f;
		float EndsAt = 0.f;
		int32 NumItems = 0;
	};
	/** Places in the arrays. */
	struct FItemRange
	{
		int32 First = 0;
		int32 End = 0;
	};

	/** Finds out where the conveyors lie, and clears the room for their items. */
	void MeasureSegments();
	void CountItemsOfStretches();
	void TakeItemsIn(float dt);
	void MoveItems(float dt);
	/** Moves some that follow each other. `limit` is how far the next one may go. Answers whether any moved. */
	static bool MoveItems(float* offsets, int32 count, float way, float& limit);
	void AddItem(const FInventoryItem& item, float offset);
	void RemoveItem(int32 index);
	FItemRange FindItems(int32 segment) const;

	// What clients hear (QPConveyorChainReplication.cpp).

	/** The last item has just come, in a step of that length. */
	void NoteCame(float dt);
	void NoteLeft(int32 numInFront);
	bool WriteItems(FNetDeltaSerializeInfo& info);
	void WriteAllItems(FArchive& out) const;
	void WriteChanges(FArchive& out, uint32 first) const;

	// And what they do with it.

	void ReadItems(FArchive& in);
	void ReadAllItems(FArchive& in);
	void ReadChanges(FArchive& in);
	/** It enters at the start, and makes up for what it missed. */
	void AddReceivedItem(TSubclassOf<UQPItemDescriptor> itemClass, float missedTime);
	/** Items that have left at the server leave here as they reach the end. Answers how far to move in this step. */
	float FollowServer(float dt);
	/** Some items are late, or too early. As for MoveItems; the step itself follows. */
	void PayTimeDebts(float* offsets, int32 count, float speed, float dt, float limit);
	float GetClientTime(float serverTime) const;
	UFUNCTION()
	void OnRep_Segments();

	/** From the output end to the input end. */
	UPROPERTY(ReplicatedUsing = OnRep_Segments)
	TArray<FConveyorChainSegment> mSegments;
	TArray<FStretch> mStretches;
	/** From the front to the rear. What lies before the lead has left. */
	UPROPERTY()
	TArray<FInventoryItem> mItems;
	TArray<float> mOffsets;
	int32 mLeadItemIndex = 0;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnection0;
	float mTotalLength = 0.f;
	TAtomic<float> mCachedAvailableSpace{0.f};
	bool mIsAtRest = false;
	TArray<AQPBuildableConveyorBase*> mSignificantConveyors;

	UPROPERTY(Replicated)
	FConveyorItemChanges mItemChanges;
	/** On the server from the first time that a client is told. */
	UPROPERTY()
	TObjectPtr<AQPConveyorChainSubsystem> mClock;

	// Clients.

	/** How many of the first items have left at the server. */
	int32 mNumLeaving = 0;
	/** Seconds that the whole line is behind. */
	float mTimeBehind = 0.f;
	/** The same for each of the last items alone; below 0 it came too early. */
	TArray<float> mTimeDebts;
};

// The sizes differ only in how far away a player may be to be told.

UCLASS(NotPlaceable, Transient)
class VARNHOLT_API AQPConveyorChainActor_RepSizeMedium : public AQPConveyorChainActor
{
	GENERATED_BODY()
public:
	AQPConveyorChainActor_RepSizeMedium() { NetCullDistanceSquared = FMath::Square(50'000.f); }
};

UCLASS(NotPlaceable, Transient)
class VARNHOLT_API AQPConveyorChainActor_RepSizeLarge : public AQPConveyorChainActor
{
	GENERATED_BODY()
public:
	AQPConveyorChainActor_RepSizeLarge() { NetCullDistanceSquared = FMath::Square(100'000.f); }
};

UCLASS(NotPlaceable, Transient)
class VARNHOLT_API AQPConveyorChainActor_RepSizeHuge : public AQPConveyorChainActor
{
	GENERATED_BODY()
public:
	AQPConveyorChainActor_RepSizeHuge() { NetCullDistanceSquared = FMath::Square(300'000.f); }
};

UCLASS(NotPlaceable, Transient)
class VARNHOLT_API AQPConveyorChainActor_RepSizeNoCull : public AQPConveyorChainActor
{
	GENERATED_BODY()
public:
	AQPConveyorChainActor_RepSizeNoCull() { bAlwaysRelevant = true; }
};
