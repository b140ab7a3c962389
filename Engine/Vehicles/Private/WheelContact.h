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
 * Computes the forces between a wheel and the ground in one physics step. All impulses are in kg cm/s.
 *
 * Spring and damper push the chassis up. To the side, the tire tries to stop all movement. Forward, it transfers the forces of engine and
 * brakes. The load limits both forces together. If more force is needed, the tire slips.
 *
 * Solve has to be called several times for each wheel, because each wheel changes the chassis velocity for the others.
 */
class FWheelContact
{
public:
	FWheelContact(Chaos::FSimpleWheelSim& wheel, Chaos::FSimpleSuspensionSim& suspension, const FHitResult& hit, FRigidBody& body,
		const FTransform& chassis, double carriedMass, double deltaTime);

	void Solve();
	/** Computes the rotation and the slip of the wheel. Called once after all calls of Solve. */
	void Finish();

	/** 1 N, in kg cm/s². */
	static constexpr double Newton = 100;
	/** 1 Nm, in kg cm²/s². */
	static constexpr double NewtonMetre = 10000;
	/** Returns the mass of a ring with the same radius and the same rotational inertia as the wheel, in kg. */
	static double GetRimMass(const Chaos::FSimpleWheelSim& wheel);

private:
	struct FRow
	{
		FVector Direction;
		/** Inverse of the mass that resists an impulse at the contact point in this direction, in 1/kg. */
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
	/** Forward impulse in this step, from the engine and from the momentum of a slipping wheel. */
	double Drive;
	/** Maximum impulse of the brakes in this step. */
	double MostBrake;
	/** Impulse of the brakes that is actually used in this step. */
	double Brake = 0;
	/** Maximum impulse that the tire can transfer in this step. Depends on the load on the tire. */
	double Grip = 0;
};
