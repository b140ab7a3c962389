#pragma once

#include "Async/AsyncWork.h"
#include "Environment/QPRainOcclusion.h"
#include "GameFramework/Actor.h"
#include "Templates/UniquePtr.h"
#include "WorldCollision.h"
#include "QPRainOcclusionActor.generated.h"

class AQPBuildable;
class UInstancedStaticMeshComponent;
class UStaticMeshComponent;
struct FLightweightBuildableID;

/** Puts simple shapes in the places of buildings, on a background thread. */
class FRainOcclusionCollectTask : public FNonAbandonableTask
{
public:
	explicit FRainOcclusionCollectTask(TArray<FSimpleBuildingInfo> buildings) : mBuildings(MoveTemp(buildings)) {}
	void DoWork();

	TArray<FTransform> BoxTransforms;
	TArray<FTransform> TriangleTransforms;
	TArray<FTransform> RampTransforms;

private:
	TArray<FSimpleBuildingInfo> mBuildings;
};

/**
 * Keeps the rain out of buildings: simple shapes in their places, which the sky draws from above.
 *
 * Each machine has one, made by the sky. It follows every building that comes and goes, those without an actor too. Its shapes are 100
 * units large along each axis, around their middle.
 */
UCLASS()
class VARNHOLT_API AQPRainOcclusionActor : public AActor
{
	GENERATED_BODY()
public:
	explicit AQPRainOcclusionActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Makes a mesh keep the rain off without being seen otherwise, or touched. */
	UFUNCTION(BlueprintCallable)
	static void SetupStaticMeshComponentFlags(UStaticMeshComponent* component);

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;

	// Each building by itself.

	UFUNCTION()
	void AddShape(AQPBuildable* building);
	UFUNCTION()
	void RemoveShape(AQPBuildable* building);
	/** Off: it rains through every roof. On: through none, whenever it was built. */
	UFUNCTION(BlueprintCallable)
	void SetUpdateRainOccluders(bool update);
	bool IsActive() const { return bIsActive; }
	int32 GetNumShapes() const;
	/** Where the shape of one piece stands. */
	static FTransform GenerateLocation(const FSimpleComponentInfo& info, EQPRainOcclusionShape shape);

	// Many at once. What is found takes the place of all shapes that there are.

	/** Forgets all buildings but those around a place. It takes some frames. */
	void ForceUpdateOcclusionShapes(const FVector& location, const float& radius);
	/** Takes the overlaps out of the answer. */
	void OnTraceCompleted(const FTraceHandle& handle, FOverlapDatum& datum);

private:
	struct FChange
	{
		FSimpleBuildingInfo Building;
		bool IsAdded;
	};

	UInstancedStaticMeshComponent* SetupDefaultOccluderMeshComponent(FName name);
	/** Null for a shape that has none. */
	UInstancedStaticMeshComponent* GetComponentFor(EQPRainOcclusionShape shape) const;
	void ForEachKnownBuilding(TFunctionRef<void(const FSimpleBuildingInfo&)> function) const;
	/** Of a building without an actor. */
	void ChangeRecord(const FLightweightBuildableID& id, bool isAdded);
	void Change(bool isAdded, TFunctionRef<FSimpleBuildingInfo()> describe);
	void Add(const FSimpleBuildingInfo& building);
	void Remove(const FSimpleBuildingInfo& building);
	void ClearShapes();
	bool IsCollecting() const { return !mTracedOverlaps.IsEmpty() || mCollectTask; }
	void ResolveTracedEntries();
	void ApplyCollected();
	void StopCollecting();

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UInstancedStaticMeshComponent> mBoxShapedOccluder;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UInstancedStaticMeshComponent> mRampShapeOccluder;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UInstancedStaticMeshComponent> mTriangleShapeOccluder;
	UPROPERTY(EditAnywhere)
	int32 mNumEntriesToHandlePerFrame = 200;
	UPROPERTY(EditAnywhere)
	bool bIsActive = false;

	FOverlapDelegate mTraceDelegate;
	TArray<FOverlapResult> mTracedOverlaps;
	int32 mNumResolvedOverlaps = 0;
	TArray<FSimpleBuildingInfo> mPendingBuildingInfos;
	TUniquePtr<FAsyncTask<FRainOcclusionCollectTask>> mCollectTask;
	/** What was built and taken down while many were collected. */
	TArray<FChange> mChangesMeanwhile;
};
