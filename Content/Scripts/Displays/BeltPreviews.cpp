// Part of the build gun's state text: how much room belts need, and where lifts lead

#include "BeltPreviews.h"

#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Directions.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Holograms/Logistics/QPConveyorAttachmentHologram.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Holograms/Logistics/QPConveyorLiftHologram.h"
#include "Holograms/QPFactoryHologram.h"
#include "SampleContent.h"
#include "ThingNames.h"

namespace
{
	constexpr double Meter = 100;
	/** Things are on different storeys if the difference of their heights is greater, in cm. Walls are 4 m high. */
	constexpr double Storey = 3 * Meter;
	/** Minimum cosine of the angle between the direction of a connection and the straight way to the other end */
	constexpr double Away = -0.3;
	/** Maximum cosine of the angle between the directions of two connections that face each other */
	constexpr double FaceToFace = -0.999;
	/** Maximum distance between the axes of two connections that are directly in front of each other, in cm */
	constexpr double InLine = 5;

	/** Returns the nearest free connection that fits to `end` and for which `isWanted` returns true. */
	const UQPFactoryConnectionComponent* FindPartner(
		const UQPFactoryConnectionComponent& end, TFunctionRef<bool(const UQPFactoryConnectionComponent& other)> isWanted)
	{
		constexpr float Near = 1200.f;
		const FVector place = end.GetConnectorLocation();
		const EFactoryConnectionDirection wanted = end.GetCompatibleSnapDirection();
		TArray<UQPFactoryConnectionComponent*> others;
		UQPFactoryConnectionComponent::FindAllOverlappingConnections(
			others, end.GetWorld(), place, Near, end.GetConnector(), wanted);
		const UQPFactoryConnectionComponent* nearest = nullptr;
		double best = TNumericLimits<double>::Max();
		for (const UQPFactoryConnectionComponent* const other : others)
		{
			const double distance = FVector::Dist(other->GetConnectorLocation(), place);
			if (other->GetDirection() == wanted && !other->IsConnected() && distance < best && isWanted(*other))
			{
				nearest = other;
				best = distance;
			}
		}
		return nearest;
	}

	/** Returns true if a belt can connect the two: they do not face away from each other, and are on the same storey. */
	bool CanBeltReach(const UQPFactoryConnectionComponent& end, const UQPFactoryConnectionComponent& other)
	{
		const FVector way = other.GetConnectorLocation() - end.GetConnectorLocation();
		const FVector direction = way.GetSafeNormal();
		return FMath::Abs(way.Z) < Storey && (end.GetConnectorNormal() | direction) > Away &&
			   (other.GetConnectorNormal() | -direction) > Away;
	}

	/**
	 * Returns how to place the machine directly in front of a connection to which no belt fits: ", or 1.0 m to the left, directly in front of
	 * it". Empty if it stands there already.
	 */
	FString TellWayInFront(
		const AQPCharacterPlayer& body, const AQPFactoryHologram& machine, const UQPFactoryConnectionComponent& other)
	{
		const FVector normal = other.GetConnectorNormal();
		TOptional<FVector> shortest;
		for (const UQPFactoryConnectionComponent* const end : machine.GetCachedFactoryConnectionComponents())
		{
			const FVector way = other.GetConnectorLocation() - end->GetConnectorLocation();
			const FVector aside = FVector::VectorPlaneProject(way, normal) * FVector(1, 1, 0);
			if (end->GetDirection() == other.GetCompatibleSnapDirection() && (end->GetConnectorNormal() | normal) < FaceToFace &&
				(!shortest || aside.Size() < shortest->Size()))
			{
				shortest = aside;
			}
		}
		return !shortest                   ? FString(TEXT(", or rotate it until the two face each other"))
			   : shortest->Size() < InLine ? FString()
										   : FString::Printf(TEXT(", or %.1f m %s, directly in front of it"),
												 shortest->Size() / Meter, *TellSide(body, shortest->GetSafeNormal()));
	}

	/** Returns how much higher something is: "; Floor is 4 m higher", or "; level with Floor" */
	FString TellRiseTo(const FString& name, double rise)
	{
		const int32 meters = FMath::RoundToInt(rise / Meter);
		return meters == 0 ? TEXT("; level with ") + name
						   : FString::Printf(
								 TEXT("; %s is %d m %s"), *name, FMath::Abs(meters), meters > 0 ? TEXT("higher") : TEXT("lower"));
	}

	/**
	 * Compares the height of a lift's second end with the storey that the player wants to reach: with a free connection there, or else with
	 * a floor beside the lift.
	 */
	FString TellStorey(
		const AQPCharacterPlayer& body, const UQPFactoryConnectionComponent& foot, const UQPFactoryConnectionComponent& end)
	{
		const FVector start = foot.GetComponentLocation();
		const FVector place = end.GetComponentLocation();
		const auto isOnOtherStorey = [&](double height) { return (height - start.Z) * FMath::Sign(place.Z - start.Z) >= Storey; };
		if (const auto* const partner = FindPartner(
				end, [&](const UQPFactoryConnectionComponent& other) { return isOnOtherStorey(other.GetConnectorLocation().Z); }))
		{
			return TellRiseTo(DescribeEndAsSeen(*partner, &body), partner->GetConnectorLocation().Z - place.Z);
		}
		constexpr double Beside = 3 * Meter;
		constexpr double MostRise = 12 * Meter;
		/** Height of belts above their floor. */
		constexpr double AboveFloor = Meter;
		const AActor* nearest = nullptr;
		double rise = TNumericLimits<double>::Max();
		for (const double yaw : {0., 90., 180., 270.})
		{
			const FVector top = place + FRotator(0, yaw, 0).Vector() * Beside + FVector(0, 0, MostRise);
			TArray<FHitResult> hits;
			end.GetWorld()->LineTraceMultiByChannel(hits, top, top - FVector(0, 0, 2 * MostRise), BuildGunChannel,
				FCollisionQueryParams::DefaultQueryParam, FCollisionResponseParams(ECR_Overlap));
			for (const FHitResult& hit : hits)
			{
				const AActor* const thing = FindThing(hit);
				const double height = hit.ImpactPoint.Z + AboveFloor;
				if (thing && thing->IsA<AQPBuildableFoundation>() && isOnOtherStorey(height) &&
					FMath::Abs(height - place.Z) < FMath::Abs(rise))
				{
					nearest = thing;
					rise = height - place.Z;
				}
			}
		}
		return nearest ? TellRiseTo(GetThingName(*nearest), rise) : FString();
	}

	/** Returns whether the second end of a lift faces the building where the lift begins, such as ", away from Mixing Plant 3". */
	FString TellWhereEndPoints(const AQPConveyorLiftHologram& lift, const UQPFactoryConnectionComponent& end)
	{
		constexpr double Nearly = 0.9;
		const UQPFactoryConnectionComponent* const start = lift.GetSnappedConnection(0);
		const double alignment = start ? start->GetConnectorNormal() | end.GetConnectorNormal() : 0.;
		return FMath::Abs(alignment) < Nearly
				   ? FString()
				   : (alignment > 0 ? TEXT(", away from ") : TEXT(", toward ")) + GetFullName(*start->GetOwner());
	}

	/** Returns true if the belt ends at a building with a free outlet. The player may have wanted to start there. */
	bool IsMeantForOutlet(const AQPSupportedSplineHologram& line)
	{
		const UQPFactoryConnectionComponent* const partner = Cast<UQPFactoryConnectionComponent>(line.GetSnappedConnection(1));
		bool hasOutlet = false;
		if (partner && !line.GetSnappedConnection(0))
		{
			partner->GetOwner()->ForEachComponent<UQPFactoryConnectionComponent>(false,
				[&](const UQPFactoryConnectionComponent* end)
				{ hasOutlet |= end->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT && !end->IsConnected(); });
		}
		return hasOutlet;
	}

	/**
	 * Returns another free outlet or inlet of one building that is directly in front of the other building's, with room for a belt. Null if
	 * there is none.
	 */
	const UQPFactoryConnectionComponent* FindStraightEnd(const AQPSupportedSplineHologram& line)
	{
		const UQPFactoryConnectionComponent* found = nullptr;
		for (const int32 end : {0, 1})
		{
			const auto* const used = Cast<UQPFactoryConnectionComponent>(line.GetSnappedConnection(end));
			const auto* const other = Cast<UQPFactoryConnectionComponent>(line.GetSnappedConnection(1 - end));
			if (!used || !other)
			{
				continue;
			}
			const FVector normal = other->GetConnectorNormal();
			used->GetOwner()->ForEachComponent<UQPFactoryConnectionComponent>(false,
				[&](const UQPFactoryConnectionComponent* twin)
				{
					const FVector way = twin->GetConnectorLocation() - other->GetConnectorLocation();
					const bool isStraight = (way | normal) > line.GetMinChordLength() &&
											FVector::VectorPlaneProject(way, normal).Size() < InLine &&
											(twin->GetConnectorNormal() | normal) < FaceToFace;
					found = isStraight && twin->GetDirection() == used->GetDirection() && !twin->IsConnected() ? twin : found;
				});
		}
		return found;
	}
}

FString TellMissingRoom(const AQPCharacterPlayer& body, const AQPFactoryHologram& machine)
{
	const auto* const belt = static_cast<const AQPConveyorBeltHologram*>(
		LoadSample<AQPConveyorBeltHologram>(TEXT("Conveyors/Holo_Belt"))->GetDefaultObject());
	const AQPConveyorAttachmentHologram* const joint = Cast<AQPConveyorAttachmentHologram>(&machine);
	const TArray<UQPFactoryConnectionComponent*> ends = machine.GetCachedFactoryConnectionComponents();
	for (const UQPFactoryConnectionComponent* const end : ends)
	{
		const UQPFactoryConnectionComponent* const other =
			FindPartner(*end, [end](const UQPFactoryConnectionComponent& candidate) { return CanBeltReach(*end, candidate); });
		if (!other || (joint && other == joint->GetSnappedConnection()))
		{
			continue;
		}
		constexpr double Touching = 10.;
		constexpr double ShortestBelt = 1.1 * Meter;
		constexpr double Tenth = Meter / 10;
		if (other->GetOwner()->IsA<AQPBuildableConveyorBase>() &&
			FVector::Dist(other->GetConnectorLocation(), end->GetConnectorLocation()) < Touching)
		{
			return FString::Printf(TEXT("; touches %s but will not connect to it: build this first, then rebuild that %s"),
				*DescribeEnd(*other), *GetThingName(*other->GetOwner()));
		}
		// One belt is enough, so the best of several outlets counts.
		double room = TNumericLimits<double>::Max();
		for (const UQPFactoryConnectionComponent* const twin : ends)
		{
			if (room > 0. && twin->GetDirection() == end->GetDirection() && CanBeltReach(*twin, *other))
			{
				const double length = FVector::Dist(twin->GetConnectorLocation(), other->GetConnectorLocation());
				room = FMath::Min(room, FMath::Max(belt->FindMissingRoom(*other, *twin), ShortestBelt - length));
			}
		}
		if (room > 0.)
		{
			// If the gap is too small, a belt does not fit directly in front of the other connection either.
			const double gap = (end->GetConnectorLocation() - other->GetConnectorLocation()) | other->GetConnectorNormal();
			return FString::Printf(TEXT("; too close to %s for a belt: place it %.1f m farther away%s"), *DescribeEnd(*other),
				FMath::CeilToDouble(room / Tenth) / 10, gap < ShortestBelt ? TEXT("") : *TellWayInFront(body, machine, *other));
		}
	}
	return FString();
}

FString TellBadCourse(const AQPSupportedSplineHologram& line)
{
	const TArray<FSplinePointData> points = line.GetSplineData();
	const FVector way = (points.Last().Location - points[0].Location).GetSafeNormal();
	for (const int32 end : {0, 1})
	{
		const FVector direction = end == 0 ? points[0].LeaveTangent : points.Last().ArriveTangent;
		const UQPConnectionComponent* const partner = line.GetSnappedConnection(end);
		if ((direction.GetSafeNormal() | way) < Away)
		{
			const FString key = GetTurningKey(line.GetConstructionInstigator());
			return partner ? FString::Printf(
								 TEXT(": %s faces away from the other end. Rebuild that building and rotate it with %s, or lead "
									  "the line around it from pole to pole%s"),
								 *DescribeEnd(*partner), *key,
								 IsMeantForOutlet(line)
									 ? TEXT(". If the line should begin at the outlet of that building, start there")
									 : TEXT(""))
						   : FString::Printf(
								 end == 0 ? TEXT(": it starts in the wrong direction. Start again, and rotate the start with %s")
										  : TEXT(": its end faces the wrong direction. Rotate it with %s"),
								 *key);
		}
	}
	if (const UQPFactoryConnectionComponent* const straight = FindStraightEnd(line))
	{
		return FString::Printf(TEXT(": there is not enough room for its bends. Use %s instead, which is directly in front"),
			*DescribeEndAsSeen(*straight, line.GetConstructionInstigator()));
	}
	const double room = line.FindMissingRoom();
	return FString::Printf(
		TEXT(": there is not enough room for its bends. Build one of the two ends %s away, or directly in front "
			 "of the other, so that they face each other"),
		room > 0 ? *FString::Printf(TEXT("%.1f m farther"), room / Meter) : TEXT("farther"));
}

FString TellWhereLiftRuns(const AQPCharacterPlayer* body, const AQPHologram& preview, bool isHalfDone)
{
	TArray<UQPFactoryConnectionComponent*> ends;
	// A replaced lift keeps its direction, which the preview does not show.
	if (preview.IsA<AQPConveyorLiftHologram>() && !preview.IsUpgrade())
	{
		preview.GetComponents(ends);
	}
	if (ends.Num() != 2)
	{
		return FString();
	}
	const double height = ends[1]->GetComponentLocation().Z - ends[0]->GetComponentLocation().Z;
	const bool runsUp = (height > 0) == (ends[1]->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT);
	const FString way = runsUp ? TEXT("; carries items up") : TEXT("; carries items down");
	return !isHalfDone || !body
			   ? way
			   : FString::Printf(TEXT("%s by %.0f m: look up or down to change that%s; its %s end faces %s%s; %s rotates it"),
					 *way, FMath::Abs(height) / Meter, *TellStorey(*body, *ends[0], *ends[1]),
					 height > 0 ? TEXT("upper") : TEXT("lower"), *TellSide(*body, ends[1]->GetConnectorNormal()),
					 *TellWhereEndPoints(static_cast<const AQPConveyorLiftHologram&>(preview), *ends[1]), *GetTurningKey(body));
}
