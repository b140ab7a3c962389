#pragma once

#include "Math/Vector.h"

class FRigidBody;

/**
 * One point in which a moving body touches another, or something that does not move: keeps them apart, and holds them together as
 * far as friction can.
 */
struct FContactConstraint
{
	FRigidBody* First = nullptr;
	/** Null for what does not move by itself. */
	FRigidBody* Second = nullptr;
	/** The scene's numbers of the two bodies. */
	int32 FirstBody = INDEX_NONE;
	int32 SecondBody = INDEX_NONE;
	/** From the centres of mass. */
	FVector FirstArm;
	FVector SecondArm;
	/** How far they are still apart; negative where they reach into each other. */
	double Gap = 0;
	/** How easily each lets itself be moved here, compared with its mass: less where it carries something much heavier. */
	double FirstEase = 1;
	double SecondEase = 1;

	/** What pushes along one direction. */
	struct FRow
	{
		/** Toward the first. */
		FVector Direction;
		/** What a push turns the bodies about, and how fast they then turn. */
		FVector FirstLever, FirstTurn;
		FVector SecondLever, SecondTurn;
		/** How much impulse it takes to change the speed by one. */
		double Mass = 0;
		double Impulse = 0;
	};
	/** Away from each other, and across. */
	FRow Rows[3];

	/** Works out the rows; the first has its direction. */
	void Prepare();
	/** Begins with the impulses that held the same place in the last step: what rests is held at once, however high the pile. */
	void StartWith(const FContactConstraint& before);
	/** Takes the speed that would close more than the gap, and as much of the speed across as friction can. */
	void Solve(double deltaSeconds);
	/** Moves bodies out of each other, without giving them speed. */
	void PushApart() const;
	void Apply(const FRow& row, double impulse) const;

private:
	double GetSpeed(const FRow& row) const;
};
