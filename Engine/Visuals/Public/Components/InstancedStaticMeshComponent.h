#pragma once

#include "Components/StaticMeshComponent.h"
#include "InstancedStaticMeshComponent.generated.h"

/**
 * Shows a mesh in many places.
 *
 * Indices are exact: adding gives the count before, removing moves the last instance into the gap. Each instance has a body of its
 * own, which appears, moves and goes in the same statement.
 */
UCLASS()
class ENGINE_API UInstancedStaticMeshComponent : public UStaticMeshComponent
{
	GENERATED_BODY()

protected:
	// Bodies (InstancedMeshBodies.cpp in physics): called by whatever changes the instances.

	virtual void OnInstanceAdded(int32 index) {}
	virtual void OnInstanceMoved(int32 index) {}
	/** The last instance takes the index over. */
	virtual void OnInstanceRemoved(int32 index, int32 lastIndex) {}
	virtual void OnInstancesCleared() {}
};
