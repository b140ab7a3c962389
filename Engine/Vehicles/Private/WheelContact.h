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
 * A wheel on the ground, within a step: its spring and damper carry the chassis, its tyre holds it.
 *
 * The tyre holds across entirely, along as far as engine and brakes want it, and neither farther than its load allows: what is more
 * makes it slip. All wheels of a vehicle push the same chassis, so they are solved a few times in turn.
 *
 * Impulses are in kg cm/s.
 */
class FWheelContact
{
public:
	FWheelContact(Chaos::FSimpleWheelSim& wheel, Chaos::FSimpleSuspensionSim& suspension, const FHitResult& hit, FRigidBody& body,
		const FTransform& chassis, double carriedMass, double deltaTime);

	void Solve();
	/** Afterwards: how fast the wheel turns now, and how it slips. */
	void Finish();

	/** A newton is a hundred kg cm/s², a newton metre a hundred times that. */
	static constexpr double Newton = 100;
	static constexpr double NewtonMetre = 10000;
	/** What a wheel resists being turned faster, as if it were pushed at its rim. */
	static double GetRimMass(const Chaos::FSimpleWheelSim& wheel);

private:
	struct FRow
	{
		FVector Direction;
		/** How much faster the chassis becomes there by an impulse of one. */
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
	/** What the engine wants to give, with the swing of a wheel that spins. */
	double Drive;
	/** What the brakes may give, and what they do. */
	double MostBrake;
	double Brake = 0;
	/** What the load lets the tyre hold. */
	double Grip = 0;
};
