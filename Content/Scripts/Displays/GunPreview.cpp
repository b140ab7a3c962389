// Part of the build gun's state text: what players should know about a preview before they click.

#include "GunPreview.h"

#include "Blueprints/QPBlueprintDesignerHologram.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/Portals/QPBuildablePortalSatellite.h"
#include "Decor/QPBuildableRamp.h"
#include "Decor/QPBuildableStair.h"
#include "Decor/QPBuildableWalkway.h"
#include "Directions.h"
#include "EngineUtils.h"
#include "Environment/QPDropPod.h"
#include "Framework/CollisionChannels.h"
#include "Framework/QPGameState.h"
#include "GunTroubles.h"
#include "HallPieces.h"
#include "Holograms/Logistics/QPConveyorAttachmentHologram.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Holograms/Logistics/QPConveyorLiftHologram.h"
#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "Holograms/Logistics/QPPipelineHologram.h"
#include "Holograms/Logistics/QPPoleHologram.h"
#include "Holograms/Logistics/QPRailroadSignalHologram.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Holograms/Logistics/QPRailroadVehicleHologram.h"
#include "Holograms/Logistics/QPTrainPlatformHologram.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Holograms/QPFactoryHologram.h"
#include "Holograms/QPHologramHelpers.h"
#include "Holograms/Structures/QPWallHologram.h"
#include "Machines/QPBuildableGenerator.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleContent.h"
#include "SampleTruckWay.h"
#include "ThingNames.h"
#include "Troubles.h"
#include "UObject/Property.h"
#include "Vehicles/QPBuildableDockingStation.h"

#include <algorithm>

namespace
{
	constexpr double Meter = 100;
	/** Distance in cm of the place that TellDirection gets for a direction. */
	constexpr double Far = 1e6;
	/** Things are on different storeys if the difference of their heights is greater, in cm. Walls are 4 m high. */
	constexpr double Storey = 3 * Meter;

	/** Returns the key for scrolling up, which also rotates the preview. */
	FString GetTurningKey(const APawn* builder)
	{
		return GetKeyName(builder, TEXT("BuildGun_ScrollUp"));
	}

	/**
	 * Returns how to rotate the preview: "; Mouse Wheel Up rotates it by 10 degrees".
	 *
	 * @param end   if not null, returns how to turn this connection of the preview toward the player, unless it faces there already
	 */
	FString TellTurning(const APawn& builder, const AQPHologram& preview, const UQPFactoryConnectionComponent* end = nullptr)
	{
		const FString text = TEXT("; ") + GetTurningKey(&builder) + TEXT(" rotates it");
		// The direction of belts, pipes and tracks determines how these previews rotate.
		if (preview.IsA<AQPConveyorAttachmentHologram>() || preview.IsA<AQPPipeAttachmentHologram>() ||
			preview.IsA<AQPTrainPlatformHologram>())
		{
			return text;
		}
		constexpr int32 DefaultStep = 10;
		// TellSide calls smaller angles "toward you".
		constexpr double Nearly = 22.5;
		const int32 step = preview.GetRotationStep() > 0 ? preview.GetRotationStep() : DefaultStep;
		const double turn =
			end ? FRotator::NormalizeAxis(builder.GetViewRotation().Yaw + 180 - end->GetConnectorNormal().Rotation().Yaw) : 0;
		const int32 times = FMath::Abs(turn) < Nearly ? 0 : FMath::RoundToInt(turn / step);
		return times == 0 ? text + FString::Printf(TEXT(" by %d degrees"), step)
						  : FString::Printf(TEXT("; \"Press %s %d\" turns its %s toward you"),
								*GetKeyName(&builder, times > 0 ? TEXT("BuildGun_ScrollUp") : TEXT("BuildGun_ScrollDown")),
								FMath::Abs(times), *GetSideOfEnd(*end));
	}

	/**
	 * Returns the power that the building takes or gives, such as "; needs 12 MW", so that players do not overload the circuit. Leaves out what
	 * it takes if the rules of the game say that machines need no power.
	 */
	FString TellPower(const AQPHologram& preview)
	{
		const TSubclassOf<AActor> built = preview.GetBuildClass();
		const AQPGameState* const game = AQPGameState::Find(&preview);
		if (const AQPLocomotive* const engine = built ? Cast<AQPLocomotive>(built->GetDefaultObject()) : nullptr)
		{
			return FString::Printf(
				TEXT("; needs up to %.0f MW while it drives, from a station of its railway"), engine->GetMaxPowerConsumption());
		}
		const AQPBuildableFactory* const machine = built ? Cast<AQPBuildableFactory>(built->GetDefaultObject()) : nullptr;
		const AQPBuildableGenerator* const generator = Cast<AQPBuildableGenerator>(machine);
		const float made = generator ? generator->GetDefaultPowerProductionCapacity() : 0.f;
		const float taken = machine ? machine->GetDefaultProducingPowerConsumption() : 0.f;
		return made > 0.f                                          ? FString::Printf(TEXT("; makes up to %.0f MW"), made)
			   : taken > 0.f && !(game && game->GetCheatNoPower()) ? FString::Printf(TEXT("; needs %.0f MW"), taken)
																   : FString();
	}

	/** Tells which kind of portal the new one can be linked to. Two portals of the same kind cannot be linked. */
	const TCHAR* TellPartner(TSubclassOf<AActor> built)
	{
		return !built                                   ? TEXT("")
			   : built->IsChildOf<AQPBuildablePortal>() ? TEXT("; works only with a far portal, so build one of those, too")
			   : built->IsChildOf<AQPBuildablePortalSatellite>() ? TEXT("; works only with a normal portal, so build one of "
																		"those, too")
																 : TEXT("");
	}

	/** Example: "; its inlet faces to the left, its outlet faces to the right" */
	FString TellEnds(const AQPCharacterPlayer& body, const AQPFactoryHologram& machine)
	{
		TArray<FString> ends;
		if (const auto* const station = Cast<AQPBuildableDockingStation>(machine.GetBuildClass()->GetDefaultObject()))
		{
			const FVector way = machine.GetActorRotation().RotateVector(station->GetWorldDockPosition());
			ends.Add(TEXT("its dock, where trucks stop, faces ") + TellSide(body, way));
		}
		const auto add = [&](const UQPConnectionComponent& end, const TCHAR* kind)
		{
			const FString side = GetSideOfEnd(end);
			if (!side.IsEmpty())
			{
				ends.AddUnique(FString::Printf(TEXT("its %s%s faces %s"), kind, *side, *TellSide(body, end.GetForwardVector())));
			}
		};
		for (const UQPFactoryConnectionComponent* const end : machine.GetCachedFactoryConnectionComponents())
		{
			add(*end, TEXT(""));
		}
		for (const UQPPipeConnectionComponent* const end : machine.GetCachedPipeConnectionComponents())
		{
			add(*end, TEXT("pipe "));
		}
		machine.ForEachComponent<UQPPipeConnectionComponentHyper>(false, [&](const UQPPipeConnectionComponentHyper* end)
			{ ends.AddUnique(TEXT("its opening for a tube faces ") + TellSide(body, end->GetForwardVector())); });
		return FString::Join(ends, TEXT(", "));
	}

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
		constexpr double Away = -0.3;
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
		constexpr double FaceToFace = -0.999;
		constexpr double InFront = 5;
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
		return !shortest                    ? FString(TEXT(", or rotate it until the two face each other"))
			   : shortest->Size() < InFront ? FString()
											: FString::Printf(TEXT(", or %.1f m %s, directly in front of it"),
												  shortest->Size() / Meter, *TellSide(body, shortest->GetSafeNormal()));
	}

	/** Warns if no belt fits between the new machine and its neighbor: "; too close to the outlet of Ground Drill ..." */
	FString TellMissingRoom(const AQPCharacterPlayer& body, const AQPFactoryHologram& machine)
	{
		const auto* const belt = static_cast<const AQPConveyorBeltHologram*>(
			LoadSample<AQPConveyorBeltHologram>(TEXT("Conveyors/Holo_Belt"))->GetDefaultObject());
		const AQPConveyorAttachmentHologram* const joint = Cast<AQPConveyorAttachmentHologram>(&machine);
		const TArray<UQPFactoryConnectionComponent*> ends = machine.GetCachedFactoryConnectionComponents();
		for (const UQPFactoryConnectionComponent* const end : ends)
		{
			const UQPFactoryConnectionComponent* const other = FindPartner(
				*end, [end](const UQPFactoryConnectionComponent& candidate) { return CanBeltReach(*end, candidate); });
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
			double room = Far;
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
					FMath::CeilToDouble(room / Tenth) / 10,
					gap < ShortestBelt ? TEXT("") : *TellWayInFront(body, machine, *other));
			}
		}
		return FString();
	}

	/**
	 * Returns how much room a blueprint or a drafting room needs, as the player sees it: "; 24 m wide, 16 m deep, 8 m high". For a drafting room,
	 * adds how large its blueprints can be.
	 */
	FString TellSize(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPBlueprintHologram* const blueprint = Cast<AQPBlueprintHologram>(&preview);
		if (!body || !(blueprint || preview.IsA<AQPBlueprintDesignerHologram>()))
		{
			return FString();
		}
		TArray<const FQPClearanceData*> boxes;
		preview.GetClearanceData(boxes);
		const FBox room =
			blueprint ? blueprint->GetBlueprintBounds() : FHologramHelpers::CreateBoxFromCombinedClearanceData(boxes, false);
		const FVector size = room.GetSize() / Meter;
		const FVector front = FRotator(0, body->GetViewRotation().Yaw, 0).UnrotateVector(preview.GetActorForwardVector());
		const bool isSideways = FMath::Abs(front.Y) > FMath::Abs(front.X);
		const auto tell = [isSideways](const FVector& meters)
		{
			return FString::Printf(TEXT("%.0f m wide, %.0f m deep, %.0f m high"), isSideways ? meters.X : meters.Y,
				isSideways ? meters.Y : meters.X, FMath::CeilToDouble(meters.Z));
		};
		const auto* const designer = Cast<AQPBuildableBlueprintDesigner>(preview.GetBuildClass()->GetDefaultObject());
		return TEXT("; ") + tell(size) +
			   (designer ? TEXT("; what you build inside can be ") + tell(designer->GetBlueprintDesignerSize() / Meter)
						 : FString());
	}

	/** Returns the inlet that faces the player most. Rotating the preview is only useful if none does. Without inlets, returns an outlet. */
	const UQPFactoryConnectionComponent* FindFront(const AQPCharacterPlayer& body, const AQPFactoryHologram& machine)
	{
		const TArray<UQPFactoryConnectionComponent*> ends = machine.GetCachedFactoryConnectionComponents();
		const auto getRank = [view = body.GetViewRotation().Vector()](const UQPFactoryConnectionComponent* end)
		{
			constexpr double BehindAll = 2.;
			const bool isInlet = end->GetDirection() == EFactoryConnectionDirection::FCD_INPUT;
			return (end->GetConnectorNormal() | view) + (isInlet ? 0. : BehindAll);
		};
		const auto isBetter = [&](const auto* a, const auto* b) { return getRank(a) < getRank(b); };
		return ends.IsEmpty() ? nullptr : *std::min_element(ends.begin(), ends.end(), isBetter);
	}

	/** Tells the player on which sides the inlets and outlets are, because the preview does not show them. */
	FString TellSides(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPFactoryHologram* const machine = Cast<AQPFactoryHologram>(&preview);
		const FString sides = !body || !machine ? FString()
							  : preview.GetBuildClass()->IsChildOf<AQPBuildableRailroadStation>()
								  ? TEXT("trains arrive from this side: ") + TellArrivals(*body, preview)
								  : TellEnds(*body, *machine);
		if (sides.IsEmpty())
		{
			return preview.GetBuildClass()->IsChildOf<AQPBuildableManufacturer>()
					   ? FString(TEXT("; has no belt connections: fill and empty it by hand"))
					   : FString();
		}
		// Trucks determine how players rotate a station.
		const bool isStation = preview.GetBuildClass()->IsChildOf<AQPBuildableDockingStation>();
		// Blueprints can have hundreds of connections, which would take too long to check.
		return TEXT("; ") + sides + TellTurning(*body, preview, isStation ? nullptr : FindFront(*body, *machine)) +
			   (preview.IsA<AQPBlueprintHologram>() ? FString() : TellMissingRoom(*body, *machine));
	}

	/** Tells the player in which direction a ramp, stair or walkway rises. */
	FString TellRise(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const UObject* const type = preview.GetBuildClass()->GetDefaultObject();
		const AQPBuildableRamp* const ramp = Cast<AQPBuildableRamp>(type);
		const AQPBuildableWalkway* const walkway = Cast<AQPBuildableWalkway>(type);
		const bool isRamp = ramp && !ramp->mIsInverted;
		if (!body || !(isRamp || (walkway && walkway->mElevation > 0) || type->IsA<AQPBuildableStair>()))
		{
			return FString();
		}
		return TEXT("; rises ") + TellSide(*body, preview.GetActorForwardVector() * (isRamp ? -1 : 1)) +
			   TellTurning(*body, preview);
	}

	/** Collects the names of everything that the preview is snapped to, such as "the inlet of Mixing Plant". */
	void FindNeighbours(const AQPHologram& preview, TArray<FString>& outNames)
	{
		for (const FObjectProperty* const member : TFieldIterator<FObjectProperty>(preview.GetClass()))
		{
			for (int32 index = 0; index < member->ArrayDim; ++index)
			{
				const UObject* const value = member->GetObjectPropertyValue_InContainer(&preview, index);
				const UActorComponent* const part = Cast<UActorComponent>(value);
				const AActor* const thing = Cast<AActor>(part ? part->GetOwner() : value);
				const bool isNeighbour =
					thing && (thing->IsA<AQPBuildable>() || thing->IsA<AQPRailroadVehicle>() || thing->IsA<AQPDropPod>());
				// Skips class defaults, to which some previews refer.
				if (isNeighbour && !thing->IsTemplate() && thing != preview.GetBlueprintDesigner())
				{
					outNames.AddUnique(part && !GetSideOfEnd(*part).IsEmpty()
										   ? DescribeEndAsSeen(*part, preview.GetConstructionInstigator())
										   : GetThingName(*thing));
				}
			}
		}
		for (const AQPHologram* const child : preview.GetHologramChildren())
		{
			if (!child->IsDisabled())
			{
				FindNeighbours(*child, outNames);
			}
		}
	}

	/** Returns what the preview is connected to, or which building it replaces. */
	FString TellNeighbours(const AQPHologram& preview)
	{
		if (const AActor* const replaced = preview.GetUpgradedActor())
		{
			return TEXT("; replaces ") + GetThingName(*replaced);
		}
		// The ends of a wire are often alike, such as two poles. A pole that is built with the wire has no name yet.
		const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
		const auto isBuilt = [wire](int32 end)
		{ return wire && wire->GetConnection(end) && wire->GetConnection(end)->GetOwner()->IsA<AQPBuildable>(); };
		if (isBuilt(0) && isBuilt(1))
		{
			const APawn* const builder = preview.GetConstructionInstigator();
			const bool fillsBoth =
				wire->GetConnection(0)->GetMaxNumConnections() == 1 && wire->GetConnection(1)->GetMaxNumConnections() == 1;
			return TEXT("; leads from ") + DescribeEndAsSeen(*wire->GetConnection(0), builder) + TEXT(" to ") +
				   DescribeEndAsSeen(*wire->GetConnection(1), builder) +
				   (fillsBoth ? TEXT("; each takes only one line: to connect more machines, lead it to a pole instead")
							  : TEXT(""));
		}
		TArray<FString> names;
		FindNeighbours(preview, names);
		const FString place = TellPlaceAtPiece(preview);
		if (!place.IsEmpty())
		{
			names.Remove(GetThingName(*static_cast<const AQPBuildableHologram&>(preview).GetSnappedBuilding()));
		}
		// Lifts refer to a machine and to its outlet.
		names.RemoveAll([ends = names](const FString& name)
			{ return ends.ContainsByPredicate([&name](const FString& end) { return end.Contains(TEXT(" of ") + name); }); });
		const bool wantsOthers = preview.IsA<AQPTrainPlatformHologram>() || preview.IsA<AQPSplineHologram>();
		const FString* const outlet =
			names.FindByPredicate([](const FString& name) { return name.Contains(TEXT("outlet of ")); });
		const FString* const inlet = names.FindByPredicate([](const FString& name) { return name.Contains(TEXT("inlet of ")); });
		return place + (outlet && inlet       ? TEXT("; leads from ") + *outlet + TEXT(" to ") + *inlet
						   : !names.IsEmpty() ? TEXT("; connects to ") + FString::Join(names, TEXT(", "))
						   : preview.IsA<AQPTrainPlatformHologram>()
							   ? FString(TEXT("; not connected: to connect it to another platform, look at that one. "
											  "Build platforms first, then the tracks from their ends"))
						   : wantsOthers ? FString(TEXT("; not connected"))
										 : FString());
	}

	/** Warns if the building would stand in the dock of a truck station, or if something stands in its own dock. */
	FString TellShutDock(const AQPHologram& preview)
	{
		if (const auto* const own = Cast<AQPBuildableDockingStation>(preview.GetBuildClass()->GetDefaultObject()))
		{
			const FString shut = TellWhatShutsDock(*own, &preview);
			return shut.IsEmpty() ? shut : TEXT("; ") + shut + TEXT(", or place the station elsewhere");
		}
		constexpr double Nearby = 20 * Meter;
		// Trucks drive over lower things.
		constexpr double Lowest = Meter / 2;
		const AQPBuildableDockingStation* const station =
			preview.IsA<AQPBuildableHologram>() ? FindNearestDock(preview.GetWorld(), preview.GetActorLocation(), Nearby)
												: nullptr;
		const UBoxComponent* const dock = station ? station->FindDockArea() : nullptr;
		if (!dock)
		{
			return FString();
		}
		const FVector half = dock->GetScaledBoxExtent();
		const FBox room(FVector(-half.X, -half.Y, Lowest - half.Z), half);
		const FTransform place =
			preview.GetActorTransform().GetRelativeTransform(FTransform(dock->GetComponentQuat(), dock->GetComponentLocation()));
		TArray<const FQPClearanceData*> boxes;
		preview.GetClearanceData(boxes);
		const bool isShut = boxes.ContainsByPredicate([&](const FQPClearanceData* box)
			{ return box->IsValid() && room.Intersect(box->GetTransformedClearanceBox().TransformBy(place)); });
		return isShut ? TEXT("; stands in the dock of ") + GetFullName(*station) + TEXT(", where trucks have to stop")
					  : FString();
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
		return text + TEXT(" with ") +
			   TellTurnTo(*body, center + ((*end)->GetComponentLocation() - station->GetActorLocation()) / 2);
	}

	/** Warns if no fluid can flow through a pipe: between two outlets or two inlets, or from a machine that makes none. */
	FString TellUselessPipe(const AQPHologram& preview)
	{
		const AQPPipelineHologram* const pipe = Cast<AQPPipelineHologram>(&preview);
		for (const int32 end : {0, 1})
		{
			const auto* const outlet = pipe ? Cast<UQPPipeConnectionComponent>(pipe->GetSnappedConnection(end)) : nullptr;
			if (outlet && outlet->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER &&
				MakesNoFluid(*outlet->GetOwner()))
			{
				return FString::Printf(TEXT("; nothing will flow: %s makes no fluid, and does not pass on what it receives"),
					*GetThingName(*outlet->GetOwner()));
			}
		}
		const auto getType = [pipe](int32 end)
		{
			const auto* const connection = pipe ? Cast<UQPPipeConnectionComponent>(pipe->GetSnappedConnection(end)) : nullptr;
			return connection ? connection->GetPipeConnectionType() : EPipeConnectionType::PCT_ANY;
		};
		const EPipeConnectionType type = getType(0);
		return type != getType(1)                          ? TEXT("")
			   : type == EPipeConnectionType::PCT_PRODUCER ? TEXT("; nothing can flow between two outlets: look at an inlet")
			   : type == EPipeConnectionType::PCT_CONSUMER ? TEXT("; nothing can flow between two inlets: look at an outlet")
														   : TEXT("");
	}

	/** Returns a warning if a pipe touches the new building but will not be connected to it. */
	FString TellLoosePipe(const AQPHologram& preview)
	{
		const AQPBuildableHologram* const building = Cast<AQPBuildableHologram>(&preview);
		const AQPPipeAttachmentHologram* const joint = Cast<AQPPipeAttachmentHologram>(&preview);
		const UQPPipeConnectionComponentBase* const joined = joint ? joint->GetSnappedConnection() : nullptr;
		if (!building || preview.IsA<AQPSplineHologram>() || preview.GetUpgradedActor())
		{
			return FString();
		}
		for (const UQPPipeConnectionComponent* const end : building->GetCachedPipeConnectionComponents())
		{
			const UQPPipeConnectionComponentBase* const loose = FindLoosePipe(*end);
			if (loose && loose != joined)
			{
				return FString::Printf(
					TEXT("; touches %s%s but will not connect to it: build this first, then rebuild that pipe"),
					joined ? TEXT("another ") : TEXT(""), *DescribeEnd(*loose));
			}
		}
		return FString();
	}

	/** Tells players which key they have to hold to replace a wall with a door, or a splitter with a sorter. */
	FString TellPlaceToTake(const AQPBuildGun& gun, const AQPHologram& preview)
	{
		const AActor* const aimed = gun.GetHitResult().GetActor();
		const AQPConveyorAttachmentHologram* const joint = Cast<AQPConveyorAttachmentHologram>(&preview);
		const AQPWallHologram* const wall = Cast<AQPWallHologram>(&preview);
		const bool canTake = (joint && joint->CanTakePlaceOf(aimed)) || (wall && wall->CanTakePlaceOf(aimed));
		return canTake && !preview.GetUpgradedActor()
				   ? FString::Printf(TEXT("; hold %s to replace that %s"),
						 *GetKeyName(gun.GetInstigatorCharacter(), TEXT("BuildGun_SnapToGuidelines")), *GetThingName(*aimed))
				   : FString();
	}

	/** Warns if the base center or the delivery tower is too close to a resource, because drills and smelters need room there. */
	FString TellCoveredResource(const AQPHologram& preview)
	{
		constexpr double RoomForMachines = 5 * Meter;
		if (!preview.GetBuildClass()->IsChildOf<AQPBuildableTradingPost>() &&
			!preview.GetBuildClass()->IsChildOf<AQPBuildableSpaceElevator>())
		{
			return FString();
		}
		const FBox box = static_cast<const AQPBuildable*>(preview.GetBuildClass()->GetDefaultObject())->GetCombinedClearanceBox();
		for (const AQPResourceNodeBase* const node : TActorRange<AQPResourceNodeBase>(preview.GetWorld()))
		{
			const FVector place = preview.GetActorTransform().InverseTransformPosition(node->GetActorLocation());
			if (box.ComputeSquaredDistanceToPoint(place) < RoomForMachines * RoomForMachines)
			{
				// GetThingName returns no name for a node with a drill.
				return TEXT("; leaves no room for machines at ") + node->GetResourceName().ToString();
			}
		}
		return FString();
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
		double rise = Far;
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

	/** Returns whether the lift will carry items up or down. After the first click, also returns where its other end will be. */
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
						 *TellWhereEndPoints(static_cast<const AQPConveyorLiftHologram&>(preview), *ends[1]),
						 *GetTurningKey(body));
	}

	/** Tells players if an engine faces the wrong way. An engine only pulls cars that are behind it. */
	FString TellWhereEnginesLook(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPRailroadVehicleHologram* const car = Cast<AQPRailroadVehicleHologram>(&preview);
		const AQPRailroadVehicle* const neighbour = car ? car->GetSnappedVehicle() : nullptr;
		const bool isEngine = preview.GetBuildClass()->IsChildOf<AQPLocomotive>();
		if (!neighbour)
		{
			return car && isEngine && body ? TEXT("; will drive ") + TellSide(*body, preview.GetActorForwardVector()) +
												 TEXT("; to drive back, a train needs another engine at its other end; ") +
												 GetTurningKey(body) + TEXT(" rotates it")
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

	/** Returns in which direction a belt or pipe starts, and how to rotate it. Empty if the direction is fixed already. */
	FString TellStart(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(&preview);
		const bool isFree = line && line->GetCurrentBuildStep() == ESplineHologramBuildStep::SHBS_FindStart &&
							!line->IsConnectionSnapped(false) && !line->GetUpgradedActor();
		return isFree && body ? TEXT("; starts ") + TellSide(*body, line->GetSplineData()[0].LeaveTangent.GetSafeNormal()) +
									TEXT("; ") + GetTurningKey(body) + TEXT(" rotates it")
							  : FString();
	}

	/** Returns the build step. Corrects it for roads and bridges, which report the first step even after the first click (isHalfDone). */
	ESplineHologramBuildStep GetBuildStep(const AQPSplineHologram& line, bool isHalfDone)
	{
		const ESplineHologramBuildStep step = line.GetCurrentBuildStep();
		return isHalfDone && step == ESplineHologramBuildStep::SHBS_FindStart
				   ? ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding
				   : step;
	}

	/** Returns what the next click does. The preview does not show this. */
	FString TellNextClick(const AQPHologram& preview, bool isHalfDone)
	{
		const FString key = GetKeyName(preview.GetConstructionInstigator(), TEXT("BuildGun_PrimaryFire"));
		const FString click = TEXT("; ") + key;
		if (const AQPSplineHologram* const line = Cast<AQPSplineHologram>(&preview); line && !line->IsUpgrade())
		{
			switch (GetBuildStep(*line, isHalfDone))
			{
			case ESplineHologramBuildStep::SHBS_FindStart:
				return click + TEXT(" sets its start");
			case ESplineHologramBuildStep::SHBS_AdjustStartingPole:
				return click + TEXT(" sets the height of its start");
			case ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding:
			{
				const AQPSupportedSplineHologram* const supported = Cast<AQPSupportedSplineHologram>(line);
				const bool endsAtNewPole = supported && !supported->GetSnappedConnection(1) &&
										   preview.GetHologramChildren().ContainsByPredicate([](const AQPHologram* child)
											   { return child->IsA<AQPPoleHologram>() && !child->IsDisabled(); });
				return click + TEXT(" sets its end") + (endsAtNewPole ? TEXT(", and another click the height there") : TEXT(""));
			}
			case ESplineHologramBuildStep::SHBS_AdjustPole:
				return click +
					   (preview.CanConstruct() ? TEXT(" sets the height of its end") : TEXT(" lets you choose another end"));
			}
		}
		if (preview.IsA<AQPWireHologram>())
		{
			return !preview.CanTakeNextBuildStep() ? FString()
				   : isHalfDone                    ? click + TEXT(" sets its other end")
												   : click + TEXT(" sets its start");
		}
		return isHalfDone                ? TEXT("; its place is set") + TellReach(preview) + TEXT("; ") + key + TEXT(" builds it")
			   : NeedsTwoClicks(preview) ? click + TEXT(" sets its place, and another click builds it")
										 : FString();
	}
}

FString DescribeTrack(double length, const FVector& start, const FVector& end)
{
	const int32 degrees = FMath::RoundToInt(FRotator::NormalizeAxis(end.Rotation().Yaw - start.Rotation().Yaw));
	const FString bend = degrees == 0 ? FString(TEXT("straight"))
									  : FString::Printf(TEXT("turns %d degrees to the %s"), FMath::Abs(degrees),
											degrees > 0 ? TEXT("right") : TEXT("left"));
	return FString::Printf(TEXT("%.0f m long, %s"), length / Meter, *bend);
}

FString TellTurnToTrack(const AQPCharacterPlayer& body, const UQPRailroadTrackConnectionComponent& end, double inside)
{
	// Players have to look at the top of the track, because from a distance they would hit the track far in front of its end.
	const FVector place = end.GetComponentLocation() - end.GetForwardVector() * inside;
	FHitResult top;
	body.GetWorld()->LineTraceSingleByChannel(top, place + FVector(0, 0, 2 * Meter), place, BuildGunChannel);
	const FVector aim = top.bBlockingHit ? top.ImpactPoint : place;
	FVector eyes;
	FRotator view;
	body.GetActorEyesViewPoint(eyes, view);
	FHitResult seen;
	body.GetWorld()->LineTraceSingleByChannel(seen, eyes, aim + (aim - eyes).GetSafeNormal() * Meter, BuildGunChannel,
		FCollisionQueryParams(TEXT("Look"), false, &body));
	constexpr double Precision = 0.01;
	return seen.GetActor() == end.GetOwner() ? TEXT(" with ") + TellTurnTo(body, aim, Precision)
											 : FString(TEXT(" from another side"));
}

FString DescribeEndAsSeen(const UActorComponent& end, const APawn* viewer)
{
	const FString side = GetSideOfEnd(end);
	TArray<FVector> places;
	end.GetOwner()->ForEachComponent<UQPConnectionComponent>(false,
		[&](const UQPConnectionComponent* other)
		{
			// Belts and pipes have different classes.
			if (other->GetClass() == end.GetClass() && GetSideOfEnd(*other) == side)
			{
				places.Add(other->GetComponentLocation());
			}
		});
	if (!viewer || side.IsEmpty() || places.Num() < 2)
	{
		return (side.IsEmpty() ? FString() : TEXT("the ") + side + TEXT(" of ")) + GetFullName(*end.GetOwner());
	}
	const FVector way =
		static_cast<const USceneComponent&>(end).GetComponentLocation() - FBox(places.GetData(), places.Num()).GetCenter();
	return FString::Printf(
		TEXT("the %s %s of %s"), TellSideOf(*viewer, *end.GetOwner(), way), *side, *GetFullName(*end.GetOwner()));
}

bool IsStretched(const AQPHologram& preview, bool isHalfDone)
{
	const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
	const AQPSplineHologram* const line = Cast<AQPSplineHologram>(&preview);
	return preview.IsUpgrade() ||
		   (wire      ? wire->GetLength() > 0.f
			   : line ? GetBuildStep(*line, isHalfDone) >= ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding
					  : isHalfDone);
}

FString TellOfPreview(const AQPBuildGun& gun, const AQPHologram& preview, bool isHalfDone)
{
	const AQPCharacterPlayer* const body = gun.GetInstigatorCharacter();
	return TellPower(preview) + TellPartner(preview.GetBuildClass()) +
		   (preview.IsHologramLocked() ? TEXT("; locked in place until you unlock it") : TEXT("")) + TellSize(body, preview) +
		   TellSides(body, preview) + TellHeightOfFloor(preview) + TellRise(body, preview) + TellNeighbours(preview) +
		   TellShutDock(preview) + TellUselessPlatform(body, preview) + TellUselessPipe(preview) + TellLoosePipe(preview) +
		   TellPlaceToTake(gun, preview) + TellCoveredResource(preview) + TellCourse(body, preview) +
		   TellWhereLiftRuns(body, preview, isHalfDone) + TellWhereEnginesLook(body, preview) +
		   TellWhatSignalStops(body, preview) + TellStart(body, preview) + TellNextClick(preview, isHalfDone);
}
