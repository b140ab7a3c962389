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

/** Calculates the transforms of the occlusion shapes of buildings. Runs on a background thread. */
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
 * Keeps the rain out of buildings. Represents each building by simple shapes, of which the sky sphere captures a depth image.
 *
 * Spawned by the sky sphere, except on dedicated servers. Includes buildings without an actor. The meshes of the shapes are 100 units long
 * on each axis, and centered.
 */
UCLASS()
class VARNHOLT_API AQPRainOcclusionActor : public AActor
{
	GENERATED_BODY()
public:
	explicit AQPRainOcclusionActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Hides the mesh in the main view and disables its collision, so that it only keeps the rain out. */
	UFUNCTION(BlueprintCallable)
	static void SetupStaticMeshComponentFlags(UStaticMeshComponent* component);

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;

	// Rain occlusion shape of one building

	UFUNCTION()
	void AddShape(AQPBuildable* building);
	UFUNCTION()
	void RemoveShape(AQPBuildable* building);
	/** If false, removes all shapes, so that it rains through every roof. If true, adds the shapes of all existing buildings. */
	UFUNCTION(BlueprintCallable)
	void SetUpdateRainOccluders(bool update);
	bool IsActive() const { return bIsActive; }
	int32 GetNumShapes() const;
	/** Transform of the shape for one component. */
	static FTransform GenerateLocation(const FSimpleComponentInfo& info, EQPRainOcclusionShape shape);

	// Updating many shapes together. The result replaces all existing shapes

	/** Replaces all shapes by those of the buildings around a location. Takes several frames. */
	void ForceUpdateOcclusionShapes(const FVector& location, const float& radius);
	/** Called when an overlap query has finished. Moves the overlaps out of `datum`. */
	void OnTraceCompleted(const FTraceHandle& handle, FOverlapDatum& datum);

private:
	struct FChange
	{
		FSimpleBuildingInfo Building;
		bool IsAdded;
	};

	UInstancedStaticMeshComponent* SetupDefaultOccluderMeshComponent(FName name);
	/** Returns null if the shape has no component. */
	UInstancedStaticMeshComponent* GetComponentFor(EQPRainOcclusionShape shape) const;
	void ForEachKnownBuilding(TFunctionRef<void(const FSimpleBuildingInfo&)> function) const;
	/** Adds or removes the shape of a lightweight building, which has no actor. */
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
	/** Buildings that were added or removed while the shapes were being collected. */
	TArray<FChange> mChangesMeanwhile;
};
