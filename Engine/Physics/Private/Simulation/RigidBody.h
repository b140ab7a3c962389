#pragma once

#include "Containers/Array.h"
#include "Math/Quat.h"
#include "Math/Vector.h"
#include "PhysicsEngine/BodyInstance.h"

class FBodySimulation;

/**
 * All bodies of a simulated component, which move together as one rigid body.
 *
 * Mass and inertia are computed from a box that contains the bodies. The velocity is stored in the component's FBodyInstance, which has to
 * exist longer than this object.
 */
class FRigidBody
{
public:
	FRigidBody(FBodySimulation& simulation, FBodyInstance& instance, TArrayView<const int32> bodies)
		: Simulation(simulation), Instance(instance), Bodies(bodies.GetData(), bodies.Num())
	{
	}

	/** Has to be called after a change of the mass or of the relative transforms of the bodies. */
	void UpdateMass();
	double GetMass() const { return 1 / InverseMass; }
	FVector GetCenter() const { return Center; }
	/** Returns the center of mass as location, and the rotation of the first body. */
	FTransform GetTransform() const { return FTransform(Rotation, Center); }
	FVector GetVelocityAtPlace(const FVector& place) const { return GetVelocityAt(place - Center); }
	/** Returns by how much the velocity at `place` changes if an impulse of 1 acts there in this direction. */
	double GetEase(const FVector& place, const FVector& direction) const;
	/** Returns a mass in kg for a solid of this size. Used for bodies whose mass is not set. */
	static double EstimateMass(const FVector& size);
	void Wake();
	/** Puts the body to sleep until it is hit or loses its support. `places` are locations at which it rests, besides its contacts. */
	void Sleep(TArrayView<const FVector> places = {});
	bool IsAwake() const { return AwakeIndex != INDEX_NONE; }

	/** Changes the velocity immediately, by an impulse at `place`. */
	void ApplyImpulse(const FVector& impulse, const FVector& place);
	/** Applies a force during the next frame. Wakes the body. */
	void AddForce(const FVector& force, const FVector& place);

private:
	friend class FBodySimulation;
	friend struct FContactConstraint;

	void SetRotation(const FQuat& rotation);
	/** Returns the change of the angular velocity that a torque impulse causes. */
	FVector ResistTurn(const FVector& torque) const;
	FVector GetVelocityAt(const FVector& arm) const { return Instance.LinearVelocity + (Instance.AngularVelocity ^ arm); }

	FBodySimulation& Simulation;
	FBodyInstance& Instance;
	TArray<int32, TInlineAllocator<1>> Bodies;

	/** Center of mass of all Bodies together, in world space. */
	FVector Center;
	/** Rotation of the first element of Bodies, in world space. */
	FQuat Rotation;
	FVector Axes[3];
	double InverseMass = 1;
	/** Inverse moments of inertia about the three Axes. */
	FVector InverseInertia;
	double SmallestExtent = 0;

	FVector Force;
	FVector Torque;
	/** Distance and direction by which this step moves the body away from bodies that it overlaps. */
	FVector Push;
	float RestingTime = 0.f;
	bool IsTouching = false;
	bool MaySleep = false;
	int32 Index = INDEX_NONE;
	int32 AwakeIndex = INDEX_NONE;
	/** Index of this body's first contact in the list of all contacts of the last step. */
	int32 FirstContact = 0;
	/** Number of contacts that this body had in the last step. */
	int32 ContactCount = 0;
	/** Indices of the bodies on which this body sleeps. */
	TArray<int32, TInlineAllocator<4>> Supports;
};
