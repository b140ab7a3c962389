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
 * Buildings only pass handles back to the background thread and never read them. The handles are destroyed with that thread.
 */
struct VARNHOLT_API FPoolHandle
{
public:
	/** Sets the index of the item and the building that owns it. If no actor is passed, the owner stays the same. */
	void SetHandle(int32 id, const TWeakObjectPtr<AActor>& actor = {});
	/** Frees the handle for another item. */
	void Release();
	bool IsUsed() const { return HandleId != INDEX_NONE; }
	AActor* GetOwner() const { return Owner.Get(); }
	/** Index of the item. */
	int32 GetHandleId() const { return HandleId; }

private:
	int32 HandleId = INDEX_NONE;
	TWeakObjectPtr<AActor> Owner;
};

/**
 * A place where a building wants to show a pooled light or mesh.
 *
 * Belongs to the background thread. Tasks of the game thread may use it while that thread waits for them.
 */
struct VARNHOLT_API FPoolItem
{
	/** Relevance of items that their building has hidden. */
	static constexpr float Inactive = -1.f;

	FPoolItem(const FQPPoolType& type, const FTransform& transform, FPoolHandle* handle)
		: Transform(transform), Handle(handle), VisualType(&type)
	{
	}

	/** Calculates the relevance from the distance to the viewer. Inactive items stay inactive. */
	void ComputeRelevance(const FVector& view);
	bool IsActive() const { return Relevance >= 0.f; }
	/** Releases the component for other items. */
	void TryReleaseInstance();

	FTransform Transform;
	/** Based on the squared distance: 0 within the radius, 1 at the end of the range. Items with the lowest values are shown first. */
	float Relevance = 0.f;
	/** Distance within which a viewer counts as being at the item. */
	float Radius = 0.f;
	FPoolHandle* Handle;
	/** Component that shows the item, or null. */
	FPoolInstanceBase* Instance = nullptr;
	const FQPPoolType* VisualType;
	/** Location for measuring distances. If it is zero, the item's own location is used. */
	FVector RelevanceLocation = FVector::ZeroVector;
};

/** The index of an item is the ID of its handle. */
using FPoolItems = TArray<TUniquePtr<FPoolItem>>;
