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

/** Determines how a query responds to each body. Refers to the parameters from which it was created, which have to outlive it. */
class ENGINE_API FCollisionFilter
{
public:
	/** Uses the weaker of two responses: the query's to the body's type, and the body's to the query's channel. */
	FCollisionFilter(ECollisionChannel channel, const FCollisionResponseContainer& responses)
		: Responses(&responses), Channel(channel)
	{
	}
	/** Blocks all bodies of the given types. See FCollisionObjectQueryParams for the behavior without types. */
	explicit FCollisionFilter(const FCollisionObjectQueryParams& types);

	ECollisionResponse GetResponse(const FBodyInstance& body) const;
	/** Returns true if a multi query continues behind blocking bodies. */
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
 * All bodies of a world, and queries for them.
 *
 * Bodies are changed on the game thread, and each change affects the next query. Several threads may run queries at the same time while the
 * game thread waits for them. Results without another order are in the order in which the bodies were created.
 */
class ENGINE_API FPhysScene
{
public:
	FPhysScene();
	~FPhysScene();
	FPhysScene(const FPhysScene&) = delete;
	FPhysScene& operator=(const FPhysScene&) = delete;

	// Bodies. The instance holds the common settings of a component's bodies. It must not move in memory while the scene has bodies that
	// use it.

	/** Returns the body's index, which is valid until the body is removed. The item distinguishes several bodies of a component. */
	int32 AddBody(const FBodyInstance& instance, TSharedRef<const FCollisionGeometry> geometry, const FTransform& transform,
		int32 item = INDEX_NONE);
	void RemoveBody(int32 body);
	void MoveBody(int32 body, const FTransform& transform);
	void SetBodyItem(int32 body, int32 item);
	const FTransform& GetBodyTransform(int32 body) const;
	FBox GetBodyBounds(int32 body) const;
	/** Increased when a body with an item is removed or an item changes. Indices from earlier queries may be invalid then. */
	uint32 GetNumItemChanges() const { return NumItemChanges; }

	// Queries. The transform places the parts of the shape. A part without a size is a point, and its sweep is a line trace.

	/** Finds the nearest blocking hit. */
	bool SweepSingle(FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start, const FVector& end,
		const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/**
	 * Finds all hits up to the nearest blocking one, or all hits if the filter finds all. Sorted by distance. Returns true if there is a
	 * blocking hit.
	 */
	bool SweepMulti(TArray<FHitResult>& outHits, TArrayView<const FCollisionPart> shape, const FTransform& start,
		const FVector& end, const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/** Returns true if any body overlaps the shape. */
	bool OverlapMulti(TArray<FOverlapResult>& outOverlaps, TArrayView<const FCollisionPart> shape, const FTransform& transform,
		const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/** Returns true if any overlapping body has at least this response. */
	bool OverlapTest(TArrayView<const FCollisionPart> shape, const FTransform& transform, const FCollisionFilter& filter,
		const FCollisionQueryParams& params, ECollisionResponse least) const;

	// Queries for a single body. Responses are ignored.

	bool SweepBody(int32 body, FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start,
		const FVector& end) const;
	bool OverlapBody(int32 body, TArrayView<const FCollisionPart> shape, const FTransform& transform) const;
	/** Finds the point of the body that is nearest to `place`, or `place` itself if it is inside the body. Returns the distance. */
	double GetNearestPoint(int32 body, const FVector& place, FVector& outPoint) const;

	// Simulated bodies. All bodies of an instance move as one, so their relative transforms stay the same.

	void StartSimulating(FBodyInstance& instance, TArrayView<const int32> bodies);
	void StopSimulating(FBodyInstance& instance);
	/** Sets the state of a simulated body before the next step. */
	void SetTarget(UPrimitiveComponent* component, FName bone, const FRigidBodyState& state);
	/**
	 * Called once per frame. Sleeping bodies cost no time. If the simulation takes more than `longestRealTime` seconds of real time, the rest
	 * of the frame is skipped.
	 */
	void Simulate(float deltaSeconds, double gravityZ, double longestRealTime);

	/** Pairs of actors that overlap now. Updated by their components. */
	FActorOverlaps& GetActorOverlaps() const { return *ActorOverlaps; }

	// Overlap queries for the next frame

	FTraceHandle AskForNextFrame(FPendingOverlap question);
	bool IsPending(const FTraceHandle& handle) const;
	/** Runs the queries of earlier frames and calls their callbacks. Called once per frame on the game thread. */
	void AnswerPending();

	/** Volumes that change how objects move. They add and remove themselves. */
	TArray<APhysicsVolume*> PhysicsVolumes;

	/** Raised once per frame on the game thread, before bodies are simulated. */
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnPhysScenePreTick, FPhysScene*, float);
	FOnPhysScenePreTick OnPhysScenePreTick;
	/**
	 * Raised in each step of a frame, after gravity and forces were applied and before the bodies move.
	 *
	 * Springs, and everything else that depends on the current movement, should apply their impulses here, scaled by the duration of the
	 * step. The result then does not depend on the frame rate.
	 */
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnPhysSceneStep, FPhysScene*, float);
	FOnPhysSceneStep OnPhysSceneStep;
	/**
	 * Raised when an actor's collision was switched on or off, after its own components were updated. Used by code that keeps bodies of the
	 * actor in other actors.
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
