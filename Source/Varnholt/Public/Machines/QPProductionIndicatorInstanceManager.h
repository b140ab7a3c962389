#pragma once

#include "Components/SceneComponent.h"
#include "Machines/QPProductionStatus.h"
#include "QPProductionIndicatorInstanceManager.generated.h"

class UHierarchicalInstancedStaticMeshComponent;
class UStaticMesh;

/** An older form of the lights: one mesh for all, drawn anew for each status. For content that places its lights by itself. */
UCLASS()
class VARNHOLT_API UQPProductionIndicatorInstanceManager : public USceneComponent
{
	GENERATED_BODY()
public:
	/** Names a light. Whoever has it keeps the handle in one place until the light is removed. */
	struct InstanceHandle
	{
		/** Its place among those with its status, now. */
		int32 HandleID = INDEX_NONE;
		EProductionStatus Status = EProductionStatus::IS_NONE;
	};

	/** Once. Before that, no light is added. */
	void SetupInstanceLists(UStaticMesh* mesh);
	/** Relative to this component. */
	void AddInstance(const FTransform& transform, InstanceHandle& handle, EProductionStatus status);
	void RemoveInstance(InstanceHandle& handle);
	/** For a light whose status has changed: it stays where it is otherwise. */
	void MoveInstance(const FTransform& transform, InstanceHandle& handle, EProductionStatus status);
	/** Only what is drawn: the handles stay as they are. */
	void ClearInstances();

	static FVector GetStatusColor(EProductionStatus status);

private:
	/** By status, as are the handles. */
	UPROPERTY()
	TArray<TObjectPtr<UHierarchicalInstancedStaticMeshComponent>> mInstanceComponents;
	/** In the order of the instances. */
	TArray<InstanceHandle*> mHandles[int32(EProductionStatus::IS_MAX)];
};
