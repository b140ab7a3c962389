#pragma once

#include "Math/Vector.h"

class FRigidBody;

/** A point where a simulated body touches another body. Keeps them apart and applies friction. */
struct FContactConstraint
{
	FRigidBody* First = nullptr;
	/** Null if the other body is not simulated. */
	FRigidBody* Second = nullptr;
	/** Indices of the bodies in the scene. */
	int32 FirstBody = INDEX_NONE;
	int32 SecondBody = INDEX_NONE;
	/** Vectors from the centers of mass to the contact. */
	FVector FirstArm;
	FVector SecondArm;
	/** Distance between the bodies, in cm. Negative if they overlap. */
	double Gap = 0;
	/** How strongly each body reacts to impulses here, from 0 to 1. Less than 1 if it carries a much heavier body. */
	double FirstEase = 1;
	double SecondEase = 1;

	/** The impulse along one direction. */
	struct FRow
	{
		/** Points towards the first body. */
		FVector Direction;
		/** Torque per impulse, and the resulting change of the angular velocity. */
		FVector FirstLever, FirstTurn;
		FVector SecondLever, SecondTurn;
		/** Impulse that changes the relative velocity by 1. */
		double Mass = 0;
		double Impulse = 0;
	};
	/** [0] acts along the contact normal, [1] and [2] act as friction in two directions across it. */
	FRow Rows[3];

	/** Computes the rows. Only the direction of the first one has to be set. */
	void Prepare();
	/** Starts with the impulses of the same contact in the last step, so that resting bodies are stable at once, even in a high pile. */
	void StartWith(const FContactConstraint& before);
	/** Removes the velocity that would close more than the gap, and as much of the tangential velocity as friction allows. */
	void Solve(double deltaSeconds);
	/** Moves overlapping bodies apart without changing their velocities. */
	void PushApart() const;
	void Apply(const FRow& row, double impulse) const;

private:
	double GetSpeed(const FRow& row) const;
};
