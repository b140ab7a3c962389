// Factory of the sample game's camp, where all kinds of producers and consumers work together

#include "Conveyors/QPBuildableConveyorBase.h"
#include "EngineUtils.h"
#include "Framework/QPGameInstance.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPBuildingDescriptor.h"
#include "Machines/QPBuildableGeneratorGeoThermal.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Resources/QPResourceNode.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "TestMachines.h"
#include "UObject/Property.h"
#include "Vehicles/QPWheeledVehicle.h"

#include <gtest/gtest.h>

int32 CountEverywhere(UWorld* world, const TArray<TSubclassOf<UQPItemDescriptor>>& items)
{
	int32 count = 0;
	for (const AActor* const actor : TActorRange<AActor>(world))
	{
		actor->ForEachComponent<UQPInventoryComponent>(false,
			[&](const UQPInventoryComponent* inventory)
			{
				for (const TSubclassOf<UQPItemDescriptor>& item : items)
				{
					count += inventory->GetNumItems(item);
				}
			});
		if (const AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(actor))
		{
			for (const FConveyorBeltItem& item : conveyor->GetItems())
			{
				count += items.Contains(item.Item.ItemClass);
			}
		}
	}
	return count;
}

namespace
{
	/**
	 * Writes everything that a save would contain of an object. References are written as class names, because object names differ between
	 * worlds.
	 */
	class FStateWriter : public FSaveWriter
	{
	public:
		using FSaveWriter::FSaveWriter;
		using FSaveWriter::operator<<;
		FArchive& operator<<(UObject*& value) override
		{
			FString name = GetNameSafe(value ? value->GetClass() : nullptr);
			return *this << name;
		}
	};

	/** State of the factory after an hour. */
	struct FOutcome
	{
		explicit FOutcome(bool isParallel);

		/** Saved state of each building, in the order of construction. */
		TArray<TPair<FString, TArray<uint8>>> States;
		/** Amounts of iron and stone in any form: how much was mined, and how much is in the world after the hour. */
		int32 NumDug = 0;
		int32 NumFound = 0;
		int32 NumPlates = 0;
	};

	FOutcome::FOutcome(bool isParallel)
	{
		IConsoleVariable* const parallelTick = IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelTick"));
		parallelTick->Set(isParallel, ECVF_SetByConsole);
		FMath::RandInit(7);
		FNetBench bench({.Map = TEXT("Camp"), .GameInstance = UQPGameInstance::StaticClass()});
		UWorld* const world = bench.Server;

		// These nodes are limited, so that their remaining amount shows how much was mined.
		constexpr int32 supply = 100000;
		for (AQPResourceNode* const node : TActorRange<AQPResourceNode>(world))
		{
			if (node->GetResourceForm() == EResourceForm::RF_SOLID)
			{
				*node->GetClass()->FindPropertyByName(TEXT("mAmount"))->ContainerPtrToValuePtr<EResourceAmount>(node) =
					EResourceAmount::RA_Rich;
				*node->GetClass()->FindPropertyByName(TEXT("mResourcesLeft"))->ContainerPtrToValuePtr<int32>(node) = supply;
			}
		}
		// Geothermal generators start at a random time, and the first world of a process uses more random numbers than the next one.
		for (AQPBuildableGeneratorGeoThermal* const vent : TActorRange<AQPBuildableGeneratorGeoThermal>(world))
		{
			*vent->GetClass()
				 ->FindPropertyByName(TEXT("mVariablePowerProductionCycleOffset"))
				 ->ContainerPtrToValuePtr<float>(vent) = 10.f;
		}
		for (AQPBuildableManufacturer* const machine : TActorRange<AQPBuildableManufacturer>(world))
		{
			if (!machine->GetCurrentRecipe())
			{
				machine->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron")));
			}
		}
		const auto find = [](const TCHAR* name) { return LoadSample<UQPItemDescriptor>(TEXT("Items"), name); };
		const int32 numPlatesSupplied = CountEverywhere(world, {find(TEXT("Desc_IronPlate"))});
		const int32 numRawSupplied = CountEverywhere(world, {find(TEXT("Desc_IronOre")), find(TEXT("Desc_Stone"))});
		bench.Step(4 * 3600, 0.25f);

		for (const AQPResourceNode* const node : TActorRange<AQPResourceNode>(world))
		{
			if (node->GetResourceForm() == EResourceForm::RF_SOLID)
			{
				NumDug +=
					supply - *node->GetClass()->FindPropertyByName(TEXT("mResourcesLeft"))->ContainerPtrToValuePtr<int32>(node);
			}
		}
		NumPlates = CountEverywhere(world, {find(TEXT("Desc_IronPlate"))}) - numPlatesSupplied;
		NumFound = NumPlates - numRawSupplied +
				   CountEverywhere(world, {find(TEXT("Desc_IronOre")), find(TEXT("Desc_IronIngot")), find(TEXT("Desc_Stone")),
											  find(TEXT("Desc_Concrete"))});
		for (AQPBuildable* const building : TActorRange<AQPBuildable>(world))
		{
			TArray<uint8> state;
			FStateWriter writer(state);
			building->Serialize(writer);
			building->ForEachComponent<UActorComponent>(false, [&](UActorComponent* component) { component->Serialize(writer); });
			if (const AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(building))
			{
				for (FConveyorBeltItem item : conveyor->GetItems())
				{
					writer << item.Offset;
				}
			}
			States.Emplace(building->GetClass()->GetName(), state);
		}
		parallelTick->Set(true, ECVF_SetByConsole);
	}
}

TEST(FactoryCamp, ProducesTheSameOnAnyNumberOfThreads)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const FOutcome alone(false);
	const FOutcome together(true);
	EXPECT_EQ(alone.NumDug, alone.NumFound) << "items are missing, or there are too many";
	EXPECT_EQ(together.NumDug, together.NumFound);
	EXPECT_GT(alone.NumPlates, 1000);
	ASSERT_EQ(alone.States.Num(), together.States.Num());
	for (int32 index = 0; index < alone.States.Num(); ++index)
	{
		EXPECT_TRUE(alone.States[index].Value == together.States[index].Value) << alone.States[index].Key;
	}
}

TEST(FactoryCamp, BuildingsKnowTheirRecipeAndCanBeSampled)
{
	FNetBench bench({.Map = TEXT("Camp"), .GameInstance = UQPGameInstance::StaticClass()});
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(bench.Server);
	const auto makes = [](TSubclassOf<UQPRecipe> recipe, const AActor* thing)
	{ return recipe && UQPBuildDescriptor::GetBuildClass(UQPRecipe::GetDescriptorForRecipe(recipe).Get()) == thing->GetClass(); };
	for (const AQPBuildable* const building : TActorRange<AQPBuildable>(bench.Server))
	{
		// Leaves out parts that belong to other buildings.
		if (recipes->FindBuildingDescriptorByClass(building->GetClass()))
		{
			EXPECT_TRUE(makes(building->GetBuiltWithRecipe(), building)) << building->GetName();
		}
	}
	for (const AQPWheeledVehicle* const truck : TActorRange<AQPWheeledVehicle>(bench.Server))
	{
		EXPECT_TRUE(makes(truck->GetBuiltWithRecipe(), truck));
	}
}
