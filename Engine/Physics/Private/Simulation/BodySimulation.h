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
 * A body that rests for a while falls asleep. It then takes no time until another body touches it or its support is removed. The simulation
 * is deterministic: if the same bodies are created in the same order and simulated with the same frame times, the result is exactly the
 * same.
 */
class FBodySimulation
{
public:
	explicit FBodySimulation(FPhysScene& scene) : Scene(scene) {}
	~FBodySimulation();

	void Add(FBodyInstance& instance, TArrayView<const int32> bodies);
	void Remove(FBodyInstance& instance);
	/** Simulates a frame in equal steps, at least one. After `longestRealTime` seconds of real time, skips the remaining steps. */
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
	/** Bodies that are awake. If a body has fallen asleep or was removed since the last step, its entry is null. */
	TArray<FRigidBody*> Awake;
	/** Contacts of the current step, grouped by their first body (FContactConstraint::First). */
	TArray<FContactConstraint> Constraints;
	/** Contacts of the previous step. BeforeOfBody contains only those of the body that is currently processed. */
	TArray<FContactConstraint> Before;
	TArrayView<FContactConstraint> BeforeOfBody;
	int32 NextBefore = 0;
	/** Indices of the bodies near the body that is currently processed. Sorted by FSceneBody::Number, so the oldest body comes first. */
	TArray<int32> Near;
	/** Sleeping bodies, grouped by the body on which they lie. The key is the index of that body in FPhysScene::Bodies. */
	TMap<int32, TArray<FRigidBody*>> Sleepers;
	/** Groups of awake bodies that touch each other, as a union-find structure. Contains parent indices. A root contains its own index. */
	TArray<int32> GroupParents;
	/** Components whose bodies have moved in this frame. After the last simulation step, each component gets the transform of its body. */
	TArray<TWeakObjectPtr<UPrimitiveComponent>> Moved;
	double StepSeconds = 0;
	double GravityZ = 0;
};
