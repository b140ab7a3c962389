#pragma once

#include "Containers/Array.h"
#include "Math/Quat.h"
#include "Math/Vector.h"
#include "PhysicsEngine/BodyInstance.h"

class FBodySimulation;

/**
 * All bodies of a simulated component as one rigid body.
 *
 * Mass and inertia are those of a box around the bodies. The velocity is stored in the component's body instance, which has to outlive this
 * object.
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
	/** Returns the center of mass and the rotation of the first body. */
	FTransform GetTransform() const { return FTransform(Rotation, Center); }
	FVector GetVelocityAtPlace(const FVector& place) const { return GetVelocityAt(place - Center); }
	/** Returns how much an impulse of 1 in this direction changes the velocity at this location. */
	double GetEase(const FVector& place, const FVector& direction) const;
	/** Returns the mass of a solid with this size, for bodies without a mass of their own. */
	static double EstimateMass(const FVector& size);
	void Wake();
	/**
	 * Puts the body to sleep until something touches it or its support is removed. Solid bodies at the given locations also count as
	 * supports.
	 */
	void Sleep(TArrayView<const FVector> places = {});
	bool IsAwake() const { return AwakeIndex != INDEX_NONE; }

	/** Changes the velocity at once. */
	void ApplyImpulse(const FVector& impulse, const FVector& place);
	/** Applies a force during the next frame. Wakes the body. */
	void AddForce(const FVector& force, const FVector& place);

private:
	friend class FBodySimulation;
	friend struct FContactConstraint;

	void SetRotation(const FQuat& rotation);
	/** Returns the angular velocity that a torque impulse causes. */
	FVector ResistTurn(const FVector& torque) const;
	FVector GetVelocityAt(const FVector& arm) const { return Instance.LinearVelocity + (Instance.AngularVelocity ^ arm); }

	FBodySimulation& Simulation;
	FBodyInstance& Instance;
	TArray<int32, TInlineAllocator<1>> Bodies;

	/** Center of mass, and rotation of the first body, in world space. */
	FVector Center;
	FQuat Rotation;
	FVector Axes[3];
	double InverseMass = 1;
	/** Along the axes of the first body. */
	FVector InverseInertia;
	double SmallestExtent = 0;

	FVector Force;
	FVector Torque;
	/** Correction that moves the body out of others in this step. */
	FVector Push;
	float RestingTime = 0.f;
	bool IsTouching = false;
	bool MaySleep = false;
	int32 Index = INDEX_NONE;
	int32 AwakeIndex = INDEX_NONE;
	/** Range of this body's contacts of the last step. */
	int32 FirstContact = 0;
	int32 ContactCount = 0;
	/** Bodies on which this one sleeps. */
	TArray<int32, TInlineAllocator<4>> Supports;
};
