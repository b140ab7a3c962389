#include "Holograms/Logistics/PipeRiserRoute.h"

#include "Components/SplineComponent.h"
#include "Splines/SplineBuilder.h"
#include "Splines/SplineUtils.h"

FPipeRiserRoute::FPipeRiserRoute(FSplineBuilder& builder, const FVector& start, const FVector& startNormal, float startClearance,
	const FVector& end, const FVector& endNormal, float bendRadius)
	: Builder(builder)
	, Start(start)
	, Away(startNormal)
	, StartClearance(startClearance)
	, From(start + startNormal * startClearance)
	, To(end)
	, Normal(endNormal)
	, Radius(bendRadius)
{
	constexpr double Steep = 0.9;
	const FVector way = To - From;
	Run = float(way.Size2D());
	RunDirection = way.GetSafeNormal2D();
	Vertical = way.Z > 0 ? FVector::UpVector : FVector::DownVector;
	const FVector across = FMath::Abs(Away.Z) < Steep ? Away ^ FVector::UpVector : Away ^ way;
	Side = (across ^ Away).GetSafeNormal();
	Side = (Side | way) < 0 ? -Side : Side;
}

void FPipeRiserRoute::Begin()
{
	Builder.Start(Start, Away);
	Builder.AddSegment(From, Away * (0.1 * StartClearance));
}

bool FPipeRiserRoute::LayStraight(const FVector& end, const FVector& normal)
{
	return FSplineUtils::BuildStraightSpline3D(Builder, end, normal, 0.998f);
}

bool FPipeRiserRoute::LayBends(const FVector& end, const FVector& normal)
{
	return FSplineUtils::BuildBendStraightBendSpline3D(Builder, Radius, Radius, end, normal);
}

bool FPipeRiserRoute::Lay()
{
	constexpr float LeastRise = 2.55f;
	constexpr float LeastRun = 1.1f;
	constexpr float ShortRun = 2.05f;
	const auto tryFromStart = [this](bool (FPipeRiserRoute::*lay)())
	{
		Begin();
		return (this->*lay)();
	};
	const bool hasRiser = FMath::Abs(To.Z - From.Z) > LeastRise * Radius && Run > LeastRun * Radius;
	if (hasRiser && Run < ShortRun * Radius && tryFromStart(&FPipeRiserRoute::LayRiser))
	{
		return true;
	}
	if (hasRiser && Run >= ShortRun * Radius && !Side.IsZero() &&
		(tryFromStart(&FPipeRiserRoute::LayAlongLines) || tryFromStart(&FPipeRiserRoute::LayRiserAtEnd)))
	{
		return true;
	}
	Begin();
	return LayBends(To, Normal);
}

bool FPipeRiserRoute::LayRiser()
{
	constexpr double Steep = 0.6;
	constexpr double Level = 0.1;
	if ((Vertical | Away) > Steep)
	{
		const FVector top(From.X, From.Y, To.Z - Radius * Vertical.Z);
		return FMath::Abs(Normal.Z) < Level && LayStraight(top, -Vertical) && LayBends(To, Normal);
	}
	const FVector foot(To.X, To.Y, From.Z + Radius * Vertical.Z);
	return (Vertical | Normal) < -Steep && FMath::Abs(Away.Z) < Level && LayBends(foot, -Vertical) && LayStraight(To, Normal);
}

bool FPipeRiserRoute::LayAlongLines()
{
	constexpr float Parallel = 0.18f;
	const float tilt = float(Side | Normal);
	if (FMath::Abs(tilt) <= Parallel)
	{
		return false;
	}
	// Corner between the straight first and last parts of the pipe.
	const FVector corner = To + Normal * ((Side | (From - To)) / tilt);
	const float endLength = float((corner - To) | Normal);
	if (endLength <= 0)
	{
		return LayBehind(endLength);
	}
	const float offset = float((To - corner) | RunDirection);
	if (endLength >= 1.9f * Run + 300 || offset >= 1.1f * Run + 220 || offset <= -(0.2f * Run + 220 + 2 * Radius))
	{
		return false;
	}
	const float bend = float(1 - (Away | Normal)) * Radius;
	const float startLeg = float((corner - From) | Away) - bend;
	const float endLeg = endLength - bend;
	const float longLeg = 2 * Radius;
	if (startLeg <= 0 || endLeg <= 0)
	{
		return false;
	}
	if (startLeg >= longLeg && endLeg >= longLeg)
	{
		return LayBetweenLines(corner, endLeg);
	}
	if (startLeg <= longLeg && endLeg <= longLeg)
	{
		return false;
	}
	return startLeg < endLeg ? LayStraight(From + Away * startLeg, -Away) && LayBends(To, Normal)
							 : LayBends(To + Normal * endLeg, Normal) && LayStraight(To, Normal);
}

bool FPipeRiserRoute::LayBetweenLines(const FVector& corner, float endLeg)
{
	constexpr double Rising = 0.01;
	const double startLength = FMath::Abs(Away.Z) > Rising ? (corner.Z - From.Z) / Away.Z : 0;
	const FVector middle = (From + Away * startLength + corner) / 2;
	const FVector aside = middle - Start;
	const float offset = float(FMath::Abs(aside.Y * RunDirection.X - RunDirection.Y * aside.X));
	const double room = 3 * Radius;
	const bool isAbove = middle.Z > FMath::Max(From.Z, To.Z) + room;
	const bool isBelow = middle.Z < FMath::Min(From.Z, To.Z) - room;
	FVector place = To + Normal * endLeg;
	FVector normal = Normal;
	if (isAbove || isBelow)
	{
		place = To + Normal * FMath::Min(float(room), endLeg);
	}
	else if (offset >= 2.5f * Radius && endLeg >= 3.5f * Radius)
	{
		const bool isFarAside = offset > 0.3f * Run;
		place = isFarAside ? To + Normal * (0.2 * Run) : middle;
		normal = isFarAside ? Normal : (middle - To).GetSafeNormal();
	}
	return LayBends(place, normal) && LayBends(To, Normal);
}

bool FPipeRiserRoute::LayBehind(float endLength)
{
	constexpr double Upright = 0.2;
	constexpr double Facing = 0.85;
	if (endLength >= -Radius)
	{
		return false;
	}
	const double facing = Normal | Vertical;
	FVector turn(To.X + Radius * Normal.X, To.Y + Radius * Normal.Y, From.Z + Radius * (Away.Z + Vertical.Z));
	if (facing > Facing)
	{
		turn -= RunDirection * (2 * Radius * facing);
	}
	if (FMath::Abs(Side.Z) > Upright)
	{
		// Moves `turn` up or down to the line on which the pipe starts, unless that is far above or below both ends.
		const FVector onLine = turn + Vertical * ((Side | (From - turn)) / (Side | Vertical));
		const double room = 2 * Radius + 0.2 * FVector::Dist(From, To);
		if (onLine.Z <= FMath::Max(From.Z, To.Z) + room && onLine.Z >= FMath::Min(From.Z, To.Z) - room)
		{
			turn = onLine;
		}
	}
	if (FMath::Abs(turn.Z - To.Z) <= ((Side | Vertical) + 1 - facing) * Radius || (Away | (turn - From)) <= 0)
	{
		return false;
	}
	const FVector back = turn.Z > To.Z ? FVector::DownVector : FVector::UpVector;
	const FVector riser = turn + back * (FMath::Abs(1 - (back | Away)) * Radius);
	const double height = FMath::Abs(riser.Z - To.Z);
	if (height <= FMath::Min(1 - (back | Normal), 1.) * Radius + 10 || (back != Vertical && height >= 3.5 * Radius))
	{
		return false;
	}
	return LayBends(riser, -back) && LayBends(To, Normal);
}

bool FPipeRiserRoute::LayRiserAtEnd()
{
	const double facing = Normal | Vertical;
	FVector foot(To.X + Radius * Normal.X, To.Y + Radius * Normal.Y, From.Z + Radius * (Away.Z + Vertical.Z));
	if (facing > 0.85)
	{
		foot -= RunDirection * (2 * Radius);
	}
	else if (facing > 0.35)
	{
		const FVector aside = Normal.GetSafeNormal2D() * (Radius * (1 + facing));
		foot = FVector(To.X + aside.X, To.Y + aside.Y, foot.Z);
	}
	return LayBends(foot, -Vertical) && LayBends(To, Normal);
}
