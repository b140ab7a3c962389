#pragma once

#include "Containers/Array.h"
#include "Engine/EngineTypes.h"
#include "UObject/NameTypes.h"

class AActor;
class UPrimitiveComponent;

enum class EQueryMobilityType
{
	Any,
	/** The query finds only bodies that cannot move. */
	Static,
	Dynamic,
};

/** Settings of a query, and objects that it ignores. By default, it tests the simple shapes of all bodies. */
struct ENGINE_API FCollisionQueryParams
{
	static const FCollisionQueryParams DefaultQueryParam;

	FCollisionQueryParams() = default;
	explicit FCollisionQueryParams(FName traceTag, bool traceComplex = false, const AActor* ignoredActor = nullptr)
		: TraceTag(traceTag), bTraceComplex(traceComplex)
	{
		AddIgnoredActor(ignoredActor);
	}

	/** Ignores all components of the actor. The actor may be null. */
	void AddIgnoredActor(const AActor* actor)
	{
		if (actor)
		{
			IgnoredActors.Add(actor);
		}
	}
	template <typename Range>
	void AddIgnoredActors(const Range& actors)
	{
		for (const auto& actor : actors)
		{
			AddIgnoredActor(ToPointer(actor));
		}
	}
	void AddIgnoredComponent(const UPrimitiveComponent* component)
	{
		if (component)
		{
			IgnoredComponents.Add(component);
		}
	}
	template <typename Range>
	void AddIgnoredComponents(const Range& components)
	{
		for (const auto& component : components)
		{
			AddIgnoredComponent(ToPointer(component));
		}
	}

	// These pointers are only compared and never dereferenced, so their objects may already be destroyed.
	using FIgnoredActors = TArray<const AActor*, TInlineAllocator<4>>;
	using FIgnoredComponents = TArray<const UPrimitiveComponent*, TInlineAllocator<4>>;
	const FIgnoredActors& GetIgnoredActors() const { return IgnoredActors; }
	const FIgnoredComponents& GetIgnoredComponents() const { return IgnoredComponents; }

	/** Name of the query for debugging. */
	FName TraceTag;
	FName OwnerTag;
	bool bTraceComplex = false;
	/** True if the query also finds bodies that overlap the shape at the start of its path. */
	bool bFindInitialOverlaps = true;
	bool bReturnPhysicalMaterial = false;
	/** True if multi queries leave out blocking hits. bIgnoreTouches does the same for overlaps. */
	bool bIgnoreBlocks = false;
	bool bIgnoreTouches = false;
	EQueryMobilityType MobilityType = EQueryMobilityType::Any;

private:
	/** Converts a plain or weak pointer to a plain pointer, so that lists of both can be passed. */
	template <typename T>
	static auto* ToPointer(const T& reference)
	{
		if constexpr (std::is_pointer_v<T>)
		{
			return reference;
		}
		else
		{
			return reference.Get();
		}
	}

	FIgnoredActors IgnoredActors;
	FIgnoredComponents IgnoredComponents;
};

/** Settings for collision queries that use the shape of a component. */
struct ENGINE_API FComponentQueryParams : FCollisionQueryParams
{
	static const FComponentQueryParams DefaultComponentQueryParams;

	using FCollisionQueryParams::FCollisionQueryParams;
};

/** A query's response to each object type. The weaker response of query and body applies. Ignore is the weakest, block the strongest. */
struct ENGINE_API FCollisionResponseParams
{
	static const FCollisionResponseParams DefaultResponseParam;

	FCollisionResponseParams(ECollisionResponse all = ECR_Block) : CollisionResponse(all) {}
	FCollisionResponseParams(const FCollisionResponseContainer& responses) : CollisionResponse(responses) {}

	FCollisionResponseContainer CollisionResponse;
};

/** Object types that a query searches for. Without any type, the query uses the WorldStatic channel. */
struct ENGINE_API FCollisionObjectQueryParams
{
	static const FCollisionObjectQueryParams DefaultObjectQueryParam;

	enum InitType
	{
		AllObjects,
		AllStaticObjects,
		/** All object types that the project does not mark as static. */
		AllDynamicObjects,
	};

	FCollisionObjectQueryParams() = default;
	FCollisionObjectQueryParams(InitType type);
	explicit FCollisionObjectQueryParams(ECollisionChannel channel) { AddObjectTypesToQuery(channel); }
	/** Creates parameters from a bit mask with one bit for each object type. */
	explicit FCollisionObjectQueryParams(int32 objectTypes) : ObjectTypesToQuery(uint32(objectTypes)) {}

	void AddObjectTypesToQuery(ECollisionChannel channel) { ObjectTypesToQuery |= 1u << channel; }
	uint32 GetQueryBitfield() const { return ObjectTypesToQuery; }
	bool IsValid() const { return ObjectTypesToQuery != 0; }

private:
	uint32 ObjectTypesToQuery = 0;
};
