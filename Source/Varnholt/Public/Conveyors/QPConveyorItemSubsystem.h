#pragma once

#include "Framework/QPSubsystem.h"
#include "Math/RenderTransform.h"
#include "Templates/SubclassOf.h"
#include "QPConveyorItemSubsystem.generated.h"

class UQPConveyorBeltVisibilityMesh;
class UQPConveyorInstanceMeshBucket;
class UQPItemDescriptor;
class UStaticMesh;

/** What shows the items of one kind. */
USTRUCT()
struct FConveyorItemRenderEntry
{
	GENERATED_BODY()

	/** Null if the settings have none for kinds without a mesh of their own. */
	UPROPERTY()
	TObjectPtr<UStaticMesh> Mesh;
	UPROPERTY()
	TArray<TObjectPtr<UQPConveyorInstanceMeshBucket>> Buckets;
	// Of this frame.
	TArray<FRenderTransform> Current;
	TArray<FRenderTransform> Previous;
};

/**
 * Draws the items on conveyors that the player at this machine can see.
 *
 * Items are neither actors nor components. Conveyors report when they come into sight; in each frame, workers find out where the items
 * of those nearby are, and the places are handed to a few components for each kind of item.
 */
UCLASS()
class VARNHOLT_API AQPConveyorItemSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPConveyorItemSubsystem();

	/** Null where nothing is drawn. */
	static AQPConveyorItemSubsystem* Get(const UWorld* world);

	static float GetMaxDrawDistance();

	/** Its items are drawn until it has been out of sight for a while. */
	void ReportVisibleBelt(UQPConveyorBeltVisibilityMesh* belt) { mActiveConveyorBelts.Add(belt); }
	/** Null while none has been seen. */
	const FConveyorItemRenderEntry* FindEntry(TSubclassOf<UQPItemDescriptor> itemClass) const { return mEntries.Find(itemClass); }

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;

private:
	/** An item that is in sight. */
	struct FSeenItem
	{
		TSubclassOf<UQPItemDescriptor> ItemClass;
		FRenderTransform Current;
		FRenderTransform Previous;
	};

	void FollowConsoleVariables();
	UFUNCTION()
	void OnVisualQualityUpdated(FString option);
	/** Those that are near enough. */
	TArray<UQPConveyorBeltVisibilityMesh*> FindVisibleBelts(const FVector& viewer);
	void FindItems(UQPConveyorBeltVisibilityMesh* belt, float dt, TArray<FSeenItem>& out_items) const;
	FConveyorItemRenderEntry& FindOrAddEntry(TSubclassOf<UQPItemDescriptor> itemClass);
	void Draw(FConveyorItemRenderEntry& entry);

	/** Its mesh is drawn below each item in a lift. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mLiftHandleItemDesc;
	UPROPERTY()
	TArray<TObjectPtr<UQPConveyorBeltVisibilityMesh>> mActiveConveyorBelts;
	UPROPERTY()
	TMap<TSubclassOf<UQPItemDescriptor>, FConveyorItemRenderEntry> mEntries;
	float mMaxDrawDistance = 0.f;
	/** Between the places along a conveyor that are known exactly. */
	float mPlaceDistance = 30.f;
};
