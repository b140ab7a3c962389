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
 * Marks what a preview could snap to among the buildings around it: their free connections, their attachment points, the room that they
 * take, and whole blueprints.
 *
 * Boxes of the preview find what is near. Once a frame the marks are shown or hidden, as the preview needs them.
 */
class FQPNearbyClearance
{
public:
	explicit FQPNearbyClearance(UQPBuildGunStateBuild& state) : mState(state) {}

	/** Only of previews. The same one again changes nothing. */
	void AddDetector(UBoxComponent* detector);
	/** Once a frame. */
	void Update(bool isSnappingToGuideLines);
	/** Before another preview comes. */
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
