#pragma once

#include "Math/Vector.h"

class FRigidBody;

/** A point at which a simulated body touches another body. Applies impulses that keep the bodies apart, and friction. */
struct FContactConstraint
{
	FRigidBody* First = nullptr;
	/** The body that is touched. Null if it is not simulated. */
	FRigidBody* Second = nullptr;
	/** Indices of the bodies in the scene. */
	int32 FirstBody = INDEX_NONE;
	int32 SecondBody = INDEX_NONE;
	/** Vectors from the center of mass of each body to the contact. */
	FVector FirstArm;
	FVector SecondArm;
	/** Distance between the bodies, in cm. Negative if they overlap. */
	double Gap = 0;
	/** Factors for the inverse masses. A light body below a much heavier one gets less than 1, so it acts heavier. */
	double FirstEase = 1;
	double SecondEase = 1;

	/** Impulse between the two bodies in one direction, and the values that are needed to compute it. */
	struct FRow
	{
		/** Unit vector. A positive impulse pushes the first body in this direction. */
		FVector Direction;
		/** An impulse of 1 changes the first body's angular momentum by FirstLever, and its angular velocity by FirstTurn. */
		FVector FirstLever, FirstTurn;
		/** The same two values for the second body. */
		FVector SecondLever, SecondTurn;
		/** Effective mass of both bodies along Direction: the impulse that changes their relative velocity by 1 cm/s. */
		double Mass = 0;
		double Impulse = 0;
	};
	/** Row 0 acts along the contact normal. Rows 1 and 2 are the friction in two directions along the surface. */
	FRow Rows[3];

	/** Fills Rows. Before this call, only the direction of row 0 has to be set. */
	void Prepare();
	/** Applies the contact's impulses of the last step, so that even high piles are stable immediately. */
	void StartWith(const FContactConstraint& before);
	/** Changes the velocities so that the bodies do not overlap after this step, and applies friction. */
	void Solve(double deltaSeconds);
	/** Moves overlapping bodies apart without changing their velocities. */
	void PushApart() const;
	void Apply(const FRow& row, double impulse) const;

private:
	double GetSpeed(const FRow& row) const;
};
