#pragma once

#include "Containers/Array.h"
#include "Math/Transform.h"
#include "Templates/UniquePtr.h"
#include "UObject/WeakObjectPtr.h"

class AActor;
class FPoolInstanceBase;
struct FQPPoolType;

/**
 * What a building knows of one of its items in the pool. The items move about; their handles stay.
 *
 * Buildings hand handles back to the background thread and never look into them. They end with that thread.
 */
struct VARNHOLT_API FPoolHandle
{
public:
	/** Without an actor, the owner stays. */
	void SetHandle(int32 id, const TWeakObjectPtr<AActor>& actor = {});
	/** Free for the next item. */
	void Release();
	bool IsUsed() const { return HandleId != INDEX_NONE; }
	AActor* GetOwner() const { return Owner.Get(); }
	/** The index of the item. */
	int32 GetHandleId() const { return HandleId; }

private:
	int32 HandleId = INDEX_NONE;
	TWeakObjectPtr<AActor> Owner;
};

/**
 * A place where a building would show a light or a mesh of the pool.
 *
 * Belongs to the background thread, and to the game thread's tasks that it waits for.
 */
struct VARNHOLT_API FPoolItem
{
	/** What an item has whose building hides it. */
	static constexpr float Inactive = -1.f;

	FPoolItem(const FQPPoolType& type, const FTransform& transform, FPoolHandle* handle)
		: Transform(transform), Handle(handle), VisualType(&type)
	{
	}

	/** Looks how near the viewer is, unless the item is inactive. */
	void ComputeRelevance(const FVector& view);
	bool IsActive() const { return Relevance >= 0.f; }
	/** The component is free for others. */
	void TryReleaseInstance();

	FTransform Transform;
	/** The squared distance: 0 within the radius, 1 at the end of the range. The lowest are shown first. */
	float Relevance = 0.f;
	/** How far from its place it still counts as being right here. */
	float Radius = 0.f;
	FPoolHandle* Handle;
	/** Who shows it at the moment. */
	FPoolInstanceBase* Instance = nullptr;
	const FQPPoolType* VisualType;
	/** Where distances are taken from; zero stands for the place itself. */
	FVector RelevanceLocation = FVector::ZeroVector;
};

/** An item's index is the id of its handle. */
using FPoolItems = TArray<TUniquePtr<FPoolItem>>;
