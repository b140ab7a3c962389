#pragma once

#include "Collision/Convex.h"
#include "Containers/Set.h"
#include "Simulation/RigidBody.h"
#include "Templates/UniquePtr.h"

class FPhysScene;
struct FContacts;
struct FSceneBody;

/** A place where a moving body touches another, or something that does not move. */
struct FContactConstraint
{
	FRigidBody* First;
	/** Null for what does not move by itself. */
	FRigidBody* Second;
	/** The scene's number of what was touched. */
	int32 Other;
	/** Toward the first; the others lie across it. */
	FVector Directions[3];
	FVector FirstArm;
	FVector SecondArm;
	/** How much impulse it takes to change the speed along each direction by one. */
	double Masses[3];
	double Impulses[3] = {};
	double Gap;

	void Prepare();
	/** Takes the speed along the first direction that would close more than the gap, and as much of the others as friction can. */
	void Solve(double deltaSeconds);
	void PushApart() const;

private:
	double GetSpeed(const FVector& direction) const;
	void Apply(const FVector& impulse) const;
};

/**
 * Moves the bodies of a scene that move by themselves: they fall, collide and come to rest.
 *
 * Whatever lies still for a while sleeps, and costs nothing until it is touched or loses its support.
 */
class FBodySimulation
{
public:
	explicit FBodySimulation(FPhysScene& scene) : Scene(scene) {}
	~FBodySimulation();

	void Add(FBodyInstance& instance, TArrayView<const int32> bodies);
	void Remove(FBodyInstance& instance);
	void Step(float deltaSeconds, double gravityZ);
	void Wake(FRigidBody& rigid);
	void WakeWhatRestsOn(int32 body);

private:
	friend class FRigidBody;

	void FindContacts(FRigidBody& rigid, double deltaSeconds);
	void AddContacts(FRigidBody& rigid, FRigidBody* second, int32 other, const FContacts& contacts);
	void Move(FRigidBody& rigid, double deltaSeconds);
	void PutToSleep(float deltaSeconds);
	void Sleep(FRigidBody& rigid);
	const FSceneBody& GetBody(int32 index) const;

	FPhysScene& Scene;
	TSet<FRigidBody*> All;
	TArray<FRigidBody*> Awake;
	/** Of the present step. */
	TArray<FContactConstraint> Constraints;
};
