// Part of the build gun's state text: why it cannot build, dismantle or paint, and how to solve that.

#include "GunTroubles.h"

#include "BeltPreviews.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPConstructDisqualifier.h"
#include "Directions.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "HallPieces.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Holograms/Logistics/QPPipeHyperAttachmentHologram.h"
#include "Holograms/Logistics/QPRailroadBridgeHologram.h"
#include "Holograms/Logistics/QPRailroadSignalHologram.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Holograms/Logistics/QPRailroadVehicleHologram.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Holograms/QPCeilingLightHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/Structures/QPFenceHologram.h"
#include "Holograms/Structures/QPPassthroughHologram.h"
#include "Holograms/Structures/QPStairHologram.h"
#include "Holograms/Structures/QPWalkwayHologram.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "Holograms/Structures/QPWallHologram.h"
#include "Holograms/Structures/QPWaterPumpHologram.h"
#include "ListEntries.h"
#include "PipePreviews.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Progression/QPBuildableTradingPost.h"
#include "RailwayPreviews.h"
#include "Railways/QPRailroadVehicle.h"
#include "SampleSight.h"
#include "ThingNames.h"

namespace
{
	constexpr double Meter = 100;
	/** Maximum number of buildings that a text names */
	constexpr int32 MostNames = 4;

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
		// Some previews have no clearance, but all have a place.
		return (GetPreviewBox(preview) + FVector::ZeroVector).TransformBy(preview.GetActorTransform());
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
	if (serious.Contains(UQPCDMustHaveRailRoadTrack::StaticClass()))
	{
		// A car without a track also reports that the track is too short.
		serious.Remove(UQPCDNotEnoughSpaceOnTrack::StaticClass());
	}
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
			   ? FString::Printf(TEXT("; nothing is within reach: look down, or nearby at %s"), wanted)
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
