// Part of the build gun's state text: what players should know about the preview of a machine

#include "MachinePreviews.h"

#include "BeltPreviews.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/Portals/QPBuildablePortalSatellite.h"
#include "Directions.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "Holograms/Logistics/QPConveyorAttachmentHologram.h"
#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "Holograms/Logistics/QPTrainPlatformHologram.h"
#include "Machines/QPBuildableGenerator.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Pipes/Tubes/QPPipeHyperStart.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPLocomotive.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleTruckWay.h"
#include "ThingNames.h"
#include "Troubles.h"
#include "Vehicles/QPBuildableDockingStation.h"

#include <algorithm>

namespace
{
	constexpr double Meter = 100;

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
		if (machine.GetBuildClass()->IsChildOf<AQPPipeHyperStart>())
		{
			ends.Add(TEXT("players who arrive fly out on the other side and need at least 10 m of floor there"));
		}
		return FString::Join(ends, TEXT(", "));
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
}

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

const TCHAR* TellPartner(TSubclassOf<AActor> built)
{
	return !built                                            ? TEXT("")
		   : built->IsChildOf<AQPBuildablePortal>()          ? TEXT("; works only with a far portal, so build one of those, too")
		   : built->IsChildOf<AQPBuildablePortalSatellite>() ? TEXT("; works only with a normal portal, so build one of "
																	"those, too")
															 : TEXT("");
}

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
	if (preview.IsUpgrade())
	{
		// The new building keeps the rotation and the belts of the replaced one.
		return TEXT("; ") + sides;
	}
	// Trucks determine how players rotate a station.
	const bool isStation = preview.GetBuildClass()->IsChildOf<AQPBuildableDockingStation>();
	// Blueprints can have hundreds of connections, which would take too long to check.
	return TEXT("; ") + sides + TellTurning(*body, preview, isStation ? nullptr : FindFront(*body, *machine)) +
		   (preview.IsA<AQPBlueprintHologram>() ? FString() : TellMissingRoom(*body, *machine));
}

FString TellTurning(const APawn& builder, const AQPHologram& preview, const UQPFactoryConnectionComponent* end)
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
		preview.IsA<AQPBuildableHologram>() ? FindNearestDock(preview.GetWorld(), preview.GetActorLocation(), Nearby) : nullptr;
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
	return isShut ? TEXT("; stands in the dock of ") + GetFullName(*station) + TEXT(", where trucks have to stop") : FString();
}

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
