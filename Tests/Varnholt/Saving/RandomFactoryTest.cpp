#include "Conveyors/QPFactoryConnectionComponent.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Storage/QPBuildableStorage.h"
#include "TestFactory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace
{
	/** Builds random buildings that move items, with random connections. */
	void BuildRandomFactory(FTestWorld& world, uint32 seed)
	{
		std::mt19937 random(seed);
		const auto draw = [&random](uint32 below) { return uint32(random() % below); };
		UClass* const containerClass = LoadSample<AActor>(TEXT("Machines/Build_SmallContainer"));
		const TSubclassOf<UQPRecipe> recipe = LoadClass<UQPRecipe>(nullptr, TEXT("/Saved/Smelt.Smelt_C"));
		ASavedSmelter* const plant = world.Spawn<ASavedSmelter>();
		const auto addWire = [&](UQPPowerConnectionComponent* to) { world.Spawn<AQPBuildableWire>()->Connect(plant->Power, to); };
		addWire(world.Spawn<ASavedBattery>()->Power);

		std::vector<UQPFactoryConnectionComponent*> inputs;
		std::vector<UQPFactoryConnectionComponent*> outputs;
		int32 numSmelters = 0;
		for (int32 index = 0; index < 100; ++index)
		{
			AActor* building = nullptr;
			switch (draw(6))
			{
			case 0:
				building = world.Spawn<ASavedSplitter>();
				break;
			case 1:
				building = world.Spawn<ASavedMerger>();
				break;
			case 2:
			{
				ASavedSmelter* const smelter = world.Spawn<ASavedSmelter>();
				smelter->SetRecipe(recipe);
				addWire(smelter->Power);
				++numSmelters;
				building = smelter;
				break;
			}
			default:
				building = world->SpawnActor(containerClass);
				UQPInventoryComponent* const inventory = CastChecked<AQPBuildableStorage>(building)->GetStorageInventory();
				for (uint32 stack = draw(4); stack > 0; --stack)
				{
					const TCHAR* const item = draw(8) ? TEXT("Items/Desc_IronOre") : TEXT("Items/Desc_IronIngot");
					inventory->AddStack(FInventoryStack(int32(1 + draw(100)), LoadSample<UQPItemDescriptor>(item)));
				}
			}
			building->ForEachComponent<UQPFactoryConnectionComponent>(false, [&](UQPFactoryConnectionComponent* end)
				{ (end->GetDirection() == EFactoryConnectionDirection::FCD_INPUT ? inputs : outputs).push_back(end); });
		}
		plant->GetPowerInfo()->SetBaseProduction(4.f * float(numSmelters));
		std::ranges::shuffle(inputs, random);
		std::ranges::shuffle(outputs, random);
		for (size_t index = 0; index < std::min(inputs.size(), outputs.size()); ++index)
		{
			if (inputs[index]->GetOwner() != outputs[index]->GetOwner())
			{
				AddBelt(world, draw(3) ? ASavedBelt::StaticClass() : ASavedSlowBelt::StaticClass(), outputs[index], inputs[index],
					200 + draw(2000));
			}
		}
	}

	/** Returns the items of each building by its name. Fluids are left out, because their levels change after a load. */
	TMap<FString, FString> Describe(UWorld* world)
	{
		TMap<FString, FString> contents;
		for (AQPBuildable* const building : TActorRange<AQPBuildable>(world))
		{
			FString& text = contents.Add(building->GetName());
			building->ForEachComponent<UQPInventoryComponent>(false,
				[&text](const UQPInventoryComponent* inventory)
				{
					TArray<FInventoryStack> stacks;
					inventory->GetInventoryStacks(stacks);
					for (const FInventoryStack& stack : stacks)
					{
						const TSubclassOf<UQPItemDescriptor> item = stack.Item.GetItemClass();
						const bool isSolid = UQPItemDescriptor::GetForm(item) == EResourceForm::RF_SOLID;
						text += isSolid ? FString::Printf(TEXT("%d %s, "), stack.NumItems, *item->GetName()) : FString();
					}
				});
			if (const AQPBuildableConveyorBase* const belt = Cast<AQPBuildableConveyorBase>(building))
			{
				for (const FConveyorBeltItem& item : belt->GetItems())
				{
					text += FString::Printf(TEXT("%s at %.0f, "), *item.Item.GetItemClass()->GetName(), item.Offset);
				}
			}
		}
		return contents;
	}
}

TEST(RandomFactory, BehavesTheSameAfterLoading)
{
	const FTestRecipes recipes;
	constexpr float frame = 1.f / 8;
	constexpr int32 minute = 8 * 60;
	for (const uint32 seed : {2, 6})
	{
		TMap<FString, FString> expected;
		{
			FSavedWorld world(TEXT("FlatGround"));
			BuildRandomFactory(world, seed);
			world.Step(frame, minute / 2);
			world.Save(TEXT("Random"));
			const TMap<FString, FString> before = Describe(world);
			world.Step(frame, 2 * minute);
			expected = Describe(world);
			int32 numChanged = 0;
			for (const auto& [name, contents] : expected)
			{
				numChanged += contents != before.FindRef(name);
			}
			EXPECT_GT(numChanged, 70) << "it works";
		}
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Random"));
		world.Step(frame, 2 * minute);
		const TMap<FString, FString> found = Describe(world);
		EXPECT_EQ(expected.Num(), found.Num());
		for (const auto& [name, contents] : expected)
		{
			EXPECT_EQ(contents, found.FindRef(name)) << name << ", seed " << seed;
		}
	}
}
