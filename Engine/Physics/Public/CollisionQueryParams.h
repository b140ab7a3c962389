#pragma once

#include "Containers/Array.h"
#include "Engine/EngineTypes.h"
#include "UObject/NameTypes.h"

class AActor;
class UPrimitiveComponent;

enum class EQueryMobilityType
{
	Any,
	/** Only what is not movable. */
	Static,
	Dynamic,
};

/** How a query looks, and what it leaves out. By default it finds everything, in simple collision. */
struct ENGINE_API FCollisionQueryParams
{
	static const FCollisionQueryParams DefaultQueryParam;

	FCollisionQueryParams() = default;
	explicit FCollisionQueryParams(FName traceTag, bool traceComplex = false, const AActor* ignoredActor = nullptr)
		: TraceTag(traceTag), bTraceComplex(traceComplex)
	{
		AddIgnoredActor(ignoredActor);
	}

	/** Leaves out all components of the actor. Null is harmless. */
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

	// These are compared by address and never looked into, so they may have died since.
	using FIgnoredActors = TArray<const AActor*, TInlineAllocator<4>>;
	using FIgnoredComponents = TArray<const UPrimitiveComponent*, TInlineAllocator<4>>;
	const FIgnoredActors& GetIgnoredActors() const { return IgnoredActors; }
	const FIgnoredComponents& GetIgnoredComponents() const { return IgnoredComponents; }

	/** Names the query for whoever debugs it. */
	FName TraceTag;
	FName OwnerTag;
	bool bTraceComplex = false;
	/** Whether bodies count in which the query begins. */
	bool bFindInitialOverlaps = true;
	bool bReturnPhysicalMaterial = false;
	/** Whether blocking, or only overlapping, hits are left out of multi queries. */
	bool bIgnoreBlocks = false;
	bool bIgnoreTouches = false;
	EQueryMobilityType MobilityType = EQueryMobilityType::Any;

private:
	/** Lists may hold weak references, too. */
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

/** What a component's own shape is tested with. */
struct ENGINE_API FComponentQueryParams : FCollisionQueryParams
{
	static const FComponentQueryParams DefaultComponentQueryParams;

	using FCollisionQueryParams::FCollisionQueryParams;
};

/** How a channel query itself answers each object type: the weaker of this and the body's answer counts. */
struct ENGINE_API FCollisionResponseParams
{
	static const FCollisionResponseParams DefaultResponseParam;

	FCollisionResponseParams(ECollisionResponse all = ECR_Block) : CollisionResponse(all) {}
	FCollisionResponseParams(const FCollisionResponseContainer& responses) : CollisionResponse(responses) {}

	FCollisionResponseContainer CollisionResponse;
};

/**
 * The object types that a query looks for, whatever the bodies answer.
 *
 * Without any type it does not look for all of them: then it meets bodies as a trace of the static world does, so that
 * solid ones end it and others are reported on the way.
 */
struct ENGINE_API FCollisionObjectQueryParams
{
	static const FCollisionObjectQueryParams DefaultObjectQueryParam;

	enum InitType
	{
		AllObjects,
		AllStaticObjects,
		/** All that the project does not count as static. */
		AllDynamicObjects,
	};

	FCollisionObjectQueryParams() = default;
	FCollisionObjectQueryParams(InitType type);
	explicit FCollisionObjectQueryParams(ECollisionChannel channel) { AddObjectTypesToQuery(channel); }
	/** A bit for each type. */
	explicit FCollisionObjectQueryParams(int32 objectTypes) : ObjectTypesToQuery(uint32(objectTypes)) {}

	void AddObjectTypesToQuery(ECollisionChannel channel) { ObjectTypesToQuery |= 1u << channel; }
	uint32 GetQueryBitfield() const { return ObjectTypesToQuery; }
	bool IsValid() const { return ObjectTypesToQuery != 0; }

private:
	uint32 ObjectTypesToQuery = 0;
};
