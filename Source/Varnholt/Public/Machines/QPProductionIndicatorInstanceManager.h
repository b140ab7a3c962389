#pragma once

#include "Components/SceneComponent.h"
#include "Machines/QPProductionStatus.h"
#include "QPProductionIndicatorInstanceManager.generated.h"

class UHierarchicalInstancedStaticMeshComponent;
class UStaticMesh;

/**
 * Older status lights, for Blueprint classes that place the lights themselves. All lights use the same mesh, with one instanced component
 * for each status.
 */
UCLASS()
class VARNHOLT_API UQPProductionIndicatorInstanceManager : public USceneComponent
{
	GENERATED_BODY()
public:
	/** Identifies an indicator light. Must not move in memory until the light is removed. */
	struct InstanceHandle
	{
		/** Current index among the lights with the same status. */
		int32 HandleID = INDEX_NONE;
		EProductionStatus Status = EProductionStatus::IS_NONE;
	};

	/** Has to be called once, before any light is added. */
	void SetupInstanceLists(UStaticMesh* mesh);
	/** The transform is relative to this component. */
	void AddInstance(const FTransform& transform, InstanceHandle& handle, EProductionStatus status);
	void RemoveInstance(InstanceHandle& handle);
	/** Changes the status of a light. If the status is the same as before, does nothing. */
	void MoveInstance(const FTransform& transform, InstanceHandle& handle, EProductionStatus status);
	/** Removes the meshes of all lights. Does not reset the handles. */
	void ClearInstances();

	static FVector GetStatusColor(EProductionStatus status);

private:
	/** One component for each status. */
	UPROPERTY()
	TArray<TObjectPtr<UHierarchicalInstancedStaticMeshComponent>> mInstanceComponents;
	/** Handles of the lights: one array for each status, in the same order as the instances in mInstanceComponents. */
	TArray<InstanceHandle*> mHandles[int32(EProductionStatus::IS_MAX)];
};
