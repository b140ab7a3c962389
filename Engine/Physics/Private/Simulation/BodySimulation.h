#pragma once

#include "Containers/Map.h"
#include "Simulation/ContactConstraint.h"
#include "Simulation/RigidBody.h"

class FPhysScene;
struct FContacts;
struct FSceneBody;

/**
 * Simulates the bodies of a scene that fall, collide and come to rest.
 *
 * A body that rests for a while falls asleep and costs no time until something touches it or its support is removed. The simulation is
 * deterministic: the same bodies, created in the same order and stepped by the same times, give exactly the same result.
 */
class FBodySimulation
{
public:
	explicit FBodySimulation(FPhysScene& scene) : Scene(scene) {}
	~FBodySimulation();

	void Add(FBodyInstance& instance, TArrayView<const int32> bodies);
	void Remove(FBodyInstance& instance);
	/**
	 * Simulates a frame in short steps of equal length. Listeners of the scene may push bodies in each step. Makes at least one step, and no
	 * more after `longestRealTime` seconds of real time.
	 */
	void Step(float deltaSeconds, double gravityZ, double longestRealTime);
	void Wake(FRigidBody& rigid);
	void WakeBodiesOn(int32 body);

private:
	friend class FRigidBody;

	void CompactAwake();
	void MakeStep();
	void Accelerate(FRigidBody& rigid) const;
	void FindContacts(FRigidBody& rigid);
	void FindNear(const FRigidBody& rigid, const FSceneBody& body, double margin);
	void FindContactsBetween(FRigidBody& rigid, int32 bodyIndex, int32 otherIndex, double margin);
	void AddContacts(FRigidBody& rigid, FRigidBody* second, int32 body, int32 otherBody, const FContacts& contacts);
	FContactConstraint* FindBefore(const FContactConstraint& contact);
	bool DoesWake(const FRigidBody& sleeper, const FContactConstraint& contact, const FContactConstraint* before) const;
	void Move(FRigidBody& rigid);
	void PutToSleep(double simulatedSeconds);
	void Sleep(FRigidBody& rigid, TArrayView<const FVector> places);
	void Rest(FRigidBody& rigid);
	void AddSupport(FRigidBody& rigid, int32 body);
	const FSceneBody& GetBody(int32 index) const;

	FPhysScene& Scene;
	TArray<FRigidBody*> All;
	/** Bodies that are awake. Those that fell asleep or were removed since the last step are null. */
	TArray<FRigidBody*> Awake;
	/** Contacts of the current step, grouped by the body that found them. */
	TArray<FContactConstraint> Constraints;
	/** Contacts of the previous step, and those of them that belong to the current body. */
	TArray<FContactConstraint> Before;
	TArrayView<FContactConstraint> BeforeOfBody;
	int32 NextBefore = 0;
	/** Bodies near the current one, oldest first. */
	TArray<int32> Near;
	/** Bodies that sleep on each body. */
	TMap<int32, TArray<FRigidBody*>> Sleepers;
	/** For each awake body: the index of another one that it touches, or its own index. */
	TArray<int32> GroupParents;
	/** Components that were moved in this frame. Their transforms are updated at the end. */
	TArray<TWeakObjectPtr<UPrimitiveComponent>> Moved;
	double StepSeconds = 0;
	double GravityZ = 0;
};
