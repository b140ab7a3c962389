// Part of the build gun's state text: what the preview is connected to, and what it can replace

#include "PreviewNeighbors.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPDismantleInterface.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Environment/QPDropPod.h"
#include "HallPieces.h"
#include "Holograms/Logistics/QPConveyorAttachmentHologram.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "Holograms/Logistics/QPTrainPlatformHologram.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Holograms/Structures/QPWallHologram.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Railways/QPRailroadVehicle.h"
#include "ThingNames.h"
#include "UObject/Property.h"

namespace
{
	/**
	 * Collects the names of everything that the preview is snapped to, such as "the inlet of Mixing Plant". Leaves out buildings that were
	 * dismantled since then.
	 *
	 * @param outIsStartGone   set to true if a belt, pipe, wire or lift began at such a building
	 */
	void FindNeighbors(const AQPHologram& preview, TArray<FString>& outNames, bool& outIsStartGone)
	{
		for (const FObjectProperty* const member : TFieldIterator<FObjectProperty>(preview.GetClass()))
		{
			for (int32 index = 0; index < member->ArrayDim; ++index)
			{
				const UObject* const value = member->GetObjectPropertyValue_InContainer(&preview, index);
				const UActorComponent* const part = Cast<UActorComponent>(value);
				const AActor* const thing = Cast<AActor>(part ? part->GetOwner() : value);
				const bool isNeighbor =
					thing && (thing->IsA<AQPBuildable>() || thing->IsA<AQPRailroadVehicle>() || thing->IsA<AQPDropPod>());
				// Skips class defaults, to which some previews refer.
				if (!isNeighbor || thing->IsTemplate() || thing == preview.GetBlueprintDesigner())
				{
					continue;
				}
				if (!IQPDismantleInterface::IsStillThere(thing))
				{
					// Previews with two ends have arrays, in which index 0 is the start.
					outIsStartGone |= member->ArrayDim == 2 && index == 0;
				}
				else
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
				FindNeighbors(*child, outNames, outIsStartGone);
			}
		}
	}
}

FString TellNeighbors(const AQPHologram& preview, bool isHalfDone)
{
	if (const AActor* const replaced = preview.GetUpgradedActor())
	{
		return TEXT("; replaces ") + GetThingName(*replaced);
	}
	// The ends of a wire are often alike, such as two poles. A pole that is built with the wire has no name yet.
	const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
	const auto isBuilt = [wire](int32 end)
	{
		const AActor* const thing = wire && wire->GetConnection(end) ? wire->GetConnection(end)->GetOwner() : nullptr;
		return thing && thing->IsA<AQPBuildable>() && IQPDismantleInterface::IsStillThere(thing);
	};
	if (isBuilt(0) && isBuilt(1))
	{
		const APawn* const builder = preview.GetConstructionInstigator();
		const bool fillsBoth =
			wire->GetConnection(0)->GetMaxNumConnections() == 1 && wire->GetConnection(1)->GetMaxNumConnections() == 1;
		return TEXT("; leads from ") + DescribeEndAsSeen(*wire->GetConnection(0), builder) + TEXT(" to ") +
			   DescribeEndAsSeen(*wire->GetConnection(1), builder) +
			   (fillsBoth ? TEXT("; each takes only one line: to connect more machines, lead it to a pole instead") : TEXT(""));
	}
	const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(&preview);
	TArray<FString> names;
	// Once a dismantled building is removed from memory, the preview no longer refers to it.
	bool isStartGone = (wire && !wire->GetConnection(0)) || (line && line->IsEndLoose(0));
	FindNeighbors(preview, names, isStartGone);
	if (isHalfDone && isStartGone)
	{
		return FString::Printf(TEXT("; the building at its start is gone: %s goes back one step"),
			*GetKeyName(preview.GetConstructionInstigator(), TEXT("BuildGun_SecondaryFire")));
	}
	const FString place = TellPlaceAtPiece(preview);
	if (!place.IsEmpty())
	{
		names.Remove(GetThingName(*static_cast<const AQPBuildableHologram&>(preview).GetSnappedBuilding()));
	}
	// Lifts refer to a machine and to its outlet.
	names.RemoveAll([ends = names](const FString& name)
		{ return ends.ContainsByPredicate([&name](const FString& end) { return end.Contains(TEXT(" of ") + name); }); });
	const bool wantsOthers = preview.IsA<AQPTrainPlatformHologram>() || preview.IsA<AQPSplineHologram>();
	const FString* const outlet = names.FindByPredicate([](const FString& name) { return name.Contains(TEXT("outlet of ")); });
	const FString* const inlet = names.FindByPredicate([](const FString& name) { return name.Contains(TEXT("inlet of ")); });
	const bool joinsTwo = names.Num() == 2 && line && line->GetSnappedConnection(0) && line->GetSnappedConnection(1);
	// An inlet or outlet determines the direction, also if the other end is a tank or pole.
	const auto findOther = [&](const FString* end) -> const FString* {
		return !joinsTwo || !end ? nullptr : end == &names[0] ? &names[1] : &names[0];
	};
	const FString* const from = outlet ? outlet : findOther(inlet);
	const FString* const to = inlet ? inlet : findOther(outlet);
	return place + (from && to            ? TEXT("; leads from ") + *from + TEXT(" to ") + *to
					   : joinsTwo         ? TEXT("; connects ") + names[0] + TEXT(" and ") + names[1]
					   : !names.IsEmpty() ? TEXT("; connects to ") + FString::Join(names, TEXT(", "))
					   : preview.IsA<AQPTrainPlatformHologram>()
						   ? FString(TEXT("; not connected: to connect it to another platform, look at that one. "
										  "Build platforms first, then the tracks from their ends"))
					   : wantsOthers ? FString(TEXT("; not connected"))
									 : FString());
}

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
