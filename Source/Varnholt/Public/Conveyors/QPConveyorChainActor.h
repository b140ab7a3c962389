#pragma once

#include "Conveyors/QPConveyorItems.h"
#include "GameFramework/Actor.h"
#include "Templates/Atomic.h"
#include "QPConveyorChainActor.generated.h"

class AQPBuildableConveyorBase;
class UQPFactoryConnectionComponent;

/**
 * Moves the items of a whole line of conveyors.
 *
 * Takes them over from the conveyors and gives them back before the line changes; meanwhile those pass every question on. Offsets count
 * from the input end of the line, and lie in an array of their own: a step touches nothing else. Conveyors of one speed that join
 * without a gap are one stretch, so that a step costs the same however many there are. Once everything stands, it costs nothing.
 *
 * Ticked by one factory worker; everything else is for the game thread unless it says so.
 */
UCLASS(NotPlaceable, Transient)
class VARNHOLT_API AQPConveyorChainActor : public AActor
{
	GENERATED_BODY()
public:
	/** The one at the output end comes first. Their items move here. */
	void BuildChain(const TArray<AQPBuildableConveyorBase*>& conveyors);
	/** Each conveyor gets those that lie on it. */
	void MoveItemsFromChainToBelts();

	int32 GetNumItems() const { return mOffsets.Num() - mLeadItemIndex; }

	// One conveyor's items, from the front to the rear, with offsets as the conveyor has them.

	TArray<FConveyorBeltItem> GetItemsForSegment(int32 segment) const;
	/** Takes one out. */
	void Factory_RemoveItemAt(int32 segment, int32 index);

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
	/** Where a conveyor lies. */
	struct FSegment
	{
		AQPBuildableConveyorBase* Conveyor = nullptr;
		/** Behind the gap that items jump when they come from the one before. */
		float ItemsStartAt = 0.f;
		float EndsAt = 0.f;
	};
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

	void TakeItemsIn(float dt);
	void MoveItems(float dt);
	/** Moves some that follow each other. `limit` is how far the next one may go. Answers whether any moved. */
	static bool MoveItems(float* offsets, int32 count, float way, float& limit);
	void AddItem(const FInventoryItem& item, float offset);
	void RemoveItem(int32 index);
	FItemRange FindItems(int32 segment) const;

	/** From the output end to the input end. */
	TArray<FSegment> mSegments;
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
	/** Nothing can move until an item comes or goes. */
	bool mIsAtRest = false;
	TArray<AQPBuildableConveyorBase*> mSignificantConveyors;
};
