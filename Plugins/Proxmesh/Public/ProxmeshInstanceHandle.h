#pragma once

#include "CoreMinimal.h"

class AActor;
class UClass;
class UInstancedStaticMeshComponent;
struct FProxmeshInstance;

/**
 * Identifies one instance of a building's mesh, as long as the world exists.
 *
 * Copies are equal to the original. After the instance was removed, the handle can still be compared, but its functions have no effect.
 */
class PROXMESH_API FInstanceHandle
{
public:
	FInstanceHandle() = default;

	bool operator==(const FInstanceHandle& other) const { return Instance == other.Instance; }

	/** Hidden instances still collide. */
	void HideInstance(bool updateNow);
	void UnHideInstance(bool updateNow);
	bool IsHidden() const;

	/** Returns the actor that is reported as the owner when the instance is hit. */
	AActor* GetOwner() const;
	void SetOwner(AActor* owner);
	UClass* GetOwnerClass() const;
	/** Returns the index that the owner has assigned, or -1 if it has not assigned any. */
	int32 GetOwnerIndex() const;
	void SetOwnerIndex(int32 index);

	/** Returns null after the instance was removed. */
	UInstancedStaticMeshComponent* GetComponent() const;
	/**
	 * Returns the values that the materials read. Empty after the instance was removed. The view is valid until an instance is added or
	 * removed.
	 */
	TArrayView<const float> GetCustomData() const;
	/** Returns the world transform. */
	FTransform GetTransform() const;
	void SetScale(const FVector& scale);
	bool IsLive() const;

private:
	friend class AProxmeshManager;
	friend struct FProxmeshInstance;

	explicit FInstanceHandle(FProxmeshInstance* instance) : Instance(instance) {}

	FProxmeshInstance* Instance = nullptr;
};

/** Handles of a building, in the order of its meshes. */
struct FInstanceHandleArray
{
	TArray<FInstanceHandle*> Handles;
};
