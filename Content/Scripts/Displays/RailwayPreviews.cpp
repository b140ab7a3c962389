// Part of the build gun's state text: where tracks lead, and what stations, cars and signals are good for

#include "RailwayPreviews.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Directions.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Holograms/Logistics/QPRailroadSignalHologram.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Holograms/Logistics/QPRailroadVehicleHologram.h"
#include "Holograms/Logistics/QPTrainPlatformHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "Splines/SplineUtils.h"
#include "ThingNames.h"

namespace
{
	constexpr double Meter = 100;

	/** Returns what the build gun would hit if the player looked at this place. */
	FHitResult FindHitAt(const AQPCharacterPlayer& body, const FVector& place)
	{
		FVector eyes;
		FRotator view;
		body.GetActorEyesViewPoint(eyes, view);
		const AQPBuildGun* const gun = body.GetBuildGun();
		return gun ? gun->TraceFrom(body, eyes, (place - eyes).GetSafeNormal(), gun->GetBuildGunRange(), false) : FHitResult();
	}

	/** Warns if a platform is at the end of the station where trains leave, because no cars stop there. */
	FString TellUselessPlatform(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPTrainPlatformHologram* const platform = Cast<AQPTrainPlatformHologram>(&preview);
		const auto* const station = platform ? Cast<AQPBuildableRailroadStation>(platform->GetSnappedBuilding()) : nullptr;
		const auto isBehind = [station](const FVector& place)
		{ return ((place - station->GetActorLocation()) | station->GetActorForwardVector()) < 0; };
		if (!body || !station || preview.GetBuildClass()->IsChildOf<AQPBuildableRailroadStation>() ||
			isBehind(preview.GetActorLocation()))
		{
			return FString();
		}
		const FString text = TEXT("; no cars stop there: look at the other end of the station");
		const auto* const end = station->GetPlatformConnections().FindByPredicate(
			[&](const UQPTrainPlatformConnection* connection) { return isBehind(connection->GetComponentLocation()); });
		if (!end || (*end)->IsConnected())
		{
			return text + TEXT(", where the last platform is");
		}
		FVector center, extent;
		station->GetActorBounds(true, center, extent);
		const FVector aim = center + ((*end)->GetComponentLocation() - station->GetActorLocation()) / 2;
		// The near end of the station can hide the other one.
		const FHitResult hit = FindHitAt(*body, aim);
		// From afar, whole degrees could miss the station.
		constexpr double Precision = 0.1;
		return text + (hit.GetActor() == station && isBehind(hit.ImpactPoint) ? TEXT(" with ") + TellTurnTo(*body, aim, Precision)
																			  : FString(TEXT(" from another side")));
	}

	/**
	 * Returns length and bend of a track that leads from the direction `start` to the direction `end`, as its preview shows them: "36 m long,
	 * turns 12 degrees to the right"
	 */
	FString DescribeTrack(double length, const FVector& start, const FVector& end)
	{
		const int32 degrees = FMath::RoundToInt(FRotator::NormalizeAxis(end.Rotation().Yaw - start.Rotation().Yaw));
		const FString bend = degrees == 0 ? FString(TEXT("straight"))
										  : FString::Printf(TEXT("turns %d degrees to the %s"), FMath::Abs(degrees),
												degrees > 0 ? TEXT("right") : TEXT("left"));
		return FString::Printf(TEXT("%.0f m long, %s"), length / Meter, *bend);
	}

	/** Returns length and turn of a track, so that players can see whether a circle will close. At its start, returns where it leads. */
	FString TellCourse(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPRailroadTrackHologram* const track = Cast<AQPRailroadTrackHologram>(&preview);
		const bool isAtStart =
			track && (track->GetCurrentBuildStep() == ESplineHologramBuildStep::SHBS_FindStart || track->GetLength() < Meter);
		if (isAtStart && body && track->IsConnectionSnapped(false))
		{
			return TEXT("; leads ") + TellSide(*body, track->GetSnappedConnectionComponents()[0]->GetForwardVector());
		}
		if (!track || isAtStart)
		{
			return FString();
		}
		const TArray<FSplinePointData> points = track->GetSplineData();
		return TEXT("; ") + DescribeTrack(track->GetLength(), points[0].LeaveTangent, points.Last().ArriveTangent) +
			   TEXT("; its end connects to ") + (track->IsConnectionSnapped(true) ? TEXT("a track") : TEXT("nothing"));
	}

	/** Tells players if an engine faces the wrong way. An engine only pulls cars that are behind it. */
	FString TellWhereEnginesLook(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPRailroadVehicleHologram* const car = Cast<AQPRailroadVehicleHologram>(&preview);
		const AQPRailroadVehicle* const neighbour = car ? car->GetSnappedVehicle() : nullptr;
		const bool isEngine = preview.GetBuildClass()->IsChildOf<AQPLocomotive>();
		if (!neighbour)
		{
			TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
			preview.GetConstructDisqualifiers(reasons);
			const bool hasTrack = !reasons.Contains(UQPCDMustHaveRailRoadTrack::StaticClass());
			return car && isEngine && body && hasTrack
					   ? TEXT("; will drive ") + TellSide(*body, preview.GetActorForwardVector()) +
							 TEXT("; to drive back, a train needs another engine at its other end; ") + GetTurningKey(body) +
							 TEXT(" rotates it")
					   : FString();
		}
		const FVector way = preview.GetActorLocation() - neighbour->GetActorLocation();
		if (neighbour->IsA<AQPLocomotive>() && (way | neighbour->GetActorForwardVector()) > 0)
		{
			return TEXT("; in front of an engine, which cannot pull then: place it behind the engine");
		}
		return isEngine && (way | preview.GetActorForwardVector()) < 0
				   ? TEXT("; faces the train, so it cannot pull: rotate it with ") + GetTurningKey(body)
				   : FString();
	}

	/** Returns the driving direction of the trains that the signal stops, because players cannot see it from the signal. */
	FString TellWhatSignalStops(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPRailroadSignalHologram* const signal = Cast<AQPRailroadSignalHologram>(&preview);
		if (!body || !signal || preview.GetUpgradedActor() || !preview.CanConstruct())
		{
			return FString();
		}
		const FString text = TEXT("; for trains that drive ") + TellGuardedWay(*body, preview) + TEXT("; ");
		const UQPRailroadTrackConnectionComponent* const end = signal->GetSnappedConnection();
		const UQPRailroadTrackConnectionComponent* const next = end ? end->GetConnection() : nullptr;
		if (!next)
		{
			return text + GetTurningKey(body) + TEXT(" rotates it");
		}
		// Where two tracks meet, the signal is for trains that leave the track at which the player looks.
		return text + TEXT("for the opposite direction, look at the other track") + TellTurnToTrack(*body, *next, Meter);
	}

	/** Returns the tightest radius of a track between these places. 0 if that track would be longer than `maxLength`. */
	double FindRadius(const FVector (&places)[2], const FVector (&directions)[2], double maxLength)
	{
		constexpr int32 NumParts = 24;
		FSplinePointData first = {places[0], directions[0], directions[0]}, last = {places[1]};
		FSplineUtils::CalcAutoCurveSpline(first, last);
		const double tangent = first.LeaveTangent.Size();
		double radius = TNumericLimits<double>::Max(), length = 0;
		FVector place = places[0], step = directions[0];
		for (int32 part = 1; part <= NumParts; ++part)
		{
			const FVector before = Exchange(place, FMath::CubicInterp(places[0], directions[0] * tangent, places[1],
													   directions[1] * tangent, double(part) / NumParts));
			const FVector stepBefore = Exchange(step, place - before);
			const double turn = FMath::Acos(FMath::Clamp(stepBefore.GetSafeNormal2D() | step.GetSafeNormal2D(), -1., 1.));
			radius = turn > 0 ? FMath::Min(radius, step.Size2D() / turn) : radius;
			length += step.Size();
		}
		return length > maxLength ? 0. : radius;
	}
}

FString TellShorterTrack(const AQPRailroadTrackHologram& preview)
{
	constexpr double Reserve = 1.1;
	const TArray<UQPRailroadTrackConnectionComponent*> ends = preview.GetSnappedConnectionComponents();
	for (float excess = Meter; ends.Num() == 2 && excess < preview.GetMaxLength(); excess += Meter)
	{
		for (const int32 index : {0, 1})
		{
			const AQPBuildableRailroadTrack* const track = ends[index]->GetTrack();
			const float rest = track ? track->GetLength() - excess : 0.f;
			// A track that also leads elsewhere has to keep its length.
			if (!track || ends[index]->IsConnected() || track->GetIsOwnedByPlatform() || rest < track->GetMeshLength())
			{
				continue;
			}
			FVector places[] = {ends[0]->GetComponentLocation(), ends[1]->GetComponentLocation()};
			FVector directions[] = {ends[0]->GetForwardVector(), -ends[1]->GetForwardVector()};
			const FVector direction = directions[index];
			track->GetWorldLocationAndDirectionAtDistance(
				track->GetConnection(1) == ends[index] ? rest : excess, places[index], directions[index]);
			directions[index] *= FMath::Sign(directions[index] | direction);
			if (FindRadius(places, directions, preview.GetMaxLength()) > preview.GetMinBendRadius() * Reserve)
			{
				const FVector start = -ends[index]->GetOpposite()->GetForwardVector();
				return FString::Printf(TEXT(". Dismantle %s, and build it again %.0f m shorter: %s"), *GetFullName(*track),
					excess / Meter, *DescribeTrack(rest, start, index == 0 ? directions[0] : -directions[1]));
			}
		}
	}
	return FString();
}

FString TellTurnToTrack(const AQPCharacterPlayer& body, const UQPRailroadTrackConnectionComponent& end, double inside)
{
	// Players have to look at the top of the track, because from a distance they would hit the track far in front of its end.
	const FVector place = end.GetComponentLocation() - end.GetForwardVector() * inside;
	FHitResult top;
	body.GetWorld()->LineTraceSingleByChannel(top, place + FVector(0, 0, 2 * Meter), place, BuildGunChannel);
	const FVector aim = top.bBlockingHit ? top.ImpactPoint : place;
	constexpr double Precision = 0.01;
	return FindHitAt(body, aim).GetActor() == end.GetOwner() ? TEXT(" with ") + TellTurnTo(body, aim, Precision)
															 : FString(TEXT(" from another side"));
}

FString TellOfRailway(const AQPCharacterPlayer* body, const AQPHologram& preview)
{
	return TellUselessPlatform(body, preview) + TellCourse(body, preview) + TellWhereEnginesLook(body, preview) +
		   TellWhatSignalStops(body, preview);
}
