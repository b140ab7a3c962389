// State texts of the build gun: what it builds, dismantles or paints, and for which cost.

#include "GunState.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPDismantleHelpers.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildGun/QPBuildGunStatePaint.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPBuildGunModeDescriptor.h"
#include "Common/QPConstructDisqualifier.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Directions.h"
#include "GunPreview.h"
#include "GunTroubles.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/Structures/QPWaterPumpHologram.h"
#include "InstancedFoliageActor.h"
#include "ListEntries.h"
#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPBuildablePipeBase.h"
#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "PreviewClicks.h"
#include "RailwayPreviews.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleBuildList.h"
#include "SampleBuildState.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "ThingNames.h"

namespace
{
	constexpr double Meter = 100;

	/** Returns " for 2 Iron Plate", or an empty text if it is free. */
	FString TellCost(const AQPBuildGun& gun, const TArray<FItemAmount>& cost)
	{
		const AQPCharacterPlayer* const body = gun.GetInstigatorCharacter();
		return cost.IsEmpty() || !body || gun.IsBuildingFree() ? FString() : TEXT(" for ") + TellPrice(cost, *body);
	}

	/** Length in cm for which the recipe's cost is charged once. 0 for buildings without a length. */
	float GetLengthPerCost(TSubclassOf<AActor> built)
	{
		const AActor* const thing = built ? CastChecked<AActor>(built->GetDefaultObject()) : nullptr;
		const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(thing);
		const AQPBuildableConveyorLift* const lift = Cast<AQPBuildableConveyorLift>(thing);
		const AQPBuildablePipeBase* const pipe = Cast<AQPBuildablePipeBase>(thing);
		const IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(thing);
		return wire   ? wire->GetLengthPerCost()
			   : lift ? lift->GetMeshHeight()
			   : pipe ? pipe->GetLengthPerCost()
			   : line ? line->GetMeshLength()
					  : 0.f;
	}

	/** Returns the cost as the end of a sentence, such as " for 1 Iron Screw per 1 m (you have enough for 12 m)". */
	FString TellCostOfRecipe(const AQPBuildGun& gun, TSubclassOf<UQPRecipe> recipe)
	{
		const TArray<FItemAmount> cost = gun.GetCostForRecipe(recipe);
		const float length = GetLengthPerCost(AQPBuildable::GetBuildableClassFromRecipe(recipe));
		const AQPCharacterPlayer* const body = gun.GetInstigatorCharacter();
		if (length <= 0.f || cost.IsEmpty() || !body || gun.IsBuildingFree())
		{
			return TellCost(gun, cost);
		}
		int32 times = TNumericLimits<int32>::Max();
		for (const FItemAmount& item : cost)
		{
			times = FMath::Min(times, CountOwned(*body, item.ItemClass) / FMath::Max(item.Amount, 1));
		}
		return FString::Printf(TEXT(" for %s per %g m (you have enough for %.0f m)"), *TellItems(cost), length / Meter,
			double(times) * length / Meter);
	}

	/** Returns the name of the recipe. A paint has the name of its customization descriptor. */
	FString GetRecipeName(TSubclassOf<UQPRecipe> recipe)
	{
		const TSubclassOf<UQPFactoryCustomizationDescriptor> paint =
			recipe && recipe->IsChildOf<UQPCustomizationRecipe>()
				? UQPCustomizationRecipe::GetCustomizationDescriptor(recipe.Get())
				: nullptr;
		return paint ? GetItemName(paint.Get()) : UQPRecipe::GetRecipeName(recipe).ToString();
	}

	FString TellOfList(const AQPBuildGun& gun, const USampleBuildList& list)
	{
		if (const UQPBlueprintDescriptor* const blueprint = list.GetBlueprint())
		{
			const bool isOutdated = AQPBlueprintSubsystem::Get(blueprint->GetWorld())->IsBlueprintOutdated(blueprint);
			return FString::Printf(TEXT("Selected: %s%s%s"), *blueprint->GetBlueprintNameAsString(),
				*TellCost(gun, blueprint->GetCost()),
				isOutdated ? TEXT(" (changed by another player, still loading)") : TEXT(""));
		}
		const AQPCharacterPlayer* const body = gun.GetInstigatorCharacter();
		const bool isPaint = list.GetRecipe() && list.GetRecipe()->IsChildOf<UQPCustomizationRecipe>();
		return !list.GetRecipe() ? FString(TEXT("nothing to build yet"))
								 : FString::Printf(TEXT("Selected: %s%s; %s: next %s, %s: %s this, %s: put it on the hotbar"),
									   *GetRecipeName(list.GetRecipe()), *TellCostOfRecipe(gun, list.GetRecipe()),
									   *GetKeyName(body, TEXT("BuildGun_ScrollUp")), isPaint ? TEXT("paint") : TEXT("building"),
									   *GetKeyName(body, TEXT("BuildGun_PrimaryFire")), isPaint ? TEXT("use") : TEXT("build"),
									   *GetKeyName(body, TEXT("BuildGun_SecondaryFire")));
	}

	/** Example: "; also everything that belongs to it: Terminal, 2 Wood Burner". Empty if nothing else is dismantled. */
	FString TellParts(const AActor& thing)
	{
		constexpr int32 MostNames = 6;
		TMap<FString, int32> counts;
		for (const AActor* const part : FDismantleHelpers::GetChildren(&thing))
		{
			const FString name = part->IsHidden() ? FString() : GetThingName(*part);
			if (!name.IsEmpty())
			{
				++counts.FindOrAdd(name);
			}
		}
		TArray<FString> names;
		for (const auto& [name, count] : counts)
		{
			names.Add(count > 1 ? FString::Printf(TEXT("%d %s"), count, *name) : name);
		}
		return names.IsEmpty() ? FString() : TEXT("; also everything that belongs to it: ") + JoinNames(names, MostNames);
	}

	FString TellOfDismantling(const UQPBuildGunStateDismantle& state)
	{
		TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
		state.GetDismantleDisqualifiers(reasons);
		const AActor* const thing = state.GetSelectedActor();
		const FString name = thing ? DescribeThing(*thing) : FString();
		// Names only the mode for blueprints, because it ignores all other buildings.
		TArray<TSubclassOf<UQPBuildGunModeDescriptor>> modes;
		state.GetSupportedBuildModes(modes);
		const TSubclassOf<UQPBuildGunModeDescriptor> mode = state.GetBuildGun()->GetCurrentBuildGunMode();
		const FString modeName =
			modes.Find(mode) > 0 ? TEXT("; mode ") + UQPBuildGunModeDescriptor::GetDisplayName(mode).ToString() : FString();
		FString text = thing ? TEXT("Dismantles: ") + (name.IsEmpty() ? state.GetSelectedActorDisplayName().ToString() : name) +
								   TellParts(*thing)
							 : TEXT("Ready to dismantle: look at a building") + modeName;
		const int32 numMarked = state.GetNumPendingDismantleActors(false);
		const int32 num = state.GetNumPendingDismantleActors(true);
		const bool isFull = num > state.GetMaxNumPendingDismantleActors();
		if (numMarked > 0 && (isFull || !thing))
		{
			text = FString::Printf(
				TEXT("Dismantles the %d that are selected%s"), numMarked, isFull ? TEXT(". No more can be selected") : TEXT(""));
		}
		else if (numMarked > 0)
		{
			text += FString::Printf(TEXT("; %d in total with the selected ones"), num);
		}
		TArray<FItemAmount> refund;
		for (const FInventoryStack& stack : state.GetPeekDismantleRefund())
		{
			refund.Emplace(stack.Item.GetItemClass(), stack.NumItems);
		}
		text += refund.IsEmpty() ? FString() : TEXT("; you get back ") + TellItems(refund);
		text += state.GetCurrentDismantleClassFilter() ? TEXT("; only those of its kind") : TEXT("");
		// When a building between two pieces of tube is dismantled, the pieces are not joined again.
		const AQPBuildablePipeHyperAttachment* const tube = Cast<AQPBuildablePipeHyperAttachment>(thing);
		text += tube && tube->GetConnection0()->IsConnected() && tube->GetConnection1()->IsConnected()
					? TEXT("; the tube will have a gap there, so rebuild that piece")
					: TEXT("");
		return text + TellReasons(reasons);
	}

	FString TellOfPainting(const AQPBuildGun& gun, const UQPBuildGunStatePaint& state)
	{
		const AActor* const thing = gun.GetHitResult().GetActor();
		const UClass* const onlyKind = state.GetCurrentCustomizeClassFilter();
		const bool isOfKind = thing && (!onlyKind || thing->GetClass() == onlyKind);
		const FString name = isOfKind ? GetThingName(*thing) : FString();
		const FString text = FString::Printf(TEXT("Paints %s%s%s"), *GetRecipeName(state.GetActiveRecipe().Get()),
			name.IsEmpty() ? TEXT("") : *(TEXT(" on ") + name), *TellCost(gun, state.GetCustomizationCost()));
		if (name.IsEmpty())
		{
			return text + (onlyKind ? TEXT("; look at a building of the kind that you chose") : TEXT("; look at a building"));
		}
		return text + (onlyKind ? TEXT("; only those of its kind") : TEXT("")) + TellReasons(state.GetConstructDisqualifiers());
	}

	/** Returns the connection to which the start of a belt, pipe or wire has snapped. Null if there is none. */
	const UActorComponent* FindStart(const AQPHologram& preview)
	{
		const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
		const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(&preview);
		return wire   ? wire->GetConnection(0)
			   : line ? line->GetSnappedConnection(0)
					  : static_cast<const UActorComponent*>(nullptr);
	}

	/** Returns the maximum length of a belt, pipe, wire or track, such as "; at most 56 m long". Empty if there is none. */
	FString TellMaxLength(const AQPHologram& preview)
	{
		const AQPSplineHologram* const line = Cast<AQPSplineHologram>(&preview);
		const AQPWireHologram* const hologram = Cast<AQPWireHologram>(&preview);
		const AQPBuildableWire* const wire =
			hologram ? Cast<AQPBuildableWire>(preview.GetBuildClass()->GetDefaultObject()) : nullptr;
		const float longest = line                           ? line->GetMaxLength()
							  : !wire                        ? 0.f
							  : hologram->IsPowerTowerWire() ? wire->GetMaxPowerTowerLength()
															 : wire->GetMaxLength();
		return longest > 0.f ? FString::Printf(TEXT("; at most %.0f m long"), FMath::FloorToDouble(longest / Meter)) : FString();
	}

	/**
	 * Returns the open end of the track that was just built if the next one would not begin there. From a distance, players look at the
	 * track in front of its end.
	 */
	const UQPRailroadTrackConnectionComponent* FindMissedEnd(const AQPHologram& preview, const USampleBuildState& clicks)
	{
		constexpr float Near = 50;
		const AQPRailroadTrackHologram* const track = Cast<AQPRailroadTrackHologram>(&preview);
		const auto* const end = track && !track->IsConnectionSnapped(false)
									? UQPRailroadTrackConnectionComponent::FindOverlappingConnections(
										  preview.GetRootComponent(), clicks.GetEndOfTrack(), Near, false)
									: nullptr;
		return end && !end->IsConnected() ? end : nullptr;
	}

	FString TellOfBuilding(const AQPBuildGun& gun, const UQPBuildGunStateBuild& state, const AQPHologram& preview)
	{
		const UQPBlueprintDescriptor* const blueprint =
			state.IsPlacingBlueprint() ? state.GetActiveBlueprintDescriptor() : nullptr;
		const USampleBuildState* const clicks = Cast<USampleBuildState>(&state);
		const bool isHalfDone = clicks && clicks->IsHalfDone();
		// isAtStart is true while the player still aims at the start of the belt, pipe or wire.
		const UActorComponent* const start = isHalfDone ? FindStart(preview) : nullptr;
		const bool isAtStart = start && gun.GetHitResult().GetActor() == start->GetOwner();
		const bool isPricePerLength = GetLengthPerCost(preview.GetBuildClass()) > 0.f && !gun.IsBuildingFree() &&
									  (isAtStart || preview.IsHidden() || !IsStretched(preview, isHalfDone));
		const FString name =
			blueprint ? blueprint->GetBlueprintNameAsString() : UQPRecipe::GetRecipeName(preview.GetRecipe()).ToString();
		const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(preview.GetWorld());
		if (blueprint && blueprints && !blueprints->IsStored(blueprint))
		{
			return FString::Printf(TEXT("Cannot build %s: the blueprint was deleted"), *name);
		}
		// The next preview appears at the same place immediately. Players would read its troubles as the result of their click.
		const bool hasJustBuilt = clicks && clicks->HasJustBuilt();
		const AQPCharacterPlayer* const body = gun.GetInstigatorCharacter();
		const auto* const openEnd = hasJustBuilt && body ? FindMissedEnd(preview, *clicks) : nullptr;
		if (openEnd)
		{
			return FString::Printf(
				TEXT("Built %s. To continue at its end, look there%s"), *name, *TellTurnToTrack(*body, *openEnd, Meter / 2));
		}
		if (hasJustBuilt && (preview.IsHidden() || !preview.CanTakeNextBuildStep()))
		{
			return FString::Printf(TEXT("Built %s. Look elsewhere to build another one"), *name);
		}
		FString text = (hasJustBuilt ? FString::Printf(TEXT("Built %s. Builds another one"), *name) : TEXT("Builds ") + name) +
					   (isPricePerLength ? TellCostOfRecipe(gun, preview.GetRecipe()) : TellCost(gun, state.GetHologramCost()));
		if (body && !preview.IsHidden() && !isAtStart)
		{
			text += TEXT(", ") + TellWay(*body, preview.GetActorLocation());
		}
		text += isHalfDone && !preview.IsUpgrade() ? TellMaxLength(preview) : FString();
		if (preview.IsHidden())
		{
			return text + TellBadAim(gun, preview);
		}
		if (isAtStart)
		{
			return text + TEXT("; starts at ") + DescribeEndAsSeen(*start, body) + TEXT("; now look at its end: ") +
				   GetWantedAim(preview);
		}
		TArray<TSubclassOf<UQPBuildGunModeDescriptor>> modes;
		state.GetSupportedBuildModes(modes);
		text += modes.Num() > 1 && gun.GetCurrentBuildGunMode()
					? TEXT("; mode ") + UQPBuildGunModeDescriptor::GetDisplayName(gun.GetCurrentBuildGunMode()).ToString()
					: FString();
		text += preview.GetBlueprintDesigner() ? TEXT("; inside ") + GetThingName(*preview.GetBlueprintDesigner()) : FString();
		TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
		preview.GetConstructDisqualifiers(reasons);
		return text + TellOfPreview(gun, preview, isHalfDone) + TellReasons(reasons, &preview);
	}

	FString TellOfGun(const AQPBuildGun* gun)
	{
		const UQPBuildGunState* const state = gun->GetCurrentState();
		if (const USampleBuildList* const list = Cast<USampleBuildList>(state))
		{
			return TellOfList(*gun, *list);
		}
		if (const UQPBuildGunStateDismantle* const dismantling = Cast<UQPBuildGunStateDismantle>(state))
		{
			return TellOfDismantling(*dismantling);
		}
		if (const UQPBuildGunStatePaint* const painting = Cast<UQPBuildGunStatePaint>(state))
		{
			return TellOfPainting(*gun, *painting);
		}
		const UQPBuildGunStateBuild* const building = Cast<UQPBuildGunStateBuild>(state);
		return building && building->GetHologram() ? TellOfBuilding(*gun, *building, *building->GetHologram()) : FString();
	}

	const FScriptBodyRegistration Gun(TEXT("BuildGun.TellState"), MakeScriptBody(&TellOfGun));
}

FString TellWhyClickFails(const AQPBuildGun& gun, bool isHeld)
{
	const FString separator = TEXT("; ");
	if (const UQPBuildGunStateDismantle* const state = Cast<UQPBuildGunStateDismantle>(gun.GetCurrentState()))
	{
		const AActor* const thing = FindThing(gun.GetHitResult());
		if (thing && thing->IsA<AInstancedFoliageActor>() && state->GetNumPendingDismantleActors(false) == 0)
		{
			return FString(TEXT("a tree is no building. ")) + HowToFell;
		}
		return isHeld || !state->GetSelectedActor() ? FString()
													: TEXT("hold the button to dismantle, for example \"Press Hold Click 1\"");
	}
	const UQPBuildGunStateBuild* const state = Cast<UQPBuildGunStateBuild>(gun.GetCurrentState());
	const AQPHologram* const preview = state ? state->GetHologram() : nullptr;
	// Belts and pipes take a click at a bad end, because players can still raise the pole there. This does not help in a machine, where no
	// pole can stand.
	const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(preview);
	const bool isPoleInMachine = line && !line->CanConstruct() && Cast<AQPBuildableFactory>(gun.GetHitResult().GetActor()) &&
								 line->GetCurrentBuildStep() == ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding;
	if (!preview || (!preview->IsHidden() && preview->CanTakeNextBuildStep() && !isPoleInMachine))
	{
		return FString();
	}
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	preview->GetConstructDisqualifiers(reasons);
	const FString reason = preview->IsHidden() ? TellBadAim(gun, *preview) : TellReasons(reasons, preview);
	const bool isBadPlace = reason.Contains(TEXT("free ground")) || reasons.Contains(UQPCDEncroachingClearance::StaticClass()) ||
							reasons.Contains(UQPCDInvalidFloor::StaticClass());
	const bool isForOre = preview->IsA<AQPResourceExtractorHologram>() && !preview->IsA<AQPWaterPumpHologram>();
	const TCHAR* const advice =
		isForOre && (isBadPlace || preview->IsHidden())
			? TEXT("; another one may have more room: \"Press\" lists them with numbers, as in \"Press WalkTo Iron Ore 2\"")
		: isBadPlace ? TEXT("; for example, \"Press Turn 30\" looks at another place")
					 : TEXT("");
	return (reason + advice).Mid(separator.Len());
}
