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

/** Where items leave a line, and where they come in. */
enum class EConveyorLineEnd : uint8
{
	Output,
	Input
};

/** One conveyor of a line. Offsets keep their meaning while the line grows and shrinks, so they may lie below 0. */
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
	/** The offset of its input end. */
	UPROPERTY()
	float ItemsStartAt = 0.f;
};

/**
 * Moves the items of a whole line of conveyors.
 *
 * Takes them over from the conveyors and gives them back to those that leave the line; meanwhile they pass every question on. The line
 * may grow and shrink at both ends, whatever its length: nothing else of it is touched.
 *
 * Offsets grow towards the output end, and lie in an array of their own: a step touches nothing else. Conveyors of one speed that join
 * without a gap are one stretch, so that a step costs the same however many there are. Once everything stands, it costs nothing.
 *
 * Clients have a copy that moves the same way. They hear only which conveyors and items come and go.
 *
 * Ticked by one factory worker; everything else is for the game thread unless it says so.
 */
UCLASS(NotPlaceable, Transient)
class VARNHOLT_API AQPConveyorChainActor : public AActor
{
	GENERATED_BODY()
public:
	AQPConveyorChainActor();

	/** The class for a line with belts of that length: longer ones concern players further away. */
	static UClass* GetClassForLength(double length);
	double GetLengthOfBelts() const { return mLengthOfBelts; }
	int32 GetNumConveyors() const { return mSegments.Num() - mFirstSegment; }
	/** On the server: it is the middle of a line that counts for who is near, and lines grow. */
	static TMulticastDelegate<void(AQPConveyorChainActor*)> OnMiddleMoved;

	// The line changes. The conveyor at the output end always comes first.

	/** More of them, at one end. Their items move here. */
	void AddConveyors(TConstArrayView<AQPBuildableConveyorBase*> conveyors, EConveyorLineEnd end);
	/** That many leave at one end, with the items that lie on them. Some have to stay. */
	void ReleaseConveyors(int32 count, EConveyorLineEnd end);
	/** Another one that is as long takes its place. */
	void ReplaceConveyor(AQPBuildableConveyorBase* old, AQPBuildableConveyorBase* conveyor);
	/** All leave. */
	void MoveItemsFromChainToBelts();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** There may be a million items in the world: each row of one kind is reported as one. */
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	int32 GetNumItems() const { return mOffsets.Num() - mLeadItemIndex; }

	// One conveyor's items, from the front to the rear, with offsets as the conveyor has them.

	TArray<FConveyorBeltItem> GetItemsForSegment(int32 segment) const;
	/** In place of those that lie there. */
	void SetItemsForSegment(int32 segment, TArray<FConveyorBeltItem> items);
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
	/** Up to the last item. An empty line has room for one, however short it is. */
	float GetAvailableSpace() const;
	/** As it was at the end of the last step, for whoever ticks beside it. */
	float GetCachedAvailableSpace_Threadsafe() const { return mCachedAvailableSpace.Load(EMemoryOrder::Relaxed); }
	/** Its radiation is told while a player is near. */
	void SetSignificant(AQPBuildableConveyorBase* conveyor, bool isSignificant);

private:
	friend FConveyorItemChanges;

	/** Conveyors that items pass as if they were one. */
	struct FStretch
	{
		/** How far its items go in this step. What is too little for the offsets of a long line is left for the next one. */
		float GetWay(float dt, float grid);

		float Speed = 0.f;
		float GapBefore = 0.f;
		float EndsAt = 0.f;
		float WayLeft = 0.f;
		int32 NumItems = 0;
	};
	/** Places in the arrays. */
	struct FItemRange
	{
		int32 First = 0;
		int32 End = 0;
	};

	void PlaceSegments(int32 first, int32 count, EConveyorLineEnd end);
	/** Free places before the first segment, for conveyors to come. */
	void MakeRoomForSegments(int32 count);
	bool HasSegment(int32 segment) const { return segment >= mFirstSegment && mSegments.IsValidIndex(segment); }
	bool HasConveyor(const AQPBuildableConveyorBase* conveyor) const;
	/** Clients must hear of it. */
	void NoteLineChange();
	/** After a change of the line: where it lies now, and room for its items. */
	void MeasureLine();
	void CountItemsOfStretches();
	void ClearItems();
	void TakeItemsIn(float dt);
	void MoveItems(float dt);
	/** Moves some that follow each other. `limit` is how far the next one may go. Answers whether any moved. */
	static bool MoveItems(float* offsets, int32 count, float way, float& limit);
	void AddItem(const FInventoryItem& item, float offset);
	void RemoveItem(int32 index);
	/** Many at once. Offsets are those of the line. */
	void InsertItems(int32 index, TArray<FConveyorBeltItem> items);
	void RemoveItems(int32 index, int32 count);
	FItemRange FindItems(int32 segment) const;

	// What clients hear (QPConveyorChainReplication.cpp).

	/** The last item has just come in at the start, in a step of that length. */
	void NoteCame(float dt);
	/** These have been put onto the line. */
	void NoteInserted(int32 index, int32 count);
	void NoteLeft(int32 numInFront, int32 count = 1);
	/** Whether items wait for each other somewhere ahead of that one, although the line moves. */
	bool IsBehindSlowerConveyor(int32 place) const;
	bool WriteItems(FNetDeltaSerializeInfo& info);
	void WriteAllItems(FArchive& out) const;
	void WriteChanges(FArchive& out, uint32 first) const;

	// And what they do with it.

	void ReadItems(FArchive& in);
	void ReadAllItems(FArchive& in);
	void ReadChanges(FArchive& in);
	/** Answers false when the line is none. */
	bool FollowLine();
	/** It comes at that offset, or waits before it for those in front, and makes up for what it missed. */
	void AddReceivedItem(TSubclassOf<UQPItemDescriptor> itemClass, int32 index, float offset, float missedTime);
	/** Items that have left at the server leave here as they reach the end. Answers how far to move in this step. */
	float FollowServer(float dt);
	/** Some went on to a conveyor that was no longer there at the server. */
	void BringItemsBack();
	/** Some items are late, or too early. As for MoveItems; the step itself follows. */
	void PayTimeDebts(float* offsets, int32 count, float speed, float dt, float limit);
	float GetClientTime(float serverTime) const;
	UFUNCTION()
	void OnRep_Segments(const TArray<FConveyorChainSegment>& previous);

	/** From the output end to the input end. A conveyor keeps its place here; those before mFirstSegment are free. */
	UPROPERTY(ReplicatedUsing = OnRep_Segments)
	TArray<FConveyorChainSegment> mSegments;
	/** Clients find it by themselves: two members may arrive at different times when a message gets lost. */
	int32 mFirstSegment = 0;
	UPROPERTY(Replicated)
	int32 mNumLineChanges = 0;
	TArray<FStretch> mStretches;
	/** From the front to the rear. What lies before the lead has left. See AddReferencedObjects. */
	TArray<FInventoryItem> mItems;
	TArray<float> mOffsets;
	int32 mLeadItemIndex = 0;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnection0;
	/** The offsets of its input and output end. */
	float mLineStart = 0.f;
	float mLineEnd = 0.f;
	/** The distance of two offsets that lie next to each other, where they are farthest apart. */
	float mOffsetGrid = 0.f;
	double mLengthOfBelts = 0.;
	TAtomic<float> mCachedAvailableSpace{0.f};
	/** Nothing can move until an item comes or goes. */
	bool mIsAtRest = false;
	TArray<AQPBuildableConveyorBase*> mSignificantConveyors;

	UPROPERTY(Replicated)
	FConveyorItemChanges mItemChanges;
	/** On the server from the first time that a client is told. */
	UPROPERTY()
	TObjectPtr<AQPConveyorChainSubsystem> mClock;
	/** When clients get all items anew, in its time; 0 for never. */
	float mTellsAllAt = 0.f;

	// Clients.

	int32 mNumLineChangesFollowed = 0;
	/** How many of the first items have left at the server. */
	int32 mNumLeaving = 0;
	/** Seconds that the whole line is behind. */
	float mTimeBehind = 0.f;
	/** The same for each of the last items alone; below 0 it came too early. */
	TArray<float> mTimeDebts;
};

// The sizes differ only in how far away a player may be to be told. With a replication graph, its own table says that.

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
