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
 * A belt or lift: moves items from its input end to its output end.
 *
 * Items keep their distance, and wait for each other when the first cannot leave. They are moved by the chain of the line that the
 * conveyor belongs to. It has the items from the next step on and gives them back when the conveyor leaves the line: whoever asks the
 * conveyor need not care.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableConveyorBase : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	/** Between neighbouring items, and the room that one needs to come in. */
	static constexpr float ITEM_SPACING = 120.f;

	AQPBuildableConveyorBase();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Serialize(FArchive& archive) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;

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
	/** The gap that items jump when they come in; 0 without anybody there. */
	float GetDistanceToPreviousConveyor() const;
	virtual float FindOffsetClosestToLocation(const FVector& location) const { return 0.f; }
	/** In the world. */
	virtual void GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const {}

	// Its items. From the front, which leaves first, to the rear. Game thread.

	TArray<FConveyorBeltItem> GetItems() const;
	/** Server: takes one out, wherever it lies. */
	void Factory_RemoveItemAt(int32 index);
	/** Gives all its items away, or takes over those of another, which fit its length. */
	TArray<FConveyorBeltItem> TakeItems();
	void SetItems(TArray<FConveyorBeltItem> items);
	/** The place in the list of the one nearest to where somebody points; -1 when none is within reach. */
	int32 FindItemClosestToLocation(const FVector& location) const;

	// Players take items by hand, but none from lifts (QPBuildableConveyorUse.cpp).

	bool IsUseable_Implementation() const override { return true; }
	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override {}
	/** The item has the outline. */
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override {}
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	/** Server: the player has seen an item of that kind at that offset, a moment ago. */
	void OnUseServerRepInput(AQPCharacterPlayer* player, float offset, TSubclassOf<UQPItemDescriptor> itemClass);

	// The factory. What leaves the line leaves it by its last conveyor.

	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;
	uint8 MaxNumGrab(float delta) const override;
	uint8 EstimatedMaxNumGrab_Threadsafe(float delta) const override;
	void OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection) override;

	// Its place in a line: see QPConveyorLines.h.

	/** The line that this conveyor belongs to; INDEX_NONE while it belongs to none. */
	int32 GetConveyorBucketID() const { return mConveyorBucketID; }
	void SetConveyorBucketID(int32 id) { mConveyorBucketID = id; }
	/** What moves its items. Null until the next step where it has only just come to its line. */
	AQPConveyorChainActor* GetConveyorChainActor() const { return mConveyorChainActor; }

	// Only the chain calls these.

	int32 GetChainSegmentIndex() const { return mChainSegmentIndex; }
	TArray<FConveyorBeltItem> JoinChain(AQPConveyorChainActor* chain, int32 segment);
	void LeaveChain(TArray<FConveyorBeltItem> items);
	/** Tells what its items radiate. On the chain's worker. */
	void UpdateRadioactivity(AQPRadioactivitySubsystem* radioactivity);

	// Players near it.

	void GainedSignificance_Implementation() override { SetSignificant(true); }
	void LostSignificance_Implementation() override { SetSignificant(false); }
	float GetSignificanceRange() override { return 2000.f + mLength / 2; }
	UFUNCTION(BlueprintPure)
	bool GetIsSignificant() const { return mIsSignificant; }
	float GetLastRenderTime() const override;
	/** How far away its items are drawn. */
	void UpdateDrawDistance();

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

private:
	/** A save may be damaged, and an item that never arrives would block the whole line. */
	void RepairOffsets();
	void SetSignificant(bool isSignificant);
	void OutlineItem(UQPOutlineComponent& outline, const FConveyorBeltItem& item, EOutlineColor color);
	/** Somebody takes an item there. */
	void PlayPickupFX(float offset) const;

	/** While no chain has them. */
	UPROPERTY()
	TArray<FConveyorBeltItem> mItems;
	UPROPERTY()
	TObjectPtr<AQPConveyorChainActor> mConveyorChainActor;
	int32 mChainSegmentIndex = INDEX_NONE;
	float mLength = 0.f;
	bool mIsSignificant = false;
	/** Only where there is a picture. */
	UPROPERTY(Transient)
	TObjectPtr<UQPConveyorBeltVisibilityMesh> mVisibilityMeshComponent;

	int32 mConveyorBucketID = INDEX_NONE;
	mutable TArray<FQPClearanceData> mCachedClearanceData;
};
