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
 * Draws the buildings of a world as instances of shared meshes, and leads a hit on an instance back to its owner.
 *
 * One a world, made by the first instance. Traces and overlaps report it as the actor, with component and index. Changes are for the
 * game thread; while it waits, workers may resolve hits and read data without a lock.
 */
UCLASS(NotPlaceable, Transient)
class PROXMESH_API AProxmeshManager : public AActor
{
	GENERATED_BODY()

public:
	explicit AProxmeshManager(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~AProxmeshManager() override;

	/** For tests: worlds that are made from now on have none, and no instances. */
	static bool bIsAbsent;

	/** Null before the first instance, and for a world that ends. */
	static AProxmeshManager* GetInstanceManager(const UObject* worldContext);

	/**
	 * Appends a handle for each mesh of the data, in order. The owner is the building, or the actor that keeps buildings without actors,
	 * which then names their class.
	 */
	static void SetInstancedStatic(UObject* owner, const FTransform& world, UProxmeshDataObject* data,
		TArray<FInstanceHandle*>& outHandles, bool hidden, TSubclassOf<AActor> ownerClass = nullptr);
	/** The same for many buildings of one class at once: all handles of the first, then all of the second. */
	static void SetInstancedStaticInBulk(UObject* owner, TArrayView<const FTransform> worlds, UProxmeshDataObject* data,
		TArray<FInstanceHandle*>& outHandles, bool hidden, TSubclassOf<AActor> ownerClass = nullptr);
	static void SetInstanceFromDataStatic(
		UObject* owner, const FTransform& world, const FInstanceData& data, FInstanceHandle*& outHandle, bool hidden);
	/** The instances go. Array and handles stay as they are, and the handles have no effect from now on. */
	static void RemoveInstances(UObject* worldContext, TArray<FInstanceHandle*>& handles, bool updateNow);

	static void SetCustomPrimitiveDataOnHandle(FInstanceHandle* handle, const TArray<float>& data, bool updateNow);
	static void SetCustomPrimitiveDataOnHandles(
		const TArray<FInstanceHandle*>& handles, const TArray<float>& data, bool updateNow);

	/** True only for a live instance of this manager. */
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

	/** Records never move, and end with the manager. */
	TArray<TUniquePtr<FProxmeshInstance[]>> Blocks;
	int32 NumInLastBlock = 0;
	int32 NumInstances = 0;
	/** One for each distinct set-up, by its hash. */
	TMultiMap<uint32, UProxmeshComponent*> Components;
	/** One of each owner's ring. */
	TMap<const AActor*, FProxmeshInstance*> ByOwner;
};
