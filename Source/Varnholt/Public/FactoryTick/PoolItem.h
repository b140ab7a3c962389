#pragma once

#include "Containers/Array.h"
#include "Math/Transform.h"
#include "Templates/UniquePtr.h"
#include "UObject/WeakObjectPtr.h"

class AActor;
class FPoolInstanceBase;
struct FQPPoolType;

/**
 * A building's reference to one of its items in the pool. The index of an item may change, but its handle stays the same.
 *
 * Buildings never read handles. They only pass them to the functions of the background thread, which owns the handles and destroys them
 * when it ends.
 */
struct VARNHOLT_API FPoolHandle
{
public:
	/** Sets the index of the pool item. Also sets the owner if `actor` is not null. */
	void SetHandle(int32 id, const TWeakObjectPtr<AActor>& actor = {});
	/** Clears index and owner, so that another item can use the handle. */
	void Release();
	bool IsUsed() const { return HandleId != INDEX_NONE; }
	AActor* GetOwner() const { return Owner.Get(); }
	/** Index of the item in the pool (see FPoolItems). */
	int32 GetHandleId() const { return HandleId; }

private:
	int32 HandleId = INDEX_NONE;
	TWeakObjectPtr<AActor> Owner;
};

/**
 * A location where a building can show a pooled light or mesh.
 *
 * Belongs to the background thread. The game thread may only use it while the background thread waits.
 */
struct VARNHOLT_API FPoolItem
{
	/** Relevance of items that are turned off. */
	static constexpr float Inactive = -1.f;

	FPoolItem(const FQPPoolType& type, const FTransform& transform, FPoolHandle* handle)
		: Transform(transform), Handle(handle), VisualType(&type)
	{
	}

	/** Calculates the relevance from the distance to the viewer. Inactive items stay inactive. */
	void ComputeRelevance(const FVector& view);
	bool IsActive() const { return Relevance >= 0.f; }
	/** Releases the component that shows this item, so that other items can use the component. Does nothing if there is none. */
	void TryReleaseInstance();

	FTransform Transform;
	/** Squared distance to the viewer, divided by the squared range. Lower values are shown first, values above 1 never. */
	float Relevance = 0.f;
	/** Radius around the item, in cm. A viewer within this radius counts as being at the item. */
	float Radius = 0.f;
	FPoolHandle* Handle;
	/** Component that shows the item, or null. */
	FPoolInstanceBase* Instance = nullptr;
	const FQPPoolType* VisualType;
	/** Location from which the distance to the viewer is measured. If zero, the location of the item is used. */
	FVector RelevanceLocation = FVector::ZeroVector;
};

/** Items of the pool. The index of an item is the ID that its handle stores. */
using FPoolItems = TArray<TUniquePtr<FPoolItem>>;
