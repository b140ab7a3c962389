#pragma once

#include "CollisionShape.h"
#include "Containers/ArrayView.h"
#include "Math/Transform.h"
#include "Templates/UniquePtr.h"
#include "WorldCollision.h"

class AActor;
class APhysicsVolume;
class FBodySimulation;
class FBodyTree;
class FCollisionGeometry;
struct FBodyInstance;
struct FCollisionPart;
struct FHitResult;
struct FSceneBody;

/** Determines the response of a query to each body. Keeps references to its parameters, which have to outlive it. */
class ENGINE_API FCollisionFilter
{
public:
	/** Filter for a query on a channel. Uses the weaker response of query and body. Ignore is the weakest, block the strongest. */
	FCollisionFilter(ECollisionChannel channel, const FCollisionResponseContainer& responses)
		: Responses(&responses), Channel(channel)
	{
	}
	/** Filter for a query that only bodies of these types block. If `types` is empty, works like a query on WorldStatic. */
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
 * Only the game thread may change bodies. Worker threads may run queries while the game thread waits. Unless stated otherwise, results are
 * in the order in which the bodies were created.
 */
class ENGINE_API FPhysScene
{
public:
	FPhysScene();
	~FPhysScene();
	FPhysScene(const FPhysScene&) = delete;
	FPhysScene& operator=(const FPhysScene&) = delete;

	// Bodies. The FBodyInstance of a component must not move in memory while the scene contains its bodies.

	/** Adds a body and returns its index, valid until the body is removed. `item` distinguishes several bodies of a component. */
	int32 AddBody(const FBodyInstance& instance, TSharedRef<const FCollisionGeometry> geometry, const FTransform& transform,
		int32 item = INDEX_NONE);
	void RemoveBody(int32 body);
	void MoveBody(int32 body, const FTransform& transform);
	void SetBodyItem(int32 body, int32 item);
	const FTransform& GetBodyTransform(int32 body) const;
	FBox GetBodyBounds(int32 body) const;
	/** Increases when an item (index of a mesh instance) changes. Items in earlier query results may then be wrong. */
	uint32 GetNumItemChanges() const { return NumItemChanges; }

	// Queries. `start` or `transform` places the shape. To trace a line, sweep a single point.

	/** Finds the nearest blocking hit. */
	bool SweepSingle(FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start, const FVector& end,
		const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/**
	 * Finds all hits up to the nearest blocking one, sorted by distance. Also finds those behind it if the filter's FindsAll is true.
	 * Returns true if a hit blocks.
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
	/** Finds the point of the body that is nearest to `place`, and returns the distance. It is 0 inside the body. */
	double GetNearestPoint(int32 body, const FVector& place, FVector& outPoint) const;

	// Simulated bodies. All bodies of an instance move together, so their relative transforms stay the same.

	void StartSimulating(FBodyInstance& instance, TArrayView<const int32> bodies);
	void StopSimulating(FBodyInstance& instance);
	/** Moves a simulated body to the given state before the next step. */
	void SetTarget(UPrimitiveComponent* component, FName bone, const FRigidBodyState& state);
	/** Simulates the bodies for one frame. Stops early if that takes longer than `longestRealTime` seconds. */
	void Simulate(float deltaSeconds, double gravityZ, double longestRealTime);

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
	 * Forces such as those of springs should be applied here, as an impulse: the force multiplied by the duration.
	 */
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnPhysSceneStep, FPhysScene*, float);
	FOnPhysSceneStep OnPhysSceneStep;
	/** Raised after the collision of an actor was switched on or off. Used to update the actor's mesh instances. */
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
