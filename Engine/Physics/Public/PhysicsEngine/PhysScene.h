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

/** What a query makes of each body. Lives as long as the parameters that it was made from. */
class ENGINE_API FCollisionFilter
{
public:
	/** Of the query's response to the body's type, and the body's to the query's channel, the weaker counts. */
	FCollisionFilter(ECollisionChannel channel, const FCollisionResponseContainer& responses)
		: Responses(&responses), Channel(channel)
	{
	}
	/** Whatever is of a type asked for blocks. See FCollisionObjectQueryParams for one without types. */
	explicit FCollisionFilter(const FCollisionObjectQueryParams& types);

	ECollisionResponse GetResponse(const FBodyInstance& body) const;
	/** Whether a query that looks for many goes on behind what blocks. */
	bool FindsAll() const { return Responses == nullptr; }

private:
	const FCollisionResponseContainer* Responses = nullptr;
	ECollisionChannel Channel = ECC_WorldStatic;
	uint32 ObjectTypes = 0;
};

/** A question that can wait for a frame, and who wants the answer. */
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
 * The bodies of a world, and every question about what is where.
 *
 * Bodies change on the game thread, and each change counts for the very next query. Queries may come from many threads at once, as
 * long as the game thread waits for them. Where a question leaves the order open, it is that in which the bodies were made.
 */
class ENGINE_API FPhysScene
{
public:
	FPhysScene();
	~FPhysScene();
	FPhysScene(const FPhysScene&) = delete;
	FPhysScene& operator=(const FPhysScene&) = delete;

	// Bodies. The instance holds what a component's bodies have in common, and must stay where it is as long as there are any.

	/** The answer stands for the body until it is removed. Items tell the bodies of one component apart. */
	int32 AddBody(const FBodyInstance& instance, TSharedRef<const FCollisionGeometry> geometry, const FTransform& transform,
		int32 item = INDEX_NONE);
	void RemoveBody(int32 body);
	void MoveBody(int32 body, const FTransform& transform);
	void SetBodyItem(int32 body, int32 item);
	const FTransform& GetBodyTransform(int32 body) const;
	FBox GetBodyBounds(int32 body) const;
	/** Rises whenever a body that is one of several goes or gets another item: what was found before may be out of date. */
	uint32 GetNumItemChanges() const { return NumItemChanges; }

	// Queries. The shape's parts stand where the transform puts them; a part without a shape is a point, and its sweep a line.

	/** The nearest that blocks. */
	bool SweepSingle(FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start, const FVector& end,
		const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/** All up to the nearest that blocks, or all there are if the filter finds all; nearest first. True when one blocks. */
	bool SweepMulti(TArray<FHitResult>& outHits, TArrayView<const FCollisionPart> shape, const FTransform& start,
		const FVector& end, const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/** True when there is any. */
	bool OverlapMulti(TArray<FOverlapResult>& outOverlaps, TArrayView<const FCollisionPart> shape, const FTransform& transform,
		const FCollisionFilter& filter, const FCollisionQueryParams& params) const;
	/** Whether anything answers with at least this. */
	bool OverlapTest(TArrayView<const FCollisionPart> shape, const FTransform& transform, const FCollisionFilter& filter,
		const FCollisionQueryParams& params, ECollisionResponse least) const;

	// The same of one body, whatever it answers

	bool SweepBody(int32 body, FHitResult& outHit, TArrayView<const FCollisionPart> shape, const FTransform& start,
		const FVector& end) const;
	bool OverlapBody(int32 body, TArrayView<const FCollisionPart> shape, const FTransform& transform) const;
	/** The body's nearest point; the place itself inside. Answers with the distance. */
	double GetNearestPoint(int32 body, const FVector& place, FVector& outPoint) const;

	// Bodies that move by themselves: all bodies of an instance as one, which leaves their places to each other as they are

	void StartSimulating(FBodyInstance& instance, TArrayView<const int32> bodies);
	void StopSimulating(FBodyInstance& instance);
	/** Puts a body into that state before the next step. */
	void SetTarget(UPrimitiveComponent* component, FName bone, const FRigidBodyState& state);
	/** Once a frame. What lies still costs nothing. */
	void Simulate(float deltaSeconds, double gravityZ);

	/** Which actors overlap now. Their components keep it. */
	FActorOverlaps& GetActorOverlaps() const { return *ActorOverlaps; }

	// Overlaps that are looked for in the next frame

	FTraceHandle AskForNextFrame(FPendingOverlap question);
	bool IsPending(const FTraceHandle& handle) const;
	/** Game thread, once a frame: answers what was asked in earlier ones. */
	void AnswerPending();

	/** The space that changes how things move in it; its volumes enter and leave by themselves. */
	TArray<APhysicsVolume*> PhysicsVolumes;

	/** Once a frame on the game thread, before bodies move by themselves. */
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnPhysScenePreTick, FPhysScene*, float);
	FOnPhysScenePreTick OnPhysScenePreTick;
	/**
	 * In each of the small steps that a frame is cut into, when gravity and forces have acted and bodies are about to move. Springs and
	 * whatever else depends on how things just move belong here, as impulses over the time given: they act alike at every frame rate.
	 */
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnPhysSceneStep, FPhysScene*, float);
	FOnPhysSceneStep OnPhysSceneStep;
	/** An actor's collision was switched on or off, its own components having followed. For bodies that others keep for it. */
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
