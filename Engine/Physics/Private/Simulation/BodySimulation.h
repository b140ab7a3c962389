#pragma once

#include "Containers/Map.h"
#include "Simulation/ContactConstraint.h"
#include "Simulation/RigidBody.h"

class FPhysScene;
struct FContacts;
struct FSceneBody;

/**
 * Moves the bodies of a scene that move by themselves: they fall, collide and come to rest.
 *
 * Whatever lies still for a while sleeps, and costs nothing until it is touched or loses its support. The same bodies, made in the
 * same order and stepped by the same times, end in the same places to the last bit.
 */
class FBodySimulation
{
public:
	explicit FBodySimulation(FPhysScene& scene) : Scene(scene) {}
	~FBodySimulation();

	void Add(FBodyInstance& instance, TArrayView<const int32> bodies);
	void Remove(FBodyInstance& instance);
	/** A frame, in equal steps that are short enough. In each, the scene's listeners may push bodies. */
	void Step(float deltaSeconds, double gravityZ);
	void Wake(FRigidBody& rigid);
	void WakeWhatRestsOn(int32 body);

private:
	friend class FRigidBody;

	void ForgetWhoLeft();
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
	/** Those that were put to sleep or removed since the last step leave a gap. */
	TArray<FRigidBody*> Awake;
	/** Of the last step. Those of which a body told stand together. */
	TArray<FContactConstraint> Constraints;
	/** Of the step before, and which of them the body told of that is asked now. */
	TArray<FContactConstraint> Before;
	TArrayView<FContactConstraint> ToldBefore;
	int32 NextBefore = 0;
	/** What the body that is asked now may touch, the eldest first. */
	TArray<int32> Near;
	/** Who sleeps on a body. */
	TMap<int32, TArray<FRigidBody*>> Sleepers;
	/** For each that is awake, another one that it leans on, or itself. */
	TArray<int32> Leans;
	/** Of this frame, whose components follow. */
	TArray<TWeakObjectPtr<UPrimitiveComponent>> Moved;
	double StepSeconds = 0;
	double GravityZ = 0;
};
