// Console commands that write a list of everything in the world. Server and clients write the same, so hosts can compare what players see.

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Decor/QPBuildableLightSource.h"
#include "Decor/Signs/QPBuildablePixelSign.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "FactoryTick/QPFactoryStats.h"
#include "Framework/QPGameSession.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "ItemBooks.h"
#include "Items/QPItemPickup.h"
#include "ListEntries.h"
#include "Logging/LogMacros.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Map/QPMapManager.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Player/QPPlayerState.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPSchematicManager.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Recipes/QPRecipe.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Storage/QPCrate.h"
#include "Vehicles/QPWheeledVehicle.h"

DEFINE_LOG_CATEGORY_STATIC(LogWorldReport, Log, All);

namespace
{
	/** Returns the location as text. Rounds to 10 cm, because replicated locations are less exact than the server's. */
	FString TellPlace(const FVector& place)
	{
		const auto round = [](double value) { return FMath::RoundToInt(value / 10) * 10; };
		return FString::Printf(TEXT("at %d %d %d"), round(place.X), round(place.Y), round(place.Z));
	}
	FString TellPaint(const FFactoryCustomizationData& look)
	{
		return GetNameSafe(look.SwatchDesc.Get());
	}

	FString TellSign(const AQPBuildableWidgetSign& sign)
	{
		FPrefabSignData data;
		sign.GetSignPrefabData(data);
		TArray<FString> words;
		for (const auto& [element, line] : data.TextElementData)
		{
			words.Add(element + TEXT(" '") + line + TEXT("'"));
		}
		words.Sort();
		// Writes the texture's name, because the same icon may have another ID on each computer.
		const AQPIconDatabaseSubsystem* const database = AQPIconDatabaseSubsystem::Get(sign.GetWorld());
		TArray<FString> icons;
		for (const auto& [element, icon] : data.IconElementData)
		{
			icons.Add(element + TEXT(" ") + GetNameSafe(database ? database->GetIconTextureFromIconID(icon) : nullptr));
		}
		icons.Sort();
		return TEXT(", says ") + FString::Join(words, TEXT(" ")) + TEXT(", shows ") + FString::Join(icons, TEXT(" ")) +
			   TEXT(", in ") + TellColor(data.ForegroundColor) + TEXT(" ") + TellColor(data.BackgroundColor) + TEXT(" ") +
			   TellColor(data.AuxiliaryColor);
	}

	/** Lists the colored pixels of a sign. Leaves out black pixels, because most pixels are black. */
	FString TellPixels(const AQPBuildablePixelSign& sign)
	{
		FString text;
		for (int32 index = 0; index < sign.GetLinearSize(); ++index)
		{
			const FLinearColor color = sign.GetColorOfPixel(index);
			text += color.Equals(FLinearColor::Black) ? FString() : FString::Printf(TEXT(" %d %s"), index, *TellColor(color));
		}
		return text;
	}

	FString TellBuilding(AQPBuildable& building)
	{
		FString text = FString::Printf(TEXT("%s %s, in %s"), *building.GetClass()->GetName(),
			*TellPlace(building.GetActorLocation()), *TellPaint(building.GetCustomizationData_Native()));
		if (const auto* const machine = Cast<AQPBuildableManufacturer>(&building))
		{
			text += TEXT(", makes ") + GetNameSafe(machine->GetCurrentRecipe().Get());
		}
		if (const auto* const sign = Cast<AQPBuildableWidgetSign>(&building))
		{
			text += TellSign(*sign);
		}
		if (const auto* const sign = Cast<AQPBuildablePixelSign>(&building))
		{
			text += TEXT(", painted") + TellPixels(*sign);
		}
		if (const auto* const lamp = Cast<AQPBuildableLightSource>(&building))
		{
			const FLightSourceControlData light = lamp->GetLightControlData();
			text += FString::Printf(TEXT(", %s, color %d, %d percent%s"), lamp->IsLightEnabled() ? TEXT("on") : TEXT("off"),
				light.ColorSlotIndex, FMath::RoundToInt(light.Intensity * 100.f),
				light.IsTimeOfDayAware ? TEXT(", at night only") : TEXT(""));
		}
		if (const auto* const portal = Cast<AQPBuildablePortalBase>(&building))
		{
			const AActor* const other = portal->GetLinkedPortal();
			text += TEXT(", leads ") +
					(other ? TEXT("to the one ") + TellPlace(other->GetActorLocation()) : FString(TEXT("nowhere")));
		}
		if (const auto* const wire = Cast<AQPBuildableWire>(&building))
		{
			TArray<FString> ends;
			for (const int32 end : {0, 1})
			{
				const UQPCircuitConnectionComponent* const connection = wire->GetConnection(end);
				ends.Add(connection ? connection->GetOwner()->GetClass()->GetName() + TEXT(" ") +
										  TellPlace(connection->GetOwner()->GetActorLocation())
									: FString(TEXT("nothing")));
			}
			ends.Sort();
			text = wire->GetClass()->GetName() + TEXT(" from ") + FString::Join(ends, TEXT(" to "));
		}
		return text;
	}

	FString TellTrain(const AQPTrain& train)
	{
		FString text = FString::Printf(TEXT("Train of %d"), train.GetConsist().Vehicles.Num());
		const AQPRailroadTimeTable* const table = train.GetTimeTable();
		for (const FTimeTableStop& stop : table ? table->GetStops() : TArray<FTimeTableStop>())
		{
			text += TEXT(", to ") + (stop.Station ? stop.Station->GetStationName().ToString() : FString(TEXT("nowhere")));
			const auto tell = [&text](const TCHAR* verb, const TArray<TSubclassOf<UQPItemDescriptor>>& goods)
			{
				for (const TSubclassOf<UQPItemDescriptor>& item : goods)
				{
					text += verb + GetNameSafe(item.Get());
				}
			};
			tell(TEXT(" to load "), stop.DockingRuleSet.LoadFilterDescriptors);
			tell(TEXT(" to unload "), stop.DockingRuleSet.UnloadFilterDescriptors);
		}
		return text;
	}

	/** Lists everything that has to be the same on server and clients. */
	void TellWhatIsShared(UWorld* world, TArray<FString>& lines)
	{
		for (AQPBuildable* const building : TActorRange<AQPBuildable>(world))
		{
			if (IQPDismantleInterface::IsStillThere(building) && !building->GetIsLightweightTemporary())
			{
				lines.Add(TellBuilding(*building));
			}
		}
		const AQPLightweightBuildableSubsystem* const pieces = AQPLightweightBuildableSubsystem::Get(world);
		for (const TSubclassOf<AQPBuildable>& type : pieces->GetBuildableClasses())
		{
			for (const FRuntimeBuildableInstanceData& piece : pieces->GetRecords(type))
			{
				if (piece.IsValid())
				{
					lines.Add(FString::Printf(TEXT("%s %s, in %s"), *type->GetName(), *TellPlace(piece.Transform.GetLocation()),
						*TellPaint(piece.CustomizationData)));
				}
			}
		}
		for (const AQPTrain* const train : TActorRange<AQPTrain>(world))
		{
			lines.Add(TellTrain(*train));
		}
		if (const AQPSchematicManager* const progress = AQPSchematicManager::Get(world))
		{
			TArray<TSubclassOf<UQPSchematic>> schematics;
			progress->GetAllPurchasedSchematics(schematics);
			for (const TSubclassOf<UQPSchematic>& schematic : schematics)
			{
				lines.Add(TEXT("Bought: ") + schematic->GetName());
			}
		}
		TArray<FItemAmount> stored;
		AQPCentralStorageSubsystem::Get(world)->GetAllItemsFromCentralStorage(stored);
		for (const FItemAmount& item : stored)
		{
			lines.Add(FString::Printf(TEXT("Central storage: %d %s"), item.Amount, *GetNameSafe(item.ItemClass.Get())));
		}
		TArray<FMapMarker> markers;
		AQPMapManager::Get(world)->GetMapMarkers(markers);
		for (const FMapMarker& marker : markers)
		{
			lines.Add(FString::Printf(TEXT("Marker '%s' %s"), *marker.Name, *TellPlace(marker.Location)));
		}
	}

	/** Returns all items that players have paid for the current phase and the phases before it. */
	TArray<FItemAmount> ListWhatWentUp(const AQPGamePhaseManager& phases)
	{
		TArray<FItemAmount> paid;
		for (uint8 phase = 0; phases.GetCurrentGamePhase() && phase <= uint8(phases.GetGamePhase()); ++phase)
		{
			phases.GetBaseCostForGamePhase(EGamePhase(phase), paid);
		}
		TArray<FRemainingPhaseCost> target;
		phases.GetRemainingPhaseCosts(target);
		for (const FRemainingPhaseCost& cost : target)
		{
			paid.Emplace(cost.ItemClass, cost.TotalCost - cost.RemainingCost);
		}
		return paid;
	}

	/** Lists vehicles and the total number of each item, including items spent on buildings. Clients do not have all of this data. */
	void TellWhatServerKnows(UWorld* world, TArray<FString>& lines)
	{
		for (const AQPWheeledVehicle* const vehicle : TActorRange<AQPWheeledVehicle>(world))
		{
			if (IQPDismantleInterface::IsStillThere(vehicle))
			{
				lines.Add(FString::Printf(TEXT("Server: %s%s"), *vehicle->GetClass()->GetName(),
					vehicle->IsAutopilotEnabled() ? TEXT(" that drives by itself") : TEXT("")));
			}
		}
		TMap<TSubclassOf<UQPItemDescriptor>, int32> sums;
		const auto add = [&sums](TSubclassOf<UQPItemDescriptor> item, int32 count)
		{
			if (item)
			{
				sums.FindOrAdd(item) += count;
			}
		};
		const auto addAll = [&add](const TArray<FItemAmount>& items)
		{
			for (const FItemAmount& item : items)
			{
				add(item.ItemClass, item.Amount);
			}
		};
		FFactoryStats factory;
		FFactoryStatHelpers::GetFactoryStats(world, factory);
		// The factory's statistics leave out the buildings in drafting rooms.
		for (const AQPBuildableBlueprintDesigner* const room : TActorRange<AQPBuildableBlueprintDesigner>(world))
		{
			for (const AQPBuildable* const building : room->GetBuildables())
			{
				if (IsValid(building))
				{
					building->Stat_Cost(factory.TotalCost);
					building->Stat_StockInventory(factory.StockInventory);
				}
			}
		}
		addAll(factory.TotalCost);
		addAll(factory.StockInventory);
		const AQPLightweightBuildableSubsystem* const pieces = AQPLightweightBuildableSubsystem::Get(world);
		for (const TSubclassOf<AQPBuildable>& type : pieces->GetBuildableClasses())
		{
			for (const FRuntimeBuildableInstanceData& piece : pieces->GetRecords(type))
			{
				addAll(piece.IsValid() ? UQPRecipe::GetIngredients(piece.BuiltWithRecipe) : TArray<FItemAmount>());
			}
		}
		const auto addInventories = [&add](const AActor* owner)
		{
			owner->ForEachComponent<UQPInventoryComponent>(false,
				[&add](const UQPInventoryComponent* inventory)
				{
					TArray<FInventoryStack> stacks;
					inventory->GetInventoryStacks(stacks);
					for (const FInventoryStack& stack : stacks)
					{
						add(stack.Item.GetItemClass(), stack.NumItems);
					}
				});
		};
		for (const AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(world))
		{
			addInventories(body);
		}
		for (const AQPCrate* const crate : TActorRange<AQPCrate>(world))
		{
			addInventories(crate);
		}
		for (const AQPItemPickup* const pickup : TActorRange<AQPItemPickup>(world))
		{
			add(pickup->IsPickedUp() ? nullptr : pickup->GetPickupItemClass(), pickup->GetNumItems());
		}
		TArray<FItemAmount> stored;
		AQPCentralStorageSubsystem::Get(world)->GetAllItemsFromCentralStorage(stored);
		addAll(stored);
		if (const AQPSchematicManager* const progress = AQPSchematicManager::Get(world))
		{
			TArray<TSubclassOf<UQPSchematic>> schematics;
			progress->GetAllSchematics(schematics);
			for (const TSubclassOf<UQPSchematic>& schematic : schematics)
			{
				addAll(progress->IsSchematicPurchased(schematic) ? UQPSchematic::GetCost(schematic)
																 : progress->GetPaidOffCostFor(schematic));
			}
		}
		if (const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(world))
		{
			addAll(ListWhatWentUp(*phases));
		}
		const auto tell = [&](const TCHAR* about)
		{
			for (const auto& [item, count] : sums)
			{
				if (count != 0)
				{
					lines.Add(FString::Printf(TEXT("%s: %d %s"), about, count, *item->GetName()));
				}
			}
		};
		tell(TEXT("Server"));
		ItemBooks::Settle(world, sums);
		// Leaves out ammunition, because players use it up by shooting, and fluids, because their amount changes all the time.
		for (auto sum = sums.CreateIterator(); sum; ++sum)
		{
			if (sum->Key->IsChildOf<UQPAmmoType>() || UQPItemDescriptor::GetForm(sum->Key) != EResourceForm::RF_SOLID)
			{
				sum.RemoveCurrent();
			}
		}
		tell(TEXT("Books"));
	}

	/** Returns where to write the report. Administrators who run the command remotely can only write into one folder. */
	FString GetReportPath(const FString& file)
	{
		return AQPGameSession::IsRunningForAdmin() ? FPaths::ProjectSavedDir() / TEXT("Worlds") / FPaths::GetCleanFilename(file)
												   : file;
	}

	const FAutoConsoleCommand OpenBooks(TEXT("OpenBooks"),
		TEXT("Makes the server count what machines produce and use from now on. After that, the \"Books\" lines of WriteWorld "
			 "only change if items are lost or duplicated, or if players gather something."),
		FConsoleCommandWithWorldDelegate::CreateLambda(
			[](UWorld* world)
			{
				ItemBooks::Open(world);
				UE_LOG(LogWorldReport, Display, TEXT("The server now counts what machines produce and use"));
			}));
	const FAutoConsoleCommand WriteWorld(TEXT("WriteWorld"),
		TEXT("WriteWorld FILE: writes the state of the world, as this computer sees it, into a text file. All computers in a "
			 "game write the same lines, except for the lines that only the server has."),
		FConsoleCommandWithWorldAndArgsDelegate::CreateLambda(
			[](const TArray<FString>& args, UWorld* world)
			{
				TArray<FString> lines;
				// Shortly after joining, a client may not have these subsystems yet.
				const bool isThere = world && AQPLightweightBuildableSubsystem::Get(world) &&
									 AQPCentralStorageSubsystem::Get(world) && AQPMapManager::Get(world);
				if (isThere)
				{
					TellWhatIsShared(world, lines);
				}
				if (isThere && world->GetNetMode() != NM_Client)
				{
					TellWhatServerKnows(world, lines);
				}
				lines.Sort();
				const bool isWritten =
					!args.IsEmpty() && FFileHelper::SaveStringToFile(FString::Join(lines, TEXT("\n")) + TEXT("\n"),
										   *GetReportPath(args[0]), FFileHelper::EEncodingOptions::ForceUTF8WithoutBOM);
				UE_LOG(LogWorldReport, Display, TEXT("%s"),
					isWritten ? *FString::Printf(TEXT("The state of the world was written: %d lines"), lines.Num())
							  : TEXT("The file could not be written. Use WriteWorld FILE, with a file that you may write"));
			}));
}
