#pragma once

#include "CoreMinimal.h"

class AActor;
class UClass;
class UInstancedStaticMeshComponent;
struct FProxmeshInstance;

/**
 * Names one instance of a building's mesh for as long as the world lives.
 *
 * Copies are equal to the original. When the instance is gone the handle stays what it was, compares as before, and does nothing.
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

	/** Whom hits on the instance lead to, now. */
	AActor* GetOwner() const;
	void SetOwner(AActor* owner);
	UClass* GetOwnerClass() const;
	/** Whatever number the owner has for what the instance belongs to; -1 until it says so. */
	int32 GetOwnerIndex() const;
	void SetOwnerIndex(int32 index);

	/** Null once the instance is gone. */
	UInstancedStaticMeshComponent* GetComponent() const;
	/** What its materials read, as many as the mesh declares; empty once the instance is gone. Holds until an instance comes or goes. */
	TArrayView<const float> GetCustomData() const;
	/** In the world. */
	FTransform GetTransform() const;
	void SetScale(const FVector& scale);
	bool IsLive() const;

private:
	friend class AProxmeshManager;
	friend struct FProxmeshInstance;

	explicit FInstanceHandle(FProxmeshInstance* instance) : Instance(instance) {}

	FProxmeshInstance* Instance = nullptr;
};

/** A building's handles, in the order of its meshes. */
struct FInstanceHandleArray
{
	TArray<FInstanceHandle*> Handles;
};
