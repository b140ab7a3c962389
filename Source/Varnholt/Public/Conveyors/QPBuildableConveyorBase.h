#pragma once

#include "Buildables/QPBuildable.h"
#include "Conveyors/QPConveyorItems.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "QPBuildableConveyorBase.generated.h"

class AQPConveyorChainActor;
class AQPRadioactivitySubsystem;
class UQPOutlineComponent;
enum class EOutlineColor : uint8;
class UQPConveyorBeltVisibilityMesh;
class UQPFactoryConnectionComponent;

/**
 * Base class of belts and lifts. Moves items from its input end to its output end.
 *
 * Items keep a minimum distance and queue up while the first one cannot leave.
 *
 * Conveyors that are joined end to end form a line. They share a chain (AQPConveyorChainActor), which moves their items. A conveyor gives
 * its items to the chain in the first factory tick after joining a line, and gets them back when it leaves. Functions such as GetItems work
 * in both cases.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableConveyorBase : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	/** Minimum distance between neighboring items, in cm. */
	static constexpr float ITEM_SPACING = 120.f;

	AQPBuildableConveyorBase();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Serialize(FArchive& archive) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;

	/** Conveyors may cross the wilderness, so they do not turn an area into a base. */
	bool ShouldBeConsideredForBase_Implementation() override { return false; }
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;

	// Connections, speed and shape

	UQPFactoryConnectionComponent* GetConnection0() const { return mConnection0; }
	UQPFactoryConnectionComponent* GetConnection1() const { return mConnection1; }
	/** Speed in cm per second. */
	float GetSpeed() const { return mSpeed; }
	/** Length of the path that items take, in cm. */
	float GetLength() const { return mLength; }
	bool GetIsConveyorLift() const { return mIsConveyorLift; }
	/** Distance to the previous conveyor's output, in cm. Only lifts can have a gap. 0 if nothing is connected. */
	float GetDistanceToPreviousConveyor() const;
	virtual float FindOffsetClosestToLocation(const FVector& location) const { return 0.f; }
	/** In world space. */
	virtual void GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const {}

	// Items of the conveyor, ordered from its output end to its input end. Game thread.

	TArray<FConveyorBeltItem> GetItems() const;
	/** Server: removes the item at an index of GetItems. */
	void Factory_RemoveItemAt(int32 index);
	/** TakeItems removes and returns all items. SetItems replaces them. Their offsets must not exceed the conveyor's length. */
	TArray<FConveyorBeltItem> TakeItems();
	void SetItems(TArray<FConveyorBeltItem> items);
	/** Returns the index in GetItems of the item nearest to a location, or -1 if no item is close enough. */
	int32 FindItemClosestToLocation(const FVector& location) const;

	// Picking up items by hand, which works on belts but not on lifts (QPBuildableConveyorUse.cpp)

	bool IsUseable_Implementation() const override { return true; }
	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override {}
	/** Empty, because UpdateUseState outlines the item under the crosshair instead of the conveyor. */
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override {}
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	/** Server: gives the player an item of this class, which the client has seen at `offset`. */
	void OnUseServerRepInput(AQPCharacterPlayer* player, float offset, TSubclassOf<UQPItemDescriptor> itemClass);

	// Factory functions. In a line of conveyors, only the last conveyor gives items to other buildings.

	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;
	uint8 MaxNumGrab(float delta) const override;
	uint8 EstimatedMaxNumGrab_Threadsafe(float delta) const override;
	void OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection) override;

	// Line to which the conveyor belongs (QPConveyorLines.h)

	/** Index of the line that this conveyor belongs to; INDEX_NONE if there is none. */
	int32 GetConveyorBucketID() const { return mConveyorBucketID; }
	void SetConveyorBucketID(int32 id) { mConveyorBucketID = id; }
	/** Null until the first factory step after the conveyor has joined a line. */
	AQPConveyorChainActor* GetConveyorChainActor() const { return mConveyorChainActor; }

	// Called by the chain only

	int32 GetChainSegmentIndex() const { return mChainSegmentIndex; }
	TArray<FConveyorBeltItem> JoinChain(AQPConveyorChainActor* chain, int32 segment);
	void LeaveChain(TArray<FConveyorBeltItem> items);
	/** Reports the radiation of the items. Called on the worker thread that ticks the chain. */
	void UpdateRadioactivity(AQPRadioactivitySubsystem* radioactivity);

	// Significance: whether a player is near

	void GainedSignificance_Implementation() override { SetSignificant(true); }
	void LostSignificance_Implementation() override { SetSignificant(false); }
	float GetSignificanceRange() override { return 2000.f + mLength / 2; }
	UFUNCTION(BlueprintPure)
	bool GetIsSignificant() const { return mIsSignificant; }
	float GetLastRenderTime() const override;
	void UpdateDrawDistance();

protected:
	void GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const override;
	/** Called by subclasses before they call BeginPlay of this class. */
	void SetLength(float length) { mLength = length; }
	/** Creates the boxes that other buildings must not overlap. Called once, possibly before BeginPlay. */
	virtual void GenerateCachedClearanceData(TArray<FQPClearanceData>& out_data) const {}
	/** Returns the location at `offset` cm from the input end, relative to the root component. Thread-safe. */
	virtual FVector GetLocalLocationAtOffset(float offset) const { return FVector::ZeroVector; }

	/** Speed of the items, and of characters that stand on a belt, in cm per second. */
	UPROPERTY(EditDefaultsOnly)
	float mSpeed = 0.f;
	/** Input end. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPFactoryConnectionComponent> mConnection0;
	/** Output end. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPFactoryConnectionComponent> mConnection1;
	bool mIsConveyorLift = false;

private:
	/** Corrects invalid offsets of items from damaged saves. Otherwise, an item that never reaches the end would block the whole line. */
	void RepairOffsets();
	void SetSignificant(bool isSignificant);
	void OutlineItem(UQPOutlineComponent& outline, const FConveyorBeltItem& item, EOutlineColor color);
	void PlayPickupFX(float offset) const;

	/** Empty while a chain holds the items. */
	UPROPERTY()
	TArray<FConveyorBeltItem> mItems;
	UPROPERTY()
	TObjectPtr<AQPConveyorChainActor> mConveyorChainActor;
	int32 mChainSegmentIndex = INDEX_NONE;
	float mLength = 0.f;
	bool mIsSignificant = false;
	/** Null on dedicated servers, which draw nothing. */
	UPROPERTY(Transient)
	TObjectPtr<UQPConveyorBeltVisibilityMesh> mVisibilityMeshComponent;

	int32 mConveyorBucketID = INDEX_NONE;
	mutable TArray<FQPClearanceData> mCachedClearanceData;
};
