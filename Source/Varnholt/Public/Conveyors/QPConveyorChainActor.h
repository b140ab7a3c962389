#pragma once

#include "Containers/ArrayView.h"
#include "Conveyors/QPConveyorItemChanges.h"
#include "Conveyors/QPConveyorItems.h"
#include "Delegates/Delegate.h"
#include "GameFramework/Actor.h"
#include "Templates/Atomic.h"
#include "QPConveyorChainActor.generated.h"

class AQPBuildableConveyorBase;
class AQPConveyorChainSubsystem;
class UQPFactoryConnectionComponent;

/** The two ends of a line: items leave at the output and enter at the input. */
enum class EConveyorLineEnd : uint8
{
	Output,
	Input
};

/** One conveyor of a line. Offsets are distances along the whole line, in cm. They increase toward the output, and may be negative. */
USTRUCT()
struct FConveyorChainSegment
{
	GENERATED_BODY()

	float GetEnd() const { return ItemsStartAt + Length; }

	/** Null on clients that have not received the conveyor. */
	UPROPERTY()
	TObjectPtr<AQPBuildableConveyorBase> Conveyor;
	/** Length of the gap between the input end and the previous conveyor, in cm. Items jump across the gap. */
	UPROPERTY()
	float GapBefore = 0.f;
	UPROPERTY()
	float Length = 0.f;
	UPROPERTY()
	float Speed = 0.f;
	/** Offset along the line, in cm, at which items enter this conveyor. */
	UPROPERTY()
	float ItemsStartAt = 0.f;
};

/**
 * Moves the items of a whole line of conveyors.
 *
 * The chain holds the items while the conveyors belong to the line, and conveyors forward all requests for their items to it. A conveyor
 * that leaves the line gets its items back. Lines can grow and shrink at both ends; the rest of the line is not touched, so the cost does
 * not depend on its length.
 *
 * Offsets grow towards the output end. They are stored in an array of their own, because a step needs no other data of the items. Conveyors
 * of the same speed without a gap between them form one stretch, so that their number does not affect the cost of a step. A line on which
 * no item can move costs nothing.
 *
 * Clients have a copy of the chain, which moves in the same way. Only changes are replicated: conveyors and items that were added or
 * removed.
 *
 * Each chain is ticked by one factory worker. All other functions belong to the game thread, unless their comment says otherwise.
 */
UCLASS(NotPlaceable, Transient)
class VARNHOLT_API AQPConveyorChainActor : public AActor
{
	GENERATED_BODY()
public:
	AQPConveyorChainActor();

	/** Returns the chain class for a line with this total belt length, in cm. Longer lines need a larger replication distance. */
	static UClass* GetClassForLength(double length);
	double GetLengthOfBelts() const { return mLengthOfBelts; }
	int32 GetNumConveyors() const { return mSegments.Num() - mFirstSegment; }
	/** Server: broadcast after the chain actor was moved to its line's new middle, from which replication measures distances. */
	static TMulticastDelegate<void(AQPConveyorChainActor*)> OnMiddleMoved;

	// Functions that add, remove or replace conveyors. Arrays go from the output end to the input end.

	/** Adds conveyors at one end and takes over their items. */
	void AddConveyors(TConstArrayView<AQPBuildableConveyorBase*> conveyors, EConveyorLineEnd end);
	/** Releases `count` conveyors at one end, together with the items on them. At least one conveyor has to stay. */
	void ReleaseConveyors(int32 count, EConveyorLineEnd end);
	/** Replaces a conveyor with another one of the same length. */
	void ReplaceConveyor(AQPBuildableConveyorBase* old, AQPBuildableConveyorBase* conveyor);
	/** Moves all items back to their conveyors, and releases all conveyors. */
	void MoveItemsFromChainToBelts();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Reports consecutive items of the same class together, because there may be a million items in the world. */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	int32 GetNumItems() const { return mOffsets.Num() - mLeadItemIndex; }

	// Items of one conveyor, from the front to the rear. Offsets are relative to the conveyor.

	TArray<FConveyorBeltItem> GetItemsForSegment(int32 segment) const;
	void SetItemsForSegment(int32 segment, TArray<FConveyorBeltItem> items);
	void Factory_RemoveItemAt(int32 segment, int32 index);

	// All items of the line. `place` is the index of an item, counted from the output end of the line.

	/**
	 * Finds the item of this class that is closest to `offset` on `segment`. It may be on another conveyor. Returns INDEX_NONE if there is
	 * none within `reach`, in cm.
	 */
	int32 FindItemClosestToOffset(int32 segment, float offset, float reach, TSubclassOf<UQPItemDescriptor> type) const;
	const FInventoryItem& GetItem(int32 place) const { return mItems[mLeadItemIndex + place]; }
	void Factory_RemoveItemAt(int32 place);

	// Factory tick, on worker threads

	void Factory_Tick(float dt);
	bool Factory_GrabOutput(FInventoryItem& out_item, TSubclassOf<UQPItemDescriptor> type);
	bool Factory_PeekOutput(TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const;
	/** Free distance from the line's start to its last item, in cm. An empty line always has room for one item. */
	float GetAvailableSpace() const;
	/** Value of GetAvailableSpace after the last factory tick. Safe to read while another worker ticks the chain. */
	float GetCachedAvailableSpace_Threadsafe() const { return mCachedAvailableSpace.Load(EMemoryOrder::Relaxed); }
	/** Starts or stops reporting the radiation of a conveyor's items. Radiation is reported only while a player is near. */
	void SetSignificant(AQPBuildableConveyorBase* conveyor, bool isSignificant);

private:
	friend FConveyorItemChanges;

	/** Consecutive conveyors of the same speed without a gap between them. Items move on them as if they were one. */
	struct FStretch
	{
		/** Returns how far items move in this step, rounded down to a multiple of `grid`. The next step adds the rest. */
		float GetWay(float dt, float grid);

		float Speed = 0.f;
		float GapBefore = 0.f;
		float EndsAt = 0.f;
		float WayLeft = 0.f;
		int32 NumItems = 0;
	};
	/** Range of indices in mItems and mOffsets. End is the index after the last item. */
	struct FItemRange
	{
		int32 First = 0;
		int32 End = 0;
	};

	void PlaceSegments(int32 first, int32 count, EConveyorLineEnd end);
	/** Reserves at least `count` unused segments before mFirstSegment, for conveyors that join the line at its output end. */
	void MakeRoomForSegments(int32 count);
	bool HasSegment(int32 segment) const { return segment >= mFirstSegment && mSegments.IsValidIndex(segment); }
	bool HasConveyor(const AQPBuildableConveyorBase* conveyor) const;
	/** Updates all members that depend on mSegments, and marks the segments for replication. */
	void NoteLineChange();
	/** Updates mLineStart, mLineEnd and mStretches, and reserves memory for the items. Called after each change of the segments. */
	void MeasureLine();
	void CountItemsOfStretches();
	void ClearItems();
	void TakeItemsIn(float dt);
	void MoveItems(float dt);
	/**
	 * Moves consecutive items by up to `way` cm, and keeps their minimum distance. Returns true if any has moved.
	 *
	 * `limit` is the highest offset for the first item. On return, it is the highest offset for the next item behind them.
	 */
	static bool MoveItems(float* offsets, int32 count, float way, float& limit);
	void AddItem(const FInventoryItem& item, float offset);
	void RemoveItem(int32 index);
	/** The items' offsets are measured along the line, not along a conveyor. */
	void InsertItems(int32 index, TArray<FConveyorBeltItem> items);
	void RemoveItems(int32 index, int32 count);
	FItemRange FindItems(int32 segment) const;

	// Replication, server side (QPConveyorChainReplication.cpp)

	/** Notes for replication that a new item has entered the line. `dt` is the length of this step in seconds. */
	void NoteCame(float dt);
	/** Records inserted items for replication. Use NoteCame for items that enter at the start of the line. */
	void NoteInserted(int32 index, int32 count);
	void NoteLeft(int32 numInFront, int32 count = 1);
	/** Returns true if a slower conveyor ahead can cause a queue in front of the item. */
	bool IsBehindSlowerConveyor(int32 place) const;
	bool WriteItems(FNetDeltaSerializeInfo& info);
	void WriteAllItems(FArchive& out) const;
	void WriteChanges(FArchive& out, uint32 first) const;

	// Replication, client side

	void ReadItems(FArchive& in);
	void ReadAllItems(FArchive& in);
	void ReadChanges(FArchive& in);
	/** Updates the line after new segments have arrived. Returns false if they are invalid. */
	bool FollowLine();
	/** Adds an item that entered on the server `missedTime` seconds ago. If there is no room, the item waits before the start. */
	void AddReceivedItem(TSubclassOf<UQPItemDescriptor> itemClass, int32 index, float offset, float missedTime);
	/**
	 * Called before the items move. Removes items that have left on the server. Returns the time step in seconds, longer than `dt` to catch
	 * up.
	 */
	float FollowServer(float dt);
	/** Moves items that are beyond the line's end back onto the line. Called after conveyors there were removed. */
	void BringItemsBack();
	/**
	 * Moves items faster if they are late compared with the server, and slower if they are early (see mTimeDebts). `limit` is the highest
	 * offset for `offsets[0]`.
	 */
	void PayTimeDebts(float* offsets, int32 count, float speed, float dt, float limit);
	double GetClientTime(double serverTime) const;
	UFUNCTION()
	void OnRep_Segments(const TArray<FConveyorChainSegment>& previous);

	/**
	 * Segments from the output end to the input end. The unused elements before mFirstSegment are for conveyors added at the output end.
	 */
	UPROPERTY(ReplicatedUsing = OnRep_Segments)
	TArray<FConveyorChainSegment> mSegments;
	/** Index of the first used segment. Not replicated, because it could arrive later than mSegments. Clients search mSegments for it. */
	int32 mFirstSegment = 0;
	UPROPERTY(Replicated)
	int32 mNumLineChanges = 0;
	TArray<FStretch> mStretches;
	/** Items from front to rear. Those before mLeadItemIndex have left the line. */
	TArray<FInventoryItem> mItems;
	TArray<float> mOffsets;
	int32 mLeadItemIndex = 0;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnection0;
	/** Offset of the input end of the line. FConveyorChainSegment explains from where offsets are measured. */
	float mLineStart = 0.f;
	/** Offset of the output end of the line. */
	float mLineEnd = 0.f;
	/** Precision of the offsets on this line: the difference between neighboring float values at the offset furthest from 0. */
	float mOffsetGrid = 0.f;
	double mLengthOfBelts = 0.;
	TAtomic<float> mCachedAvailableSpace{0.f};
	/** True while no item can move. Reset when an item or a conveyor is added or removed. */
	bool mIsAtRest = false;
	TArray<AQPBuildableConveyorBase*> mSignificantConveyors;

	UPROPERTY(Replicated)
	FConveyorItemChanges mItemChanges;
	/** Server: provides the time for recorded changes. Null until the chain is first replicated, because nothing is recorded before. */
	UPROPERTY()
	TObjectPtr<AQPConveyorChainSubsystem> mClock;
	/** Server: seconds until all items are sent to the clients again. Not positive if this is not necessary. */
	float mSecondsToResend = 0.f;

	// Client state

	int32 mNumLineChangesFollowed = 0;
	/** Number of items at the front of the line that have already left it on the server. */
	int32 mNumLeaving = 0;
	/** Seconds that the whole line is behind the server. */
	float mTimeBehind = 0.f;
	/**
	 * Seconds by which the rearmost items are late, compared with the items in front. Negative if early. The last element belongs to the
	 * last item.
	 */
	TArray<float> mTimeDebts;
};

// These classes differ only in their replication distance. UQPReplicationGraph replaces these distances with its own.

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
