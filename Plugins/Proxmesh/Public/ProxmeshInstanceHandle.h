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

	/** Actor to which hits on the instance belong at present. */
	AActor* GetOwner() const;
	void SetOwner(AActor* owner);
	UClass* GetOwnerClass() const;
	/** Index that the owner has assigned. -1 if it has not assigned any. */
	int32 GetOwnerIndex() const;
	void SetOwnerIndex(int32 index);

	/** Null after the instance was removed. */
	UInstancedStaticMeshComponent* GetComponent() const;
	/** Values that the materials read. Empty after the instance was removed. Valid until an instance is added or removed. */
	TArrayView<const float> GetCustomData() const;
	/** World transform. */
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
