#include "Simulation/ContactConstraint.h"

#include "Simulation/RigidBody.h"

namespace
{
	constexpr double Friction = 0.7;
	/** Depth of an overlap that is not corrected, in cm. It keeps resting bodies in contact. */
	constexpr double AllowedDepth = 0.1;
	/**
	 * If a heavy body lies on a light one, the light body reacts as if the heavy one had at most this multiple of its mass. Otherwise,
	 * thousands of iterations would be necessary to compute the impulses, for example if a crate carries a wagon.
	 */
	constexpr double MaxMassRatio = 3;
}

double FContactConstraint::GetSpeed(const FRow& row) const
{
	double speed = (First->Instance.LinearVelocity | row.Direction) + (First->Instance.AngularVelocity | row.FirstLever);
	if (Second)
	{
		speed -= (Second->Instance.LinearVelocity | row.Direction) + (Second->Instance.AngularVelocity | row.SecondLever);
	}
	return speed;
}

void FContactConstraint::Apply(const FRow& row, double impulse) const
{
	First->Instance.LinearVelocity += row.Direction * (impulse * First->InverseMass * FirstEase);
	First->Instance.AngularVelocity += row.FirstTurn * impulse;
	if (Second)
	{
		Second->Instance.LinearVelocity -= row.Direction * (impulse * Second->InverseMass * SecondEase);
		Second->Instance.AngularVelocity -= row.SecondTurn * impulse;
	}
}

void FContactConstraint::Prepare()
{
	const FVector& normal = Rows[0].Direction;
	constexpr double Upright = 0.5;
	if (Second && FMath::Abs(normal.Z) > Upright)
	{
		const bool isFirstAbove = normal.Z > 0;
		const double above = isFirstAbove ? First->InverseMass : Second->InverseMass;
		const double below = isFirstAbove ? Second->InverseMass : First->InverseMass;
		(isFirstAbove ? SecondEase : FirstEase) = FMath::Min(1., above * MaxMassRatio / below);
	}
	Rows[1].Direction = (normal ^ (FMath::Abs(normal.Z) < 0.9 ? FVector::UpVector : FVector::ForwardVector)).GetSafeNormal();
	Rows[2].Direction = normal ^ Rows[1].Direction;
	for (FRow& row : Rows)
	{
		row.FirstLever = FirstArm ^ row.Direction;
		row.FirstTurn = First->ResistTurn(row.FirstLever) * FirstEase;
		double ease = First->InverseMass * FirstEase + (row.FirstTurn | row.FirstLever);
		if (Second)
		{
			row.SecondLever = SecondArm ^ row.Direction;
			row.SecondTurn = Second->ResistTurn(row.SecondLever) * SecondEase;
			ease += Second->InverseMass * SecondEase + (row.SecondTurn | row.SecondLever);
		}
		row.Mass = 1 / ease;
	}
}

void FContactConstraint::StartWith(const FContactConstraint& before)
{
	FVector impulse;
	for (const FRow& row : before.Rows)
	{
		impulse += row.Direction * row.Impulse;
	}
	for (FRow& row : Rows)
	{
		row.Impulse = impulse | row.Direction;
	}
	Rows[0].Impulse = FMath::Max(Rows[0].Impulse, 0.);
}

void FContactConstraint::Solve(double deltaSeconds)
{
	const double hold = Friction * Rows[0].Impulse;
	for (FRow* const row : {&Rows[1], &Rows[2]})
	{
		const double wanted = FMath::Clamp(row->Impulse - GetSpeed(*row) * row->Mass, -hold, hold);
		Apply(*row, wanted - row->Impulse);
		row->Impulse = wanted;
	}
	FRow& row = Rows[0];
	const double allowed = FMath::Max(Gap, 0.) / deltaSeconds;
	const double wanted = FMath::Max(row.Impulse - (GetSpeed(row) + allowed) * row.Mass, 0.);
	Apply(row, wanted - row.Impulse);
	row.Impulse = wanted;
}

void FContactConstraint::PushApart() const
{
	constexpr double Share = 0.3;
	constexpr double Farthest = 10;
	const FVector& away = Rows[0].Direction;
	const double between = (First->Push - (Second ? Second->Push : FVector::ZeroVector)) | away;
	const double missing = FMath::Min((-Gap - AllowedDepth) * Share, Farthest) - between;
	if (missing > 0)
	{
		// Even a very heavy body is moved a little. So a light body that is stuck below it can get free.
		constexpr double LeastShare = 0.2;
		const double firstShare =
			Second ? FMath::Clamp(First->InverseMass / (First->InverseMass + Second->InverseMass), LeastShare, 1 - LeastShare)
				   : 1;
		First->Push += away * (missing * firstShare);
		if (Second)
		{
			Second->Push -= away * (missing * (1 - firstShare));
		}
	}
}
