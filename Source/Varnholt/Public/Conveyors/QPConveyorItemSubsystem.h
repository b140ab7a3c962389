#pragma once

#include "Common/QPSubsystem.h"
#include "Math/RenderTransform.h"
#include "Templates/SubclassOf.h"
#include "QPConveyorItemSubsystem.generated.h"

class UQPConveyorBeltVisibilityMesh;
class UQPConveyorInstanceMeshBucket;
class UQPItemDescriptor;
class UStaticMesh;

/** Everything needed to draw the items of one class. */
USTRUCT()
struct FConveyorItemRenderEntry
{
	GENERATED_BODY()

	/** Null if items of this class are not drawn. */
	UPROPERTY()
	TObjectPtr<UStaticMesh> Mesh;
	UPROPERTY()
	TArray<TObjectPtr<UQPConveyorInstanceMeshBucket>> Buckets;
	// Transforms of the items in this frame and in the previous one. Empty between ticks.
	TArray<FRenderTransform> Current;
	TArray<FRenderTransform> Previous;
};

/**
 * Draws the items on the conveyors that the local player can see.
 *
 * Items are neither actors nor components. In each frame, worker threads calculate their transforms. A few components for each class of
 * item draw them.
 */
UCLASS()
class VARNHOLT_API AQPConveyorItemSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPConveyorItemSubsystem();

	/** Returns null on dedicated servers, where nothing is drawn. */
	static AQPConveyorItemSubsystem* Get(const UWorld* world);

	static float GetMaxDrawDistance();

	/** Called when a conveyor comes into view. Its items are drawn until it has been out of view for some time. */
	void ReportVisibleBelt(UQPConveyorBeltVisibilityMesh* belt) { mActiveConveyorBelts.Add(belt); }
	/** Returns null until an item of the given class has been drawn. */
	const FConveyorItemRenderEntry* FindEntry(TSubclassOf<UQPItemDescriptor> itemClass) const { return mEntries.Find(itemClass); }

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;

private:
	struct FSeenItem
	{
		TSubclassOf<UQPItemDescriptor> ItemClass;
		FRenderTransform Current;
		FRenderTransform Previous;
	};

	void FollowConsoleVariables();
	UFUNCTION()
	void OnVisualQualityUpdated(FString option);
	/** Returns the active belts within the draw distance. Deactivates belts that have been out of view for some time. */
	TArray<UQPConveyorBeltVisibilityMesh*> FindVisibleBelts(const FVector& viewer);
	void FindItems(UQPConveyorBeltVisibilityMesh* belt, float dt, TArray<FSeenItem>& out_items) const;
	FConveyorItemRenderEntry& FindOrAddEntry(TSubclassOf<UQPItemDescriptor> itemClass);
	void Draw(FConveyorItemRenderEntry& entry);

	/** Item class whose mesh is drawn below each item in a lift. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mLiftHandleItemDesc;
	UPROPERTY()
	TArray<TObjectPtr<UQPConveyorBeltVisibilityMesh>> mActiveConveyorBelts;
	UPROPERTY()
	TMap<TSubclassOf<UQPItemDescriptor>, FConveyorItemRenderEntry> mEntries;
	float mMaxDrawDistance = 0.f;
	/** Distance between the cached transforms along a conveyor, in cm. Depends on the quality setting. */
	float mPlaceDistance = 30.f;
};
