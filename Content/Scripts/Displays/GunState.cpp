// State texts of the build gun: what it offers, and what a click will do.

#include "GunState.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildGun/QPBuildGunStatePaint.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPBuildGunModeDescriptor.h"
#include "Common/QPConstructDisqualifier.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/Portals/QPBuildablePortalSatellite.h"
#include "Decor/QPBuildableRamp.h"
#include "Decor/QPBuildableStair.h"
#include "Decor/QPBuildableWalkway.h"
#include "Directions.h"
#include "EngineUtils.h"
#include "Environment/QPDropPod.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/PlayerController.h"
#include "Holograms/Logistics/QPConveyorAttachmentHologram.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Holograms/Logistics/QPConveyorLiftHologram.h"
#include "Holograms/Logistics/QPPipeAttachmentHologram.h"
#include "Holograms/Logistics/QPPipeHyperAttachmentHologram.h"
#include "Holograms/Logistics/QPPipelineHologram.h"
#include "Holograms/Logistics/QPRailroadBridgeHologram.h"
#include "Holograms/Logistics/QPRailroadSignalHologram.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "Holograms/Logistics/QPRailroadVehicleHologram.h"
#include "Holograms/Logistics/QPTrainPlatformHologram.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Holograms/QPCeilingLightHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPFactoryHologram.h"
#include "Holograms/Structures/QPFenceHologram.h"
#include "Holograms/Structures/QPPassthroughHologram.h"
#include "Holograms/Structures/QPStairHologram.h"
#include "Holograms/Structures/QPWalkwayHologram.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "Holograms/Structures/QPWallHologram.h"
#include "Holograms/Structures/QPWaterPumpHologram.h"
#include "ListEntries.h"
#include "Machines/QPBuildableGenerator.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPBuildablePipeBase.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Player/QPInputLibrary.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleBuildList.h"
#include "SampleBuildState.h"
#include "SampleContent.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "ThingNames.h"
#include "Troubles.h"
#include "UObject/Property.h"

namespace
{
	constexpr double Meter = 100;

	/** Returns the player's key for the action, such as "Mouse Wheel Up". */
	FString GetKey(const APawn* builder, const TCHAR* action)
	{
		APlayerController* const player = builder ? builder->GetController<APlayerController>() : nullptr;
		return player ? UQPInputLibrary::GetInputActionNameAsText(player, action, false).ToString() : FString();
	}
	/** Returns the key for scrolling up, which also rotates the preview. */
	FString GetTurningKey(const APawn* builder)
	{
		return GetKey(builder, TEXT("BuildGun_ScrollUp"));
	}

	/** Example: "; Mouse Wheel Up rotates it by 10 degrees" */
	FString TellTurning(const APawn& builder, const AQPHologram& preview)
	{
		const FString text = TEXT("; ") + GetTurningKey(&builder) + TEXT(" rotates it");
		// The direction of belts, pipes and tracks determines how these previews rotate.
		if (preview.IsA<AQPConveyorAttachmentHologram>() || preview.IsA<AQPPipeAttachmentHologram>() ||
			preview.IsA<AQPTrainPlatformHologram>())
		{
			return text;
		}
		constexpr int32 DefaultStep = 10;
		const int32 step = preview.GetRotationStep() > 0 ? preview.GetRotationStep() : DefaultStep;
		return text + FString::Printf(TEXT(" by %d degrees"), step);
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
				const FString key = GetTurningKey(line.GetConstructionInstigator());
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
		const double room = line.FindMissingRoom();
		return FString::Printf(
			TEXT(": there is not enough room for its bends. Build one of the two ends %s away, or directly in front "
				 "of the other, so that they face each other"),
			room > 0 ? *FString::Printf(TEXT("%.1f m farther"), room / Meter) : TEXT("farther"));
	}

	/** Example: ": you need 6 more Iron Screw" */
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

	/** Returns true if a building at which a wire cannot end has another connection with room. */
	bool HasOtherSideForWire(const AQPWireHologram& wire)
	{
		bool hasRoom = false;
		for (const int32 index : {0, 1})
		{
			const UQPCircuitConnectionComponent* const end = wire.GetConnection(index);
			if (end && end->GetNumFreeConnections() <= 0)
			{
				end->GetOwner()->ForEachComponent<UQPCircuitConnectionComponent>(false,
					[&](const UQPCircuitConnectionComponent* other)
					{ hasRoom |= !other->IsHidden() && other->GetNumFreeConnections() > 0; });
			}
		}
		return hasRoom;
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
			return HasOtherSideForWire(*wire) ? TEXT(", or look at the other side of the building, which is free") : TEXT("");
		}
		if (reason == UQPCDNeedsFrackingSatelliteNode::StaticClass())
		{
			return TEXT(". Its well head has to work first");
		}
		const AQPRailroadTrackHologram* const track = Cast<AQPRailroadTrackHologram>(preview);
		if (track && reason == UQPCDTrackTrunToSharp::StaticClass())
		{
			return FString::Printf(TEXT(": its radius is %.0f m and has to be at least %.0f m"),
				FMath::FloorToDouble(track->GetTightestBendRadius() / Meter),
				FMath::CeilToDouble(track->GetMinBendRadius() / Meter));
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

	/** Example: "; too near; no ore here" */
	FString TellReasons(const TArray<TSubclassOf<UQPConstructDisqualifier>>& reasons, const AQPHologram* preview = nullptr)
	{
		FString text;
		for (const TSubclassOf<UQPConstructDisqualifier>& reason : reasons)
		{
			text +=
				TEXT("; ") + UQPConstructDisqualifier::GetDisqualifyingText(reason).ToString() + TellHowFarOff(preview, reason);
		}
		return text;
	}

	/** Tells players how to make room for their own preview. Leaves out directions that lead into water. */
	FString TellHowToStepAside(const AQPCharacterPlayer& body)
	{
		constexpr double SomeSteps = 5 * Meter;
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
			if (!body.IsPlayerInOrAboveWater(feet + view.RotateVector(side) * SomeSteps))
			{
				ways.Add(hasGamepad ? FString(way) : GetKey(&body, action));
			}
		}
		if (ways.IsEmpty())
		{
			return TEXT("look farther ahead");
		}
		const FString all = FString::Join(ways, TEXT(" or "));
		return hasGamepad
				   ? TEXT("look farther ahead, or step ") + all
				   : FString::Printf(TEXT("look farther ahead, or step aside with %s: \"Press Hold %s 1\""), *all, *ways[0]);
	}

	/** Example: "; in the way: Small Container, Pole". If the player is in the way, tells how to make room. */
	FString TellThingsInTheWay(const AQPHologram& preview)
	{
		constexpr int32 MostNames = 4;
		TArray<const AActor*> things;
		preview.GetThingsInTheWay(things);
		TArray<FString> names;
		FString advice;
		for (const AActor* const thing : things)
		{
			const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(thing);
			const FString name = GetThingName(*thing);
			if (body && body->IsLocallyControlled())
			{
				advice += TEXT("; ") + TellHowToStepAside(*body);
			}
			else if (!name.IsEmpty())
			{
				names.AddUnique(name);
			}
			if (thing->IsA<AQPBuildableTradingPost>())
			{
				advice += FString::Printf(
					TEXT("; you can dismantle the %s and build it elsewhere, without losing its upgrades"), *name);
			}
		}
		if (names.Num() > MostNames)
		{
			names.SetNum(MostNames);
			names.Add(TEXT("and more"));
		}
		return (names.IsEmpty() ? FString() : TEXT("; in the way: ") + FString::Join(names, TEXT(", "))) + advice;
	}

	/** Returns " for 2 Iron Plate", or an empty text if it is free. */
	FString TellCost(const AQPBuildGun& gun, const TArray<FItemAmount>& cost)
	{
		const AQPCharacterPlayer* const body = gun.GetInstigatorCharacter();
		return cost.IsEmpty() || !body ? FString() : TEXT(" for ") + TellPrice(cost, *body);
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
		if (length <= 0.f || cost.IsEmpty() || !body)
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
		return !list.GetRecipe()
				   ? FString(TEXT("nothing to build yet"))
				   : FString::Printf(TEXT("Selected: %s%s; %s: next building, %s: build this, %s: put it on the hotbar"),
						 *GetRecipeName(list.GetRecipe()), *TellCostOfRecipe(gun, list.GetRecipe()), *GetTurningKey(body),
						 *GetKey(body, TEXT("BuildGun_PrimaryFire")), *GetKey(body, TEXT("BuildGun_SecondaryFire")));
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
		FString text = thing ? TEXT("Dismantles: ") + (name.IsEmpty() ? state.GetSelectedActorDisplayName().ToString() : name)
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
		const AQPBuildablePipeHyperAttachment* const part = Cast<AQPBuildablePipeHyperAttachment>(thing);
		text += part && part->GetConnection0()->IsConnected() && part->GetConnection1()->IsConnected()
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
					outNames.AddUnique(part ? DescribeEnd(*part) : GetThingName(*thing));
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

	/** Returns in which direction a belt or pipe starts, and how to rotate it. Empty if the direction is fixed already. */
	FString TellStart(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		constexpr double Far = 1e6;
		const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(&preview);
		const bool isFree = line && line->GetCurrentBuildStep() == ESplineHologramBuildStep::SHBS_FindStart &&
							!line->IsConnectionSnapped(false) && !line->GetUpgradedActor();
		return isFree && body ? TEXT("; starts ") +
									TellDirection(*body,
										body->GetActorLocation() + line->GetSplineData()[0].LeaveTangent.GetSafeNormal() * Far) +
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

	/** Returns what the other end of the wire can connect to. */
	const TCHAR* GetWantedEnd(const AQPWireHologram& wire)
	{
		return wire.IsPowerTowerWire() ? TEXT("another power mast. Lines to machines begin at the machine")
									   : TEXT("a machine or a pole");
	}

	/** Returns what the next click does. The preview does not show this. */
	FString TellNextClick(const USampleBuildState* state, const AQPHologram& preview)
	{
		const FString key = GetKey(preview.GetConstructionInstigator(), TEXT("BuildGun_PrimaryFire"));
		const FString click = TEXT("; ") + key;
		if (const AQPSplineHologram* const line = Cast<AQPSplineHologram>(&preview); line && !line->IsUpgrade())
		{
			switch (GetBuildStep(*line, state && state->IsHalfDone()))
			{
			case ESplineHologramBuildStep::SHBS_FindStart:
				return click + TEXT(" sets its start");
			case ESplineHologramBuildStep::SHBS_AdjustStartingPole:
				return click + TEXT(" sets the height of its start");
			case ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding:
				return click + TEXT(" sets its end");
			case ESplineHologramBuildStep::SHBS_AdjustPole:
				return click +
					   (preview.CanConstruct() ? TEXT(" sets the height of its end") : TEXT(" lets you choose another end"));
			}
		}
		if (const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview))
		{
			return click + (state && state->IsHalfDone() ? FString(TEXT(" sets its other end: ")) + GetWantedEnd(*wire)
														 : TEXT(" sets its start"));
		}
		return state && state->IsHalfDone() ? TEXT("; its place is set; ") + key + TEXT(" builds it") : FString();
	}

	/** Example: "; its inlet faces to the left, its outlet faces to the right" */
	FString TellEnds(const AQPCharacterPlayer& body, const AQPFactoryHologram& machine)
	{
		TArray<FString> ends;
		const auto add = [&](const UQPConnectionComponent& end, const TCHAR* kind)
		{
			constexpr double Far = 1e6;
			const FString side = GetSideOfEnd(end);
			if (!side.IsEmpty())
			{
				const FString way = TellDirection(body, body.GetActorLocation() + end.GetForwardVector() * Far);
				ends.AddUnique(FString::Printf(TEXT("its %s%s faces %s"), kind, *side, *way));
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
		return FString::Join(ends, TEXT(", "));
	}

	/** Returns the nearest free connection that a belt from `end` can reach. Skips connections that face away. */
	const UQPFactoryConnectionComponent* FindPartner(const UQPFactoryConnectionComponent& end)
	{
		constexpr float Near = 1200.f;
		constexpr double Away = -0.3;
		const FVector place = end.GetConnectorLocation();
		const EFactoryConnectionDirection wanted = end.GetCompatibleSnapDirection();
		TArray<UQPFactoryConnectionComponent*> others;
		UQPFactoryConnectionComponent::FindAllOverlappingConnections(
			others, end.GetWorld(), place, Near, end.GetConnector(), wanted);
		const UQPFactoryConnectionComponent* nearest = nullptr;
		double best = TNumericLimits<double>::Max();
		for (const UQPFactoryConnectionComponent* const other : others)
		{
			const FVector way = other->GetConnectorLocation() - place;
			const FVector direction = way.GetSafeNormal();
			const bool isForIt = other->GetDirection() == wanted && !other->IsConnected() &&
								 (end.GetConnectorNormal() | direction) > Away &&
								 (other->GetConnectorNormal() | -direction) > Away;
			if (isForIt && way.Size() < best)
			{
				nearest = other;
				best = way.Size();
			}
		}
		return nearest;
	}

	/** Warns if no belt fits between the new machine and its neighbor: "; too close to the outlet of Ground Drill ..." */
	FString TellMissingRoom(const AQPFactoryHologram& machine)
	{
		const auto* const belt = static_cast<const AQPConveyorBeltHologram*>(
			LoadSample<AQPConveyorBeltHologram>(TEXT("Conveyors/Holo_Belt"))->GetDefaultObject());
		const AQPConveyorAttachmentHologram* const joint = Cast<AQPConveyorAttachmentHologram>(&machine);
		for (const UQPFactoryConnectionComponent* const end : machine.GetCachedFactoryConnectionComponents())
		{
			const UQPFactoryConnectionComponent* const other = FindPartner(*end);
			if (other && joint && other == joint->GetSnappedConnection())
			{
				continue;
			}
			constexpr double Touching = 10.;
			if (other && other->GetOwner()->IsA<AQPBuildableConveyorBase>() &&
				FVector::Dist(other->GetConnectorLocation(), end->GetConnectorLocation()) < Touching)
			{
				return FString::Printf(TEXT("; touches %s but will not connect to it: build this first, then rebuild that belt"),
					*DescribeEnd(*other));
			}
			const double room = other ? belt->FindMissingRoom(*other, *end) : 0.;
			if (room > 0.)
			{
				return FString::Printf(
					TEXT("; too close to %s for a belt: place it %.1f m farther away, or directly in front of it"),
					*DescribeEnd(*other), room / Meter);
			}
		}
		return FString();
	}

	/** Tells the player on which sides the inlets and outlets are, because the preview does not show them. */
	FString TellSides(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPFactoryHologram* const machine = Cast<AQPFactoryHologram>(&preview);
		const FString sides = !body || !machine ? FString()
							  : preview.GetBuildClass()->IsChildOf<AQPBuildableRailroadStation>()
								  ? TEXT("trains arrive from this side: ") + TellArrivals(*body, preview)
								  : TellEnds(*body, *machine);
		return !sides.IsEmpty() ? TEXT("; ") + sides + TellTurning(*body, preview) + TellMissingRoom(*machine)
			   : preview.GetBuildClass()->IsChildOf<AQPBuildableManufacturer>()
				   ? FString(TEXT("; has no belt connections: fill and empty it by hand"))
				   : FString();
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
		constexpr double FarAway = 1e6;
		const FVector top = preview.GetActorLocation() + preview.GetActorForwardVector() * (isRamp ? -FarAway : FarAway);
		const FString direction = TellDirection(*body, top);
		return TEXT("; rises ") + (direction == TEXT("behind") ? FString(TEXT("toward you")) : direction) +
			   TellTurning(*body, preview);
	}

	/** Returns length and turn of a track, so that players can see whether a circle will close. At its start, returns where it leads. */
	FString TellCourse(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		const AQPRailroadTrackHologram* const track = Cast<AQPRailroadTrackHologram>(&preview);
		const bool isAtStart =
			track && (track->GetCurrentBuildStep() == ESplineHologramBuildStep::SHBS_FindStart || track->GetLength() < Meter);
		if (isAtStart && body && track->IsConnectionSnapped(false))
		{
			constexpr double Far = 1e6;
			const FVector ahead = track->GetSnappedConnectionComponents()[0]->GetForwardVector();
			return TEXT("; leads ") + TellDirection(*body, body->GetActorLocation() + ahead * Far);
		}
		if (!track || isAtStart)
		{
			return FString();
		}
		const TArray<FSplinePointData> points = track->GetSplineData();
		const double turn = points.Last().ArriveTangent.Rotation().Yaw - points[0].LeaveTangent.Rotation().Yaw;
		const int32 degrees = FMath::RoundToInt(FRotator::NormalizeAxis(turn));
		const FString bend = degrees == 0 ? FString(TEXT("straight"))
										  : FString::Printf(TEXT("turns %d degrees to the %s"), FMath::Abs(degrees),
												degrees > 0 ? TEXT("right") : TEXT("left"));
		return FString::Printf(TEXT("; %.0f m long, %s; its end connects to %s"), track->GetLength() / Meter, *bend,
			track->IsConnectionSnapped(true) ? TEXT("a track") : TEXT("nothing"));
	}

	/** Returns whether the lift will carry items up or down. After the first click, also returns where its other end faces. */
	FString TellWhereLiftRuns(const AQPCharacterPlayer* body, const AQPHologram& preview, bool isHalfDone)
	{
		constexpr double Far = 1e6;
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
		return !isHalfDone || !body ? way
									: FString::Printf(TEXT("%s; its %s end faces %s; %s rotates it"), *way,
										  height > 0 ? TEXT("upper") : TEXT("lower"),
										  *TellDirection(*body, body->GetActorLocation() + ends[1]->GetConnectorNormal() * Far),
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
			constexpr double FarAhead = 1e6;
			const FVector ahead = preview.GetActorLocation() + preview.GetActorForwardVector() * FarAhead;
			return car && isEngine && body ? TEXT("; will drive ") + TellDirection(*body, ahead) +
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

	/** Warns if a platform is at the end of the station where trains leave, because no cars stop there. */
	const TCHAR* TellUselessPlatform(const AQPHologram& preview)
	{
		const AQPTrainPlatformHologram* const platform = Cast<AQPTrainPlatformHologram>(&preview);
		const auto* const station = platform ? Cast<AQPBuildableRailroadStation>(platform->GetSnappedBuilding()) : nullptr;
		return station && !preview.GetBuildClass()->IsChildOf<AQPBuildableRailroadStation>() &&
					   ((preview.GetActorLocation() - station->GetActorLocation()) | station->GetActorForwardVector()) > 0
				   ? TEXT("; no cars stop there: look at the other end of the station")
				   : TEXT("");
	}

	/** Returns the driving direction of the trains that the signal stops, because players cannot see it from the signal. */
	FString TellWhatSignalStops(const AQPCharacterPlayer* body, const AQPHologram& preview)
	{
		return body && preview.IsA<AQPRailroadSignalHologram>() && !preview.GetUpgradedActor() && preview.CanConstruct()
				   ? TEXT("; for trains that drive ") + TellGuardedWay(*body, preview) + TEXT("; ") + GetTurningKey(body) +
						 TEXT(" rotates it. Where two tracks meet, look at the other track instead")
				   : FString();
	}

	/** Returns what the preview is connected to, or which building it replaces. */
	FString TellNeighbours(const AQPHologram& preview)
	{
		if (const AActor* const replaced = preview.GetUpgradedActor())
		{
			return TEXT("; replaces ") + GetThingName(*replaced);
		}
		TArray<FString> names;
		FindNeighbours(preview, names);
		// Lifts refer to a machine and to its outlet.
		names.RemoveAll([ends = names](const FString& name)
			{ return ends.ContainsByPredicate([&name](const FString& end) { return end.EndsWith(TEXT(" of ") + name); }); });
		const bool wantsOthers = preview.IsA<AQPTrainPlatformHologram>() || preview.IsA<AQPSplineHologram>();
		return !names.IsEmpty() ? TEXT("; connects to ") + FString::Join(names, TEXT(", "))
			   : preview.IsA<AQPTrainPlatformHologram>()
				   ? FString(TEXT("; not connected: to connect it to another platform, look at that one. "
								  "Build platforms first, then the tracks from their ends"))
			   : wantsOthers ? FString(TEXT("; not connected"))
							 : FString();
	}

	/** Warns if a pipe connects two outlets or two inlets, because no fluid can flow through it. */
	FString TellUselessPipe(const AQPHologram& preview)
	{
		const AQPPipelineHologram* const pipe = Cast<AQPPipelineHologram>(&preview);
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

	/** Warns if the base center is too close to a resource, because the first drill and smelter of a game need room there. */
	FString TellCoveredResource(const AQPHologram& preview)
	{
		constexpr double RoomForMachines = 5 * Meter;
		if (!preview.GetBuildClass()->IsChildOf<AQPBuildableTradingPost>())
		{
			return FString();
		}
		const FBox box = static_cast<const AQPBuildable*>(preview.GetBuildClass()->GetDefaultObject())->GetCombinedClearanceBox();
		for (const AQPResourceNodeBase* const node : TActorRange<AQPResourceNodeBase>(preview.GetWorld()))
		{
			const FVector place = preview.GetActorTransform().InverseTransformPosition(node->GetActorLocation());
			if (box.ComputeSquaredDistanceToPoint(place) < RoomForMachines * RoomForMachines)
			{
				return TEXT("; leaves no room for machines at ") + GetThingName(*node);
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
						 *GetKey(gun.GetInstigatorCharacter(), TEXT("BuildGun_SnapToGuidelines")), *GetThingName(*aimed))
				   : FString();
	}

	/** Returns the power that the building takes or gives, such as "; needs 12 MW", so that players do not overload the circuit. */
	FString TellPower(TSubclassOf<AActor> built)
	{
		if (const AQPLocomotive* const engine = built ? Cast<AQPLocomotive>(built->GetDefaultObject()) : nullptr)
		{
			return FString::Printf(
				TEXT("; needs up to %.0f MW while it drives, from a station of its railway"), engine->GetMaxPowerConsumption());
		}
		const AQPBuildableFactory* const machine = built ? Cast<AQPBuildableFactory>(built->GetDefaultObject()) : nullptr;
		const AQPBuildableGenerator* const generator = Cast<AQPBuildableGenerator>(machine);
		const float made = generator ? generator->GetDefaultPowerProductionCapacity() : 0.f;
		const float taken = machine ? machine->GetDefaultProducingPowerConsumption() : 0.f;
		return made > 0.f    ? FString::Printf(TEXT("; makes up to %.0f MW"), made)
			   : taken > 0.f ? FString::Printf(TEXT("; needs %.0f MW"), taken)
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

	/** Returns why no preview is shown: nothing is in reach, or the building cannot be placed there. */
	FString TellBadAim(const AQPBuildGun& gun, const TCHAR* wanted)
	{
		const AActor* const thing = gun.GetHitResult().GetActor();
		const FString name = thing ? GetThingName(*thing) : FString();
		return !gun.GetHitResult().bBlockingHit
				   ? FString::Printf(TEXT("; nothing is within reach: look down, or at %s nearby"), wanted)
				   : FString::Printf(TEXT("; cannot be built on %s: look at %s"), name.IsEmpty() ? TEXT("that") : *name, wanted);
	}

	const TCHAR* GetWantedAim(const AQPHologram& preview)
	{
		const AQPWallAttachmentHologram* const hanging = Cast<AQPWallAttachmentHologram>(&preview);
		const bool needsFloor = preview.IsA<AQPPassthroughHologram>() || preview.IsA<AQPStairHologram>() ||
								preview.IsA<AQPWalkwayHologram>() || preview.IsA<AQPRailroadBridgeHologram>() ||
								(preview.IsA<AQPWallHologram>() && !preview.IsA<AQPFenceHologram>());
		const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
		return wire                                        ? GetWantedEnd(*wire)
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

	/** Returns the connection to which the start of a belt, pipe or wire has snapped. Null if there is none. */
	const UActorComponent* FindStart(const AQPHologram& preview)
	{
		const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
		const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(&preview);
		return wire   ? wire->GetConnection(0)
			   : line ? line->GetSnappedConnection(0)
					  : static_cast<const UActorComponent*>(nullptr);
	}

	/** Returns true if the preview already has a length. Only then its total cost is known. */
	bool IsStretched(const AQPHologram& preview, bool isHalfDone)
	{
		const AQPWireHologram* const wire = Cast<AQPWireHologram>(&preview);
		const AQPSplineHologram* const line = Cast<AQPSplineHologram>(&preview);
		return preview.IsUpgrade() ||
			   (wire      ? wire->GetLength() > 0.f
				   : line ? GetBuildStep(*line, isHalfDone) >= ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding
						  : isHalfDone);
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
		FString text =
			TEXT("Builds ") +
			(blueprint ? blueprint->GetBlueprintNameAsString() : UQPRecipe::GetRecipeName(preview.GetRecipe()).ToString()) +
			(isPricePerLength ? TellCostOfRecipe(gun, preview.GetRecipe()) : TellCost(gun, state.GetHologramCost()));
		if (preview.IsHidden())
		{
			return text + TellBadAim(gun, GetWantedAim(preview));
		}
		if (isAtStart)
		{
			return text + TEXT("; starts at ") + DescribeEnd(*start) + TEXT("; now look at its end: ") + GetWantedAim(preview);
		}
		if (const AQPCharacterPlayer* const body = gun.GetInstigatorCharacter())
		{
			text += TEXT(", ") + TellWay(*body, preview.GetActorLocation());
		}
		TArray<TSubclassOf<UQPBuildGunModeDescriptor>> modes;
		state.GetSupportedBuildModes(modes);
		text += modes.Num() > 1 && gun.GetCurrentBuildGunMode()
					? TEXT("; mode ") + UQPBuildGunModeDescriptor::GetDisplayName(gun.GetCurrentBuildGunMode()).ToString()
					: FString();
		text += preview.GetBlueprintDesigner() ? TEXT("; inside ") + GetThingName(*preview.GetBlueprintDesigner()) : FString();
		text += TellPower(preview.GetBuildClass());
		text += TellPartner(preview.GetBuildClass());
		text += preview.IsHologramLocked() ? TEXT("; locked in place until you unlock it") : TEXT("");
		TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
		preview.GetConstructDisqualifiers(reasons);
		return text + TellSides(gun.GetInstigatorCharacter(), preview) + TellRise(gun.GetInstigatorCharacter(), preview) +
			   TellNeighbours(preview) + TellUselessPlatform(preview) + TellUselessPipe(preview) + TellLoosePipe(preview) +
			   TellPlaceToTake(gun, preview) + TellCoveredResource(preview) + TellCourse(gun.GetInstigatorCharacter(), preview) +
			   TellWhereLiftRuns(gun.GetInstigatorCharacter(), preview, isHalfDone) +
			   TellWhereEnginesLook(gun.GetInstigatorCharacter(), preview) +
			   TellWhatSignalStops(gun.GetInstigatorCharacter(), preview) + TellStart(gun.GetInstigatorCharacter(), preview) +
			   TellNextClick(clicks, preview) + TellReasons(reasons, &preview) + TellThingsInTheWay(preview);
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
		return isHeld || !state->GetSelectedActor() ? FString()
													: TEXT("hold the button to dismantle, for example \"Press Hold Click 1\"");
	}
	const UQPBuildGunStateBuild* const state = Cast<UQPBuildGunStateBuild>(gun.GetCurrentState());
	const AQPHologram* const preview = state ? state->GetHologram() : nullptr;
	if (!preview || (!preview->IsHidden() && preview->CanTakeNextBuildStep()))
	{
		return FString();
	}
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	preview->GetConstructDisqualifiers(reasons);
	const FString reason = preview->IsHidden() ? TellBadAim(gun, GetWantedAim(*preview))
											   : TellReasons(reasons, preview) + TellThingsInTheWay(*preview);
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
