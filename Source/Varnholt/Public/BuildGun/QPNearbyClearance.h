#pragma once

#include "Blueprints/BlueprintProxyBoxes.h"
#include "Containers/Array.h"
#include "UObject/WeakObjectPtr.h"

class AQPBuildable;
class AQPHologram;
class UBoxComponent;
class UQPBuildGunStateBuild;
class UQPConnectionComponent;
class USceneComponent;
class UStaticMeshComponent;

/**
 * Shows where a preview can snap to nearby buildings: at connections, attachment points, clearance boxes and blueprints. The preview's
 * detector boxes find the buildings.
 */
class FQPNearbyClearance
{
public:
	explicit FQPNearbyClearance(UQPBuildGunStateBuild& state) : mState(state) {}

	/** Adds a box of the preview. Buildings that overlap it count as nearby. Adding the same box again has no effect. */
	void AddDetector(UBoxComponent* detector);
	/** Updates the marks on nearby buildings. Called once per frame. */
	void Update(bool isSnappingToGuideLines);
	/** Removes all added meshes and detectors. Called before the preview is replaced. */
	void Clear();

private:
	struct FConnectionMark
	{
		TWeakObjectPtr<UQPConnectionComponent> Connection;
		TWeakObjectPtr<USceneComponent> Mark;
	};
	struct FNearby
	{
		TWeakObjectPtr<AQPBuildable> Buildable;
		TWeakObjectPtr<UStaticMeshComponent> Room;
		TArray<FConnectionMark> Connections;
		TArray<TWeakObjectPtr<USceneComponent>> AttachmentPoints;
	};

	void AddBuildable(AQPBuildable* buildable);
	void Remove(FNearby& nearby);

	UQPBuildGunStateBuild& mState;
	TArray<TWeakObjectPtr<UBoxComponent>> mDetectors;
	TArray<FNearby> mNearby;
	FBlueprintProxyBoxes mBlueprints;
};
