// Part of the build gun's state text: why it cannot build, dismantle or paint, and how to solve that.

#include "GunTroubles.h"

#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPConstructDisqualifier.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Directions.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPWaterVolume.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GunPreview.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Holograms/Logistics/QPPipeHyperAttachmentHologram.h"
#include "Holograms/Logistics/QPRailroadBridgeHologram.h"
#include "Holograms/Logistics/QPRailroadSignalHologram.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Holograms/Logistics/QPRailroadVehicleHologram.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Holograms/QPCeilingLightHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Holograms/Structures/QPFenceHologram.h"
#include "Holograms/Structures/QPPassthroughHologram.h"
#include "Holograms/Structures/QPStairHologram.h"
#include "Holograms/Structures/QPWalkwayHologram.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "Holograms/Structures/QPWallHologram.h"
#include "Holograms/Structures/QPWaterPumpHologram.h"
#include "ListEntries.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailroadVehicle.h"
#include "SampleSight.h"
#include "Splines/SplineUtils.h"
#include "ThingNames.h"

namespace
{
	constexpr double Meter = 100;
	/** Maximum number of buildings that a text names */
	constexpr int32 MostNames = 4;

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

	/** Returns another free outlet or inlet of one building that is directly in front of the other building's. Null if there is none. */
	const UQPFactoryConnectionComponent* FindStraightEnd(const AQPSupportedSplineHologram& line)
	{
		constexpr double InLine = 5;
		constexpr double FaceToFace = -0.999;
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
					const bool isStraight = (way | normal) > 0 && FVector::VectorPlaneProject(way, normal).Size() < InLine &&
											(twin->GetConnectorNormal() | normal) < FaceToFace;
					found = isStraight && twin->GetDirection() == used->GetDirection() && !twin->IsConnected() ? twin : found;
				});
		}
		return found;
	}

	/** Returns why a belt or pipe has no valid course, and how to correct it. */
	FString TellBadCourse(const AQPSupportedSplineHologram& line)
	{
		// Minimum cosine of the angle between the direction of an end and the straight line from start to end
		constexpr double Away = -0.3;
		const TArray<FSplinePointData> points = line.GetSplineData();
		const FVector way = (points.Last().Location - points[0].Location).GetSafeNormal();
		for (const int32 end : {0, 1})
		{
			const FVector direction = end == 0 ? points[0].LeaveTangent : points.Last().ArriveTangent;
			const UQPConnectionComponent* const partner = line.GetSnappedConnection(end);
			if ((direction.GetSafeNormal() | way) < Away)
			{
				const FString key = GetKeyName(line.GetConstructionInstigator(), TEXT("BuildGun_ScrollUp"));
				return partner
						   ? FString::Printf(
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

	/** If the preview is too narrow between two tracks, returns which of them has to be shorter. Empty if that does not help. */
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

	/** Example: ": missing 6 Iron Screw" */
	FString TellWhatIsMissing(const AQPHologram& preview)
	{
		const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(preview.GetConstructionInstigator());
		TArray<FItemAmount> missing;
		for (const FItemAmount& item : body ? preview.GetCost(true) : TArray<FItemAmount>())
		{
			const int32 left = item.Amount - CountOwned(*body, item.ItemClass);
			if (left > 0)
			{
				missing.Emplace(item.ItemClass, left);
			}
		}
		return missing.IsEmpty() ? FString() : TEXT(": missing ") + TellItems(missing);
	}

	/** Returns where to lead a wire that cannot end at a building because its connection is full. */
	const TCHAR* TellRoomForWire(const AQPWireHologram& wire)
	{
		bool hasRoom = false;
		bool isMachine = false;
		for (const int32 index : {0, 1})
		{
			const UQPCircuitConnectionComponent* const end = wire.GetConnection(index);
			if (end && end->GetNumFreeConnections() <= 0)
			{
				isMachine |= end->GetMaxNumConnections() == 1;
				end->GetOwner()->ForEachComponent<UQPCircuitConnectionComponent>(false,
					[&](const UQPCircuitConnectionComponent* other)
					{ hasRoom |= !other->IsHidden() && other->GetNumFreeConnections() > 0; });
			}
		}
		return hasRoom     ? TEXT(". Look at the other side of the building, which is free")
			   : isMachine ? TEXT(": a machine takes only one. Dismantle that line, and connect all machines to a pole")
						   : TEXT(". Use another pole");
	}

	/** Returns how to look at the middle of the nearest deep water: " with \"Press Turn 30 -5\"". Empty if there is none in reach. */
	FString TellTurnToWater(const AQPHologram& pump)
	{
		constexpr double Deep = 2 * Meter;
		// From afar, whole degrees would miss the lake.
		constexpr double Precision = 0.1;
		const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(pump.GetConstructionInstigator());
		double nearest = body ? body->GetBuildGun()->GetDefaultBuildGunRange() : 0.;
		FString turn;
		for (const AQPWaterVolume* const water : TActorRange<AQPWaterVolume>(pump.GetWorld()))
		{
			const FBox box = GetThingBox(*water);
			const FVector middle(box.GetCenter().X, box.GetCenter().Y, box.Max.Z);
			const double distance = body ? FVector::Dist(middle, body->GetActorLocation()) : nearest;
			if (distance >= nearest || !water->CanPlaceResourceExtractor())
			{
				continue;
			}
			// Brooks are shallow. Another pump stands only in deep water.
			FHitResult ground;
			const bool isShallow =
				pump.GetWorld()->LineTraceSingleByChannel(ground, middle, middle - FVector(0, 0, Deep), ECC_Pawn) &&
				ground.GetActor() != water && !Cast<AQPBuildable>(ground.GetActor());
			if (!isShallow)
			{
				nearest = distance;
				turn = TEXT(" with ") + TellTurnTo(*body, middle, Precision);
			}
		}
		return turn;
	}

	/** Returns details such as ": 51 m, and the maximum is 50 m". Rounds 50.3 m up to 51 m, because "50 m" would look allowed. */
	FString TellHowFarOff(const AQPHologram* preview, TSubclassOf<UQPConstructDisqualifier> reason)
	{
		if (preview && reason == UQPCDUnaffordable::StaticClass())
		{
			return TellWhatIsMissing(*preview);
		}
		const AQPWireHologram* const wire = Cast<AQPWireHologram>(preview);
		if (wire && reason == UQPCDWireTooManyConnections::StaticClass())
		{
			return TellRoomForWire(*wire);
		}
		if (preview && (reason == UQPCDResourceIsTooShallow::StaticClass() || reason == UQPCDNeedsWaterVolume::StaticClass()))
		{
			const FString turn = TellTurnToWater(*preview);
			return turn.IsEmpty() ? turn : TEXT(": look at the middle of the lake") + turn;
		}
		if (reason == UQPCDNeedsFrackingSatelliteNode::StaticClass())
		{
			return TEXT(". Its well head has to work first");
		}
		const AQPRailroadTrackHologram* const track = Cast<AQPRailroadTrackHologram>(preview);
		if (track && reason == UQPCDTrackTrunToSharp::StaticClass())
		{
			return FString::Printf(TEXT(": its radius is %.0f m and has to be at least %.0f m%s"),
				FMath::FloorToDouble(track->GetTightestBendRadius() / Meter),
				FMath::CeilToDouble(track->GetMinBendRadius() / Meter), *TellShorterTrack(*track));
		}
		const AQPRailroadVehicle* const car =
			reason == UQPCDNotEnoughSpaceOnTrack::StaticClass() && preview->IsA<AQPRailroadVehicleHologram>()
				? Cast<AQPRailroadVehicle>(preview->GetBuildClass()->GetDefaultObject())
				: nullptr;
		if (car)
		{
			return FString::Printf(TEXT(": the track has to continue for %.0f m on both sides"), car->GetLength() / 2 / Meter);
		}
		const AQPPipeHyperAttachmentHologram* const inTube = Cast<AQPPipeHyperAttachmentHologram>(preview);
		if (inTube && reason == UQPCDInvalidPlacement::StaticClass() && inTube->GetMissingRoom() > 0)
		{
			return FString::Printf(TEXT(": the tube has to continue for %.1f m on both sides"), inTube->GetMissingRoom() / Meter);
		}
		const AQPSplineHologram* const line = Cast<AQPSplineHologram>(preview);
		if (line && (reason == UQPCDTrackTooLong::StaticClass() || reason == UQPCDConveyorTooLong::StaticClass() ||
						reason == UQPCDPipeTooLong::StaticClass()))
		{
			return FString::Printf(TEXT(": %.0f m, and the maximum is %.0f m"), FMath::CeilToDouble(line->GetLength() / Meter),
				FMath::FloorToDouble(line->GetMaxLength() / Meter));
		}
		const AQPSupportedSplineHologram* const supported = Cast<AQPSupportedSplineHologram>(preview);
		if (supported && (reason == UQPCDConveyorTooShort::StaticClass() || reason == UQPCDPipeTooShort::StaticClass()))
		{
			constexpr double Tenth = Meter / 10;
			return FString::Printf(TEXT(": %.1f m, and the minimum is %.1f m. Place the end farther away"),
				FMath::FloorToDouble(supported->GetChordLength() / Tenth) / 10,
				FMath::CeilToDouble(supported->GetMinChordLength() / Tenth) / 10);
		}
		if (supported && (reason == UQPCDConveyorInvalidShape::StaticClass() || reason == UQPCDPipeInvalidShape::StaticClass()))
		{
			return TellBadCourse(*supported);
		}
		const AQPConveyorBeltHologram* const belt = Cast<AQPConveyorBeltHologram>(preview);
		return belt && reason == UQPCDConveyorTooSteep::StaticClass()
				   ? FString::Printf(TEXT(": the maximum is %.0f degrees. Place the end farther away"), belt->GetMaxIncline())
				   : FString();
	}

	/** Tells players how to make room for their own preview. Leaves out directions that lead into water or against a building. */
	FString TellHowToStepAside(const AQPCharacterPlayer& body, const AQPHologram& preview)
	{
		constexpr double SomeSteps = 5 * Meter;
		constexpr double AFewSteps = 3 * Meter;
		constexpr float Shoulders = 30.f;
		const FVector feet = body.GetActorLocation() - FVector(0, 0, 2 * body.GetDefaultHalfHeight());
		const FRotator view(0, body.GetControlRotation().Yaw, 0);
		const bool hasGamepad = UQPBlueprintFunctionLibrary::IsUsingController(&body);
		const struct
		{
			const TCHAR* Action;
			const TCHAR* Way;
			FVector Side;
		} sides[] = {{TEXT("MoveLeft"), TEXT("left"), -FVector::RightVector},
			{TEXT("MoveBackward"), TEXT("back"), -FVector::ForwardVector},
			{TEXT("MoveRight"), TEXT("right"), FVector::RightVector}};
		TArray<FString> ways;
		for (const auto& [action, way, side] : sides)
		{
			const FVector direction = view.RotateVector(side);
			FHitResult hit;
			const bool isBlocked = body.GetWorld()->SweepSingleByChannel(hit, body.GetActorLocation(),
				body.GetActorLocation() + direction * AFewSteps, FQuat::Identity, ECC_Pawn,
				FCollisionShape::MakeSphere(Shoulders), FCollisionQueryParams(TEXT("StepAside"), false, &body));
			if (!isBlocked && !body.IsPlayerInOrAboveWater(feet + direction * SomeSteps))
			{
				ways.Add(hasGamepad ? FString(way) : GetKeyName(&body, action));
			}
		}
		if (ways.IsEmpty())
		{
			return TEXT("look farther ahead");
		}
		const FString all = FString::Join(ways, TEXT(" or "));
		// After the step, the player no longer looks at the building where the belt or pipe should end.
		const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(&preview);
		const UQPConnectionComponent* const end = line ? line->GetSnappedConnection(1) : nullptr;
		const FString look = end ? FString::Printf(TEXT(" and \"Press LookAt %s\""), *GetFullName(*end->GetOwner())) : FString();
		return hasGamepad ? TEXT("look farther ahead, or step ") + all
						  : FString::Printf(
								TEXT("look farther ahead, or step aside with %s: \"Press Hold %s 1\"%s"), *all, *ways[0], *look);
	}

	/** Returns the bounds of the preview. Blueprints have many parts, so this should be called only once for all obstacles. */
	FBox FindBounds(const AQPHologram& preview)
	{
		TArray<const FQPClearanceData*> parts;
		preview.GetClearanceData(parts);
		// Some previews have no clearance, but all have a place.
		return (FHologramHelpers::CreateBoxFromCombinedClearanceData(parts, false) + FVector::ZeroVector)
			.TransformBy(preview.GetActorTransform());
	}

	/**
	 * Example: "Small Container on the left side", or "Floor above". Leaves out the side if the thing is in the middle, or if the preview is a
	 * belt or pipe.
	 *
	 * @param room   result of FindBounds()
	 */
	FString DescribeObstacle(const AQPHologram& preview, const FBox& room, const AActor& thing)
	{
		const APawn* const builder = preview.GetConstructionInstigator();
		if (!builder || preview.IsA<AQPSplineHologram>())
		{
			return GetThingName(thing);
		}
		const FBox obstacle = GetThingBox(thing);
		const FVector place = preview.GetActorLocation();
		// Tall things, such as lifts, can begin on a lower storey and still stand beside the preview.
		const FVector overlap = obstacle.Overlap(room).GetSize();
		const bool isBeside = overlap.Z > FMath::Min(overlap.X, overlap.Y);
		// A thing is above another one if its lower end is higher than the middle of the other one.
		if (!isBeside && (obstacle.Min.Z > room.GetCenter().Z || room.Min.Z > obstacle.GetCenter().Z))
		{
			return GetThingName(thing) + (obstacle.Min.Z > room.Min.Z ? TEXT(" above") : TEXT(" below"));
		}
		const FString side = TellSideOf(*builder, preview, obstacle.GetClosestPointTo(place) - place);
		return GetThingName(thing) + (side == TEXT("middle") ? FString() : TEXT(" on the ") + side + TEXT(" side"));
	}

	/** Returns the buildings that overlap the preview without preventing construction, such as ": Pole, Wind Wheel on the left side". */
	FString TellOverlaps(const AQPHologram& preview)
	{
		TArray<const AActor*> things;
		preview.GetThingsInTheWay(things, EClearanceOverlapResult::COR_Soft);
		const FBox room = FindBounds(preview);
		TArray<FString> names;
		for (const AActor* const thing : things)
		{
			names.AddUnique(DescribeObstacle(preview, room, *thing));
		}
		return names.IsEmpty() ? FString() : TEXT(": ") + JoinNames(names, MostNames);
	}

	/** Example: "; in the way: Small Container on the left side, Pole". If the player is in the way, tells how to make room. */
	FString TellThingsInTheWay(const AQPHologram& preview)
	{
		TArray<const AActor*> things;
		preview.GetThingsInTheWay(things);
		const FBox room = things.IsEmpty() ? FBox() : FindBounds(preview);
		TArray<FString> names;
		FString advice;
		for (const AActor* const thing : things)
		{
			const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(thing);
			const FString name = GetThingName(*thing);
			if (body && body->IsLocallyControlled())
			{
				advice += TEXT("; it is you: ") + TellHowToStepAside(*body, preview);
			}
			else if (!name.IsEmpty())
			{
				names.AddUnique(DescribeObstacle(preview, room, *thing));
			}
			if (thing->IsA<AQPBuildableTradingPost>())
			{
				advice += FString::Printf(
					TEXT("; you can dismantle the %s and build it elsewhere, without losing its upgrades"), *name);
			}
		}
		return (names.IsEmpty() ? FString() : TEXT("; in the way: ") + JoinNames(names, MostNames)) + advice;
	}
}

FString TellReasons(const TArray<TSubclassOf<UQPConstructDisqualifier>>& reasons, const AQPHologram* preview)
{
	FString text;
	// Warnings such as "It can be built, but ..." are wrong if something else prevents construction.
	TArray<TSubclassOf<UQPConstructDisqualifier>> serious = reasons;
	serious.RemoveAll(&UQPConstructDisqualifier::GetIsSoftDisqualifier);
	for (const TSubclassOf<UQPConstructDisqualifier>& reason : serious.IsEmpty() ? reasons : serious)
	{
		text += TEXT("; ") + UQPConstructDisqualifier::GetDisqualifyingText(reason).ToString() +
				(preview && reason == UQPCDEncroachingSoftClearance::StaticClass() ? TellOverlaps(*preview)
																				   : TellHowFarOff(preview, reason));
	}
	return preview ? text + TellThingsInTheWay(*preview) : text;
}

FString TellBadAim(const AQPBuildGun& gun, const AQPHologram& preview)
{
	const TCHAR* const wanted = GetWantedAim(preview);
	const AActor* const thing = gun.GetHitResult().GetActor();
	const FString name = thing ? GetThingName(*thing) : FString();
	return !gun.GetHitResult().bBlockingHit
			   ? FString::Printf(TEXT("; nothing is within reach: look down, or at %s nearby"), wanted)
			   : FString::Printf(TEXT("; cannot be built on %s: look at %s%s"), name.IsEmpty() ? TEXT("that") : *name, wanted,
					 preview.IsA<AQPWaterPumpHologram>() ? *TellTurnToWater(preview) : TEXT(""));
}

const TCHAR* GetWantedAim(const AQPHologram& preview)
{
	const AQPWallAttachmentHologram* const hanging = Cast<AQPWallAttachmentHologram>(&preview);
	const bool needsFloor = preview.IsA<AQPPassthroughHologram>() || preview.IsA<AQPStairHologram>() ||
							preview.IsA<AQPWalkwayHologram>() || preview.IsA<AQPRailroadBridgeHologram>() ||
							(preview.IsA<AQPWallHologram>() && !preview.IsA<AQPFenceHologram>());
	const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
	return wire && wire->IsPowerTowerWire()            ? TEXT("another power mast. Lines to machines begin at the machine")
		   : wire                                      ? TEXT("a machine or a pole")
		   : preview.IsA<AQPSupportedSplineHologram>() ? TEXT("an inlet or outlet, or at free ground")
		   : preview.IsA<AQPRailroadVehicleHologram>()
			   ? TEXT("a track; to couple it to a train, look at the track near the end of that train")
		   : preview.IsA<AQPRailroadSignalHologram>()    ? TEXT("a track")
		   : preview.IsA<AQPWaterPumpHologram>()         ? TEXT("deep water")
		   : preview.IsA<AQPResourceExtractorHologram>() ? TEXT("the resource that it takes")
		   : preview.IsA<AQPCeilingLightHologram>()      ? TEXT("a ceiling")
		   : hanging                                     ? (hanging->IsForCeilings() ? TEXT("a ceiling") : TEXT("a wall"))
		   : needsFloor                                  ? TEXT("a floor")
														 : TEXT("free ground");
}
