#include "SampleWay.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Containers/Set.h"
#include "Engine/World.h"
#include "Math/IntPoint.h"

namespace
{
	constexpr double Step = 50.;
	/** Enough for all of the camp. */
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
		FSurroundings(const AQPCharacterPlayer& body, const FBox& thing)
			: Body(body), World(*body.GetWorld()), Thing(thing), Eyes(body.GetPawnViewLocation().Z)
		{
			float radius, halfHeight;
			body.GetCapsuleComponent()->GetScaledCapsuleSize(radius, halfHeight);
			Shape = FCollisionShape::MakeCapsule(radius + Margin, halfHeight - OverStones);
			Start = body.GetActorLocation() + FVector(0, 0, OverStones);
		}

		FVector GetLocation(FIntPoint cell) const { return Start + FVector(cell.X, cell.Y, 0) * Step; }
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

	private:
		static constexpr float Margin = 4.f;
		static constexpr float OverStones = 20.f;

		const AQPCharacterPlayer& Body;
		const UWorld& World;
		const FBox Thing;
		const bool IsPlace = Thing.GetSize().IsZero();
		const double Eyes;
		const FCollisionQueryParams Params{TEXT("SampleWay"), false, &Body};
		FCollisionShape Shape;
		FVector Start;
	};
}

FVector FindSampleWay(
	const AQPCharacterPlayer& body, const FBox& thing, double reach, TFunctionRef<bool(const FVector&)> isEnough)
{
	constexpr double BesideSomebody = 100.;
	const FSurroundings around(body, thing);
	reach += around.IsTaken() ? BesideSomebody : 0.;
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
	for (FOpen next; !open.IsEmpty() && places.Num() < MostPlaces;)
	{
		open.HeapPop(next);
		const FPlace place = places[next.Place];
		const double distance = around.GetDistance(place.Cell);
		end = distance < around.GetDistance(places[end].Cell) ? next.Place : end;
		if (distance < reach && isEnough(around.GetEyes(place.Cell)))
		{
			end = next.Place;
			break;
		}
		for (int32 side = 0; side < 9; ++side)
		{
			const FIntPoint step(side % 3 - 1, side / 3 - 1);
			const FIntPoint cell = place.Cell + step;
			if (!known.Contains(cell) && around.IsFree(cell))
			{
				const double length = place.Length + Step * FMath::Sqrt(double(step.X * step.X + step.Y * step.Y));
				open.HeapPush({length + around.GetDistance(cell), places.Add({cell, next.Place, length})});
			}
			known.Add(cell);
		}
	}
	// Straight on as far as that is free, and one step in any case.
	while (end > 0 && places[end].Before > 0 && !around.IsWayFree(places[end].Cell))
	{
		end = places[end].Before;
	}
	return end > 0 ? around.GetLocation(places[end].Cell) : body.GetActorLocation();
}
