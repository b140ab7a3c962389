#pragma once

#include "CollisionShape.h"
#include "Containers/ArrayView.h"
#include "Math/Transform.h"
#include "Templates/UniquePtr.h"
#include "WorldCollision.h"

class AActor;
class APhysicsVolume;
class FActorOverlaps;
class FBodySimulation;
class FBodyTree;
class FCollisionGeometry;
struct FBodyInstance;
struct FCollisionPart;
struct FHitResult;
struct FSceneBody;

/**
 * Determines the response of a query to each body. Stores references to the parameters with which it was created, so they have to exist
 * longer than the filter.
 */
class ENGINE_API FCollisionFilter
{
public:
	/**
	 * Filter for a query on a channel. Uses the weaker one of two responses: the query's response to the type of the body, and the body's
	 * response to the channel. Ignore is weaker than overlap, and overlap is weaker than block.
	 */
	FCollisionFilter(ECollisionChannel channel, const FCollisionResponseContainer& responses)
		: Responses(&responses), Channel(channel)
	{
	}
	/**
	 * Filter for a query by object types. All bodies of these types block the query. If `types` is empty, the responses of the bodies to
	 * the WorldStatic channel are used instead.
	 */
	explicit FCollisionFilter(const FCollisionObjectQueryParams& types);

	ECollisionResponse GetResponse(const FBodyInstance& body) const;
	/** Returns true if a multi query also finds bodies beyond the first blocking one. */
	bool FindsAll() const { return Responses == nullptr; }

private:
	const FCollisionResponseContainer* Responses = nullptr;
	ECollisionChannel Channel = ECC_WorldStatic;
	uint32 ObjectTypes = 0;
};

/** An overlap query for the next frame, with its callback. */
struct FPendingOverlap
{
	FOverlapDatum Datum;
	FCollisionShape Shape;
	FCollisionQueryParams Params;
	FCollisionResponseParams Response;
	FOverlapDelegate Callback;
	FTraceHandle Handle;
};

/**
 * All bodies of a world, and functions that search them.
 *
 * Only the game thread may change bodies. Each change affects the next query. Several threads may run queries at the same time while the
 * game thread waits for them. Unless stated otherwise, results are in the order in which the bodies were created.
 */
class ENGINE_API FPhysScene
{
public:
	FPhysScene();
	~FPhysScene();
	FPhysScene(const FPhysScene&) = delete;
	FPhysScene& operator=(const FPhysScene&) = delete;

	// Bodies. All bodies of a component share the settings in one FBodyInstance. It must not move in memory while the scene contains these
	// bodies.

	/**
	 * Adds a body and returns its index, which is valid until the body is removed. `item` distinguishes the bodies of a component with
	 * several bodies.
	 */
	int32 AddBody(const FBodyInstance& instance, TSharedRef<const FCollisionGeometry> geometry, const FTransform& transform,
		int32 item = INDEX_NONE);
	void RemoveBody(int32 body);
	void MoveBody(int32 body, const FTransform& transform);
	void SetBodyItem(int32 body, int32 item);
	const FTransform& GetBodyTransform(int32 body) const;
	FBox GetBodyBounds(int32 body) const;
	/** Number of changes to items, which are indices of mesh instances. After a change, the items in earlier query results may be wrong. */
	uint32 GetNumItemChanges() const { return NumItemChanges; }

	// Queries. The transform defines the location and rotation of the shape. To trace a line, sweep a shape that is a single point.

	/** Finds the nearest blocking hit. */
	bool SweepSingle(FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start, const FVector& end,
		const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/**
	 * Finds all hits up to the nearest blocking one, sorted by distance. If FindsAll returns true for the filter, also finds the hits
	 * behind the blocking one. Returns true if there is a blocking hit.
	 */
	bool SweepMulti(TArray<FHitResult>& outHits, TArrayView<const FCollisionPart> shape, const FTransform& start,
		const FVector& end, const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/** Finds all bodies that overlap the shape. Returns true if there is at least one. */
	bool OverlapMulti(TArray<FOverlapResult>& outOverlaps, TArrayView<const FCollisionPart> shape, const FTransform& transform,
		const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/** Returns true if the collision response of any overlapping body is `least` or stronger. */
	bool OverlapTest(TArrayView<const FCollisionPart> shape, const FTransform& transform, const FCollisionFilter& filter,
		const FCollisionQueryParams& params, ECollisionResponse least) const;

	// Queries for a single body. They ignore collision responses.

	bool SweepBody(int32 body, FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start,
		const FVector& end) const;
	bool OverlapBody(int32 body, TArrayView<const FCollisionPart> shape, const FTransform& transform) const;
	/**
	 * Finds the point of the body that is nearest to `place`, and returns the distance between them. If `place` is inside the body,
	 * outPoint is equal to `place`.
	 */
	double GetNearestPoint(int32 body, const FVector& place, FVector& outPoint) const;

	// Simulated bodies. All bodies of an instance move together, so their relative transforms stay the same.

	void StartSimulating(FBodyInstance& instance, TArrayView<const int32> bodies);
	void StopSimulating(FBodyInstance& instance);
	/** Moves a simulated body to the given state before the next step. */
	void SetTarget(UPrimitiveComponent* component, FName bone, const FRigidBodyState& state);
	/**
	 * Simulates the bodies. Called once per frame. Bodies that sleep take no time. If the simulation takes longer than `longestRealTime`
	 * seconds of real time, the remaining part of the frame is not simulated.
	 */
	void Simulate(float deltaSeconds, double gravityZ, double longestRealTime);

	/** Pairs of actors that currently overlap. Updated by the actors' components. */
	FActorOverlaps& GetActorOverlaps() const { return *ActorOverlaps; }

	// Overlap queries that run in the next frame

	FTraceHandle AskForNextFrame(FPendingOverlap question);
	bool IsPending(const FTraceHandle& handle) const;
	/** Runs the queries of earlier frames and calls their callbacks. Called once per frame on the game thread. */
	void AnswerPending();

	/** Volumes that change how objects move. Each volume adds and removes itself. */
	TArray<APhysicsVolume*> PhysicsVolumes;

	/** Raised once per frame on the game thread, before bodies are simulated. */
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnPhysScenePreTick, FPhysScene*, float);
	FOnPhysScenePreTick OnPhysScenePreTick;
	/**
	 * Raised in each simulation step, before the bodies move. The float is the duration of the step, in seconds.
	 *
	 * Forces that depend on the current movement, such as those of springs, should be applied here. The impulse is the force multiplied by
	 * the duration.
	 */
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnPhysSceneStep, FPhysScene*, float);
	FOnPhysSceneStep OnPhysSceneStep;
	/**
	 * Raised after the collision of an actor was switched on or off. The manager of instanced meshes then updates the instances that belong
	 * to this actor.
	 */
	DECLARE_MULTICAST_DELEGATE_OneParam(FOnActorCollisionSwitched, AActor*);
	FOnActorCollisionSwitched OnActorCollisionSwitched;

private:
	friend class FBodySimulation;
	struct FQueryShape;
	struct FFound;

	void CheckMayChange() const;
	bool IsWanted(const FSceneBody& body, const FCollisionFilter& filter, const FCollisionQueryParams& params,
		ECollisionResponse& outResponse) const;
	bool SweepBody(int32 body, const FQueryShape& shape, const FVector& way, FFound& outFound) const;
	bool OverlapBody(int32 body, const FQueryShape& shape) const;
	void FillHit(FHitResult& outHit, const FFound& found, const FQueryShape& shape, const FVector& start, const FVector& end,
		const FCollisionQueryParams& params) const;
	bool IsBefore(const FFound& a, const FFound& b) const;

	TArray<FSceneBody> Bodies;
	TUniquePtr<FBodyTree> Tree;
	TUniquePtr<FBodySimulation> Simulation;
	TUniquePtr<FActorOverlaps> ActorOverlaps;
	struct FTarget
	{
		TWeakObjectPtr<UPrimitiveComponent> Component;
		FName Bone;
		FRigidBodyState State;
	};
	TArray<FTarget> Targets;
	TArray<FPendingOverlap> Pending;
	int32 NextQuestion = 0;
	int32 FirstFree = INDEX_NONE;
	int32 BodyCount = 0;
	uint32 NumItemChanges = 0;
	uint64 NextNumber = 0;
};
