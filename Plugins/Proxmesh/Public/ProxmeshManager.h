#pragma once

#include "GameFramework/Actor.h"
#include "ProxmeshInstanceHandle.h"
#include "ProxmeshManager.generated.h"

class UProxmeshComponent;
class UProxmeshDataObject;
struct FHitResult;
struct FInstanceData;
struct FOverlapResult;
struct FProxmeshInstance;

/**
 * Draws the buildings of a world as instances of shared meshes, and finds the owner of an instance that was hit.
 *
 * There is one per world, created with the first instance. Traces and overlaps report the manager as the actor, with component and
 * instance index. Changes are only allowed on the game thread. While it waits, worker threads may resolve hits and read data without a
 * lock.
 */
UCLASS(NotPlaceable, Transient)
class PROXMESH_API AProxmeshManager : public AActor
{
	GENERATED_BODY()

public:
	explicit AProxmeshManager(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~AProxmeshManager() override;

	/** For tests: if true, new worlds have no manager and no instances. */
	static bool bIsAbsent;

	/** Returns null before the first instance is created, and for a world that is ending. */
	static AProxmeshManager* GetInstanceManager(const UObject* worldContext);

	/**
	 * Appends a handle for each mesh of the data, in order. The owner is the building, or the actor that manages buildings without
	 * actors. In that case, ownerClass is the class of the building.
	 */
	static void SetInstancedStatic(UObject* owner, const FTransform& world, UProxmeshDataObject* data,
		TArray<FInstanceHandle*>& outHandles, bool hidden, TSubclassOf<AActor> ownerClass = nullptr);
	/** Like SetInstancedStatic, but for many buildings of one class. Appends all handles of one building, then those of the next. */
	static void SetInstancedStaticInBulk(UObject* owner, TArrayView<const FTransform> worlds, UProxmeshDataObject* data,
		TArray<FInstanceHandle*>& outHandles, bool hidden, TSubclassOf<AActor> ownerClass = nullptr);
	static void SetInstanceFromDataStatic(
		UObject* owner, const FTransform& world, const FInstanceData& data, FInstanceHandle*& outHandle, bool hidden);
	/** Removes the instances. Array and handles stay unchanged, but the handles no longer have an effect. */
	static void RemoveInstances(UObject* worldContext, TArray<FInstanceHandle*>& handles, bool updateNow);

	static void SetCustomPrimitiveDataOnHandle(FInstanceHandle* handle, const TArray<float>& data, bool updateNow);
	static void SetCustomPrimitiveDataOnHandles(
		const TArray<FInstanceHandle*>& handles, const TArray<float>& data, bool updateNow);

	/** Returns true only for an existing instance of this manager. */
	bool ResolveHit(const FHitResult& hit, FInstanceHandle& outHandle) const;
	bool ResolveOverlap(const FOverlapResult& overlap, FInstanceHandle& outHandle) const;
	AActor* GetOwnerByHandle(const FInstanceHandle& handle) const { return handle.GetOwner(); }

	int32 GetNumInstances() const { return NumInstances; }

protected:
	void PostInitializeComponents() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

private:
	friend class FInstanceHandle;

	static AProxmeshManager* GetOrMake(const UObject* worldContext);
	FInstanceHandle* AddInstance(UObject* owner, const FTransform& world, const FInstanceData& data,
		UProxmeshComponent& component, bool hidden, UClass* ownerClass);
	void RemoveInstance(FProxmeshInstance& instance);
	void SetInstanceOwner(FProxmeshInstance& instance, AActor* owner);
	void JoinOwner(FProxmeshInstance& instance, AActor* owner);
	void LeaveOwner(FProxmeshInstance& instance);
	void OnActorCollisionSwitched(AActor* actor);
	bool Resolve(const UPrimitiveComponent* component, int32 index, FInstanceHandle& outHandle) const;
	UProxmeshComponent& FindComponent(const FInstanceData& data);

	/** Data of all instances, in blocks that never move in memory. Freed with the manager. */
	TArray<TUniquePtr<FProxmeshInstance[]>> Blocks;
	int32 NumInLastBlock = 0;
	int32 NumInstances = 0;
	/** Components by the hash value of their mesh and collision profile. */
	TMultiMap<uint32, UProxmeshComponent*> Components;
	/** One instance of each owner. The others follow in its linked list. */
	TMap<const AActor*, FProxmeshInstance*> ByOwner;
};
