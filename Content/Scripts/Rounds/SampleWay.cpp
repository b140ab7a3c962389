#include "SampleWay.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Containers/Set.h"
#include "Engine/World.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Math/IntPoint.h"

namespace
{
	constexpr double Step = 50.;
	/** Leads round what is as long as a train. */
	constexpr double LongStep = 200.;
	constexpr int32 MostPlaces = 4000;

	struct FPlace
	{
		FIntPoint Cell;
		int32 Before;
		double Length;
	};

	/** The world as somebody on foot meets it. */
	class FSurroundings
	{
	public:
		FSurroundings(const AQPCharacterPlayer& body, const FBox& thing, double stride)
			: Stride(stride)
			, OverStones(body.GetCharacterMovement()->MaxStepHeight / 2)
			, Body(body)
			, World(*body.GetWorld())
			, Thing(thing)
			, Eyes(body.GetPawnViewLocation().Z)
		{
			float radius, halfHeight;
			body.GetCapsuleComponent()->GetScaledCapsuleSize(radius, halfHeight);
			Shape = FCollisionShape::MakeCapsule(radius + Margin, halfHeight - OverStones);
			Slim = FCollisionShape::MakeCapsule(radius - Margin, halfHeight - OverStones);
			Start = body.GetActorLocation() + FVector(0, 0, OverStones);
		}

		FVector GetLocation(FIntPoint cell) const { return Start + FVector(cell.X, cell.Y, 0) * Stride; }
		double GetDistance(FIntPoint cell) const
		{
			const FVector location = GetLocation(cell);
			return FVector::Dist2D(Thing.GetClosestPointTo(location), location);
		}
		bool IsFree(FIntPoint cell) const
		{
			return !World.OverlapBlockingTestByChannel(GetLocation(cell), FQuat::Identity, ECC_Pawn, Shape, Params);
		}
		bool IsWayFree(FIntPoint cell) const
		{
			FHitResult hit;
			return !World.SweepSingleByChannel(hit, Start, GetLocation(cell), FQuat::Identity, ECC_Pawn, Shape, Params);
		}
		/** Much fits between two places that are a long step apart. Whoever leans on a wall still gets away from it. */
		bool IsStepFree(FIntPoint from, FIntPoint to) const
		{
			FHitResult hit;
			return Stride <= Step ||
				   !World.SweepSingleByChannel(hit, GetLocation(from), GetLocation(to), FQuat::Identity, ECC_Pawn, Slim, Params);
		}
		/** Whether it is a place where somebody else stands, or something. */
		bool IsTaken() const
		{
			const FVector place(Thing.GetCenter().X, Thing.GetCenter().Y, Start.Z);
			return IsPlace && World.OverlapBlockingTestByChannel(place, FQuat::Identity, ECC_Pawn, Shape, Params);
		}
		FVector GetEyes(FIntPoint cell) const
		{
			const FVector location = GetLocation(cell);
			return FVector(location.X, location.Y, Eyes);
		}

		const double Stride;

	private:
		static constexpr float Margin = 4.f;
		/** The capsule is raised and shortened by this much: nothing that one steps over is in the way. */
		const float OverStones;

		const AQPCharacterPlayer& Body;
		const UWorld& World;
		const FBox Thing;
		const bool IsPlace = Thing.GetSize().IsZero();
		const double Eyes;
		const FCollisionQueryParams Params{TEXT("SampleWay"), false, &Body};
		FCollisionShape Shape;
		FCollisionShape Slim;
		FVector Start;
	};
}

/** Whether there is such a way. If not, it ends as near as one comes. */
static bool FindWay(const FSurroundings& around, double reach, TFunctionRef<bool(const FVector&)> isEnough,
	TFunctionRef<bool(const FVector&)> isBetter, bool& outIsLost, FVector& outNext, bool& outIsEnd)
{
	constexpr double AFewSteps = 2000.;
	TArray<FPlace> places = {{FIntPoint(0, 0), INDEX_NONE, 0.}};
	TSet<FIntPoint> known = {places[0].Cell};
	// The next to look at comes first: the one on the way that seems shortest.
	struct FOpen
	{
		double Length;
		int32 Place;
		bool operator<(const FOpen& other) const { return Length < other.Length; }
	};
	TArray<FOpen> open = {{around.GetDistance(places[0].Cell), 0}};
	int32 end = 0;
	bool isFound = false;
	double longest = UE_BIG_NUMBER;
	for (FOpen next; !open.IsEmpty() && places.Num() < MostPlaces;)
	{
		open.HeapPop(next);
		if (next.Length > longest)
		{
			break;
		}
		const FPlace place = places[next.Place];
		const double distance = around.GetDistance(place.Cell);
		end = !isFound && distance < around.GetDistance(places[end].Cell) ? next.Place : end;
		const FVector eyes = around.GetEyes(place.Cell);
		const bool isBest = distance < reach && isBetter(eyes);
		if (distance < reach && (isBest || !isFound) && isEnough(eyes))
		{
			end = next.Place;
			isFound = true;
			longest = next.Length + AFewSteps;
			if (isBest)
			{
				break;
			}
		}
		for (int32 side = 0; side < 9; ++side)
		{
			const FIntPoint step(side % 3 - 1, side / 3 - 1);
			const FIntPoint cell = place.Cell + step;
			if (known.Contains(cell) || !around.IsStepFree(place.Cell, cell))
			{
				continue;
			}
			known.Add(cell);
			if (around.IsFree(cell))
			{
				const double length = place.Length + around.Stride * FMath::Sqrt(double(step.X * step.X + step.Y * step.Y));
				open.HeapPush({length + around.GetDistance(cell), places.Add({cell, next.Place, length})});
			}
		}
	}
	outIsLost = !isFound && places.Num() >= MostPlaces;
	// Straight on as far as that is free, and one step in any case.
	const int32 last = end;
	while (end > 0 && places[end].Before > 0 && !around.IsWayFree(places[end].Cell))
	{
		end = places[end].Before;
	}
	outNext = around.GetLocation(places[end].Cell);
	outIsEnd = end == last;
	return isFound;
}

FVector FindSampleWay(const AQPCharacterPlayer& body, const FBox& thing, double reach,
	TFunctionRef<bool(const FVector&)> isEnough, TFunctionRef<bool(const FVector&)> isBetter, bool& outIsEnd)
{
	constexpr double BesideSomebody = 100.;
	const FSurroundings around(body, thing, Step);
	reach += around.IsTaken() ? BesideSomebody : 0.;
	bool isLost = false, isFarEnd = false;
	FVector next, farNext;
	if (!FindWay(around, reach, isEnough, isBetter, isLost, next, outIsEnd) && isLost &&
		FindWay(FSurroundings(body, thing, LongStep), FMath::Max(reach, LongStep), isEnough, isBetter, isLost, farNext, isFarEnd))
	{
		outIsEnd = isFarEnd;
		return farNext;
	}
	return next;
}
