#pragma once

#include "Math/Transform.h"

class FRigidBody;
struct FHitResult;

namespace Chaos
{
	class FSimpleSuspensionSim;
	class FSimpleWheelSim;
}

/**
 * Contact of a wheel with the ground within a step. Spring and damper carry the chassis, and the tire keeps it from sliding.
 *
 * Sideways, the tire stops all movement. Forward, it transfers the forces of engine and brakes. Both are limited by the load on the tire,
 * and a tire beyond its limit slips. All wheels push the same chassis, so their contacts are solved in several iterations.
 *
 * Impulses are in kg cm/s.
 */
class FWheelContact
{
public:
	FWheelContact(Chaos::FSimpleWheelSim& wheel, Chaos::FSimpleSuspensionSim& suspension, const FHitResult& hit, FRigidBody& body,
		const FTransform& chassis, double carriedMass, double deltaTime);

	void Solve();
	/** Updates the wheel's rotation and slip after the last iteration. */
	void Finish();

	/** One newton in kg cm/s², and one newton meter in kg cm²/s². */
	static constexpr double Newton = 100;
	static constexpr double NewtonMetre = 10000;
	/** Returns the wheel's inertia as a mass at its rim. */
	static double GetRimMass(const Chaos::FSimpleWheelSim& wheel);

private:
	struct FRow
	{
		FVector Direction;
		/** Change of the chassis's velocity per impulse. */
		double Ease;
		double Impulse = 0;
	};

	FVector GetVelocity() const;
	void Push(FRow& row, double impulse);
	void Carry();
	void Hold();

	Chaos::FSimpleWheelSim& Wheel;
	Chaos::FSimpleSuspensionSim& Suspension;
	FRigidBody& Body;
	double DeltaTime;
	FVector Place;
	FVector GroundVelocity;
	FRow Up;
	FRow Forward;
	FRow Right;

	double Stiffness;
	double Damping;
	/** Impulse from the engine and from the inertia of a spinning wheel. */
	double Drive;
	/** Largest braking impulse, and the current one. */
	double MostBrake;
	double Brake = 0;
	/** Largest impulse that the tire can transfer with the current load. */
	double Grip = 0;
};
