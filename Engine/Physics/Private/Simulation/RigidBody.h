#pragma once

#include "Containers/Array.h"
#include "Math/Quat.h"
#include "Math/Vector.h"
#include "PhysicsEngine/BodyInstance.h"

class FBodySimulation;

/**
 * All bodies of a component that moves by itself, as one solid piece.
 *
 * It is as heavy and as hard to turn as a box around them. Its speed stands in the component's body instance, which must outlive it.
 */
class FRigidBody
{
public:
	FRigidBody(FBodySimulation& simulation, FBodyInstance& instance, TArrayView<const int32> bodies)
		: Simulation(simulation), Instance(instance), Bodies(bodies.GetData(), bodies.Num())
	{
	}

	/** After a change of the mass, or of the places that the bodies have to each other. */
	void UpdateMass();
	double GetMass() const { return 1 / InverseMass; }
	FVector GetCenter() const { return Center; }
	/** The centre of mass, and how the first body is turned. */
	FTransform GetTransform() const { return FTransform(Rotation, Center); }
	FVector GetVelocityAtPlace(const FVector& place) const { return GetVelocityAt(place - Center); }
	/** How much faster a place becomes in a direction by an impulse of one there. */
	double GetEase(const FVector& place, const FVector& direction) const;
	/** Of a solid of that size about which nothing else is known. */
	static double EstimateMass(const FVector& size);
	void Wake();
	/** Until it is touched, or what it touches goes. The same holds for all solid things at the places given. */
	void Sleep(TArrayView<const FVector> places = {});
	bool IsAwake() const { return AwakeIndex != INDEX_NONE; }

	/** Changes the speed at once. */
	void ApplyImpulse(const FVector& impulse, const FVector& place);
	/** Both act during the next frame, and wake it. */
	void AddForce(const FVector& force, const FVector& place);

private:
	friend class FBodySimulation;
	friend struct FContactConstraint;

	void SetRotation(const FQuat& rotation);
	/** By how much a torque turns it. */
	FVector ResistTurn(const FVector& torque) const;
	FVector GetVelocityAt(const FVector& arm) const { return Instance.LinearVelocity + (Instance.AngularVelocity ^ arm); }

	FBodySimulation& Simulation;
	FBodyInstance& Instance;
	TArray<int32, TInlineAllocator<1>> Bodies;

	/** The centre of mass, and the rotation of the first body, in the world. */
	FVector Center;
	FQuat Rotation;
	FVector Axes[3];
	double InverseMass = 1;
	/** About the axes of the first body. */
	FVector InverseInertia;
	double SmallestExtent = 0;

	FVector Force;
	FVector Torque;
	/** Away from what it reaches into, in this step. */
	FVector Push;
	float RestingTime = 0.f;
	bool IsTouching = false;
	bool MaySleep = false;
	int32 Index = INDEX_NONE;
	int32 AwakeIndex = INDEX_NONE;
	/** Where the simulation keeps the contacts that it told of in the last step. */
	int32 FirstContact = 0;
	int32 ContactCount = 0;
	/** What it lies on while it sleeps. */
	TArray<int32, TInlineAllocator<4>> Supports;
};
